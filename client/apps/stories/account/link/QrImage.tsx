import { useMemo } from 'preact/hooks'
import qrcode from 'qrcode-generator'
import styles from './link.module.css'

/** A QR code as one path. `quiet` is the empty edge, in squares of the code. */
export function QrImage({ url, size, quiet }: { url: string; size: number; quiet: number }) {
  const { squares, path } = useMemo(() => draw(url), [url])
  const side = squares + 2 * quiet
  return (
    <svg
      class={styles.qr}
      width={size}
      height={size}
      viewBox={`${-quiet} ${-quiet} ${side} ${side}`}
      shape-rendering="crispEdges"
      aria-hidden="true"
    >
      <path d={path} />
    </svg>
  )
}

function draw(url: string) {
  // 0 takes the smallest code that holds the address.
  const code = qrcode(0, 'M')
  code.addData(url, 'Byte')
  code.make()
  const squares = code.getModuleCount()
  let path = ''
  for (let row = 0; row < squares; row++) {
    for (let column = 0; column < squares; column++) {
      if (code.isDark(row, column)) path += `M${column} ${row}h1v1h-1z`
    }
  }
  return { squares, path }
}
