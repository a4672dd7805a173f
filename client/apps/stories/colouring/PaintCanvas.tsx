import { useEffect, useLayoutEffect, useRef, useState } from 'preact/hooks'
import { type Store, useStore } from '../../../core/platform/store'
import { classes } from '../../../kit/classes'
import lamplight from '../../../kit/lamplight.module.css'
import { useLatest } from '../../../kit/latest'
import { Picture } from '../art/Picture'
import type { LoadingPicture } from '../art/usePicture'
import { type Desk, followHand, type PeekState, type Ring } from './hand'
import styles from './PaintCanvas.module.css'
import type { Painting } from './painting'
import { WHOLE_PAGE, type ZoomState } from './zoom'

type PaintCanvasProps = {
  painting: Painting
  label: string
  held: Omit<ReturnType<Desk['held']>, 'canPeek'>
  zoom: Store<ZoomState>
  /** The picture that the page was drawn from. */
  source?: LoadingPicture
  /** The whole picture is uncovered. */
  isPeeking: boolean
  /** It slides in. */
  hasEntrance: boolean
  onTouch: () => void
}

/** The page: paint beneath the lines, and beneath a finger. */
export function PaintCanvas(props: PaintCanvasProps) {
  const { painting, label, zoom, source, isPeeking, hasEntrance } = props
  const { sheet, layer } = painting
  const area = useRef<HTMLDivElement>(null)
  const page = useRef<HTMLDivElement>(null)
  const latest = useLatest(props)
  const { s, x, y } = useStore(zoom)
  const [edge, setEdge] = useState<PeekState>()
  const [ring, setRing] = useState<Ring>()

  useLayoutEffect(() => {
    page.current?.prepend(layer.canvas)
    return () => layer.canvas.remove()
  }, [layer])
  useEffect(() => {
    if (!area.current || !page.current) return
    const stop = followHand({
      area: area.current,
      page: page.current,
      painting,
      zoom,
      held: () => ({ ...latest.current.held, canPeek: latest.current.source?.src != null }),
      onPeek: setEdge,
      onRing: setRing,
      onTouch: () => latest.current.onTouch(),
    })
    return () => {
      stop()
      zoom.set(WHOLE_PAGE)
    }
  }, [painting, zoom])

  const peek: PeekState | undefined = isPeeking ? { side: 'all', p: 1 } : edge
  return (
    <div ref={area} class={styles.area} dir="ltr">
      <div
        class={styles.content}
        style={s > 1 ? { transform: `translate(${x}px, ${y}px) scale(${s})` } : undefined}
      >
        <div
          ref={page}
          class={classes(styles.page, lamplight.paper, hasEntrance && styles.arriving)}
          style={{ '--ratio': sheet.w / sheet.h }}
          role="img"
          aria-label={label}
        >
          <img class={styles.lines} src={sheet.url} alt="" draggable={false} />
          {source?.src && (
            <div class={styles.peek} style={{ clipPath: peek ? clipOf(peek) : 'inset(0 0 0 100%)' }}>
              <Picture picture={source} />
            </div>
          )}
        </div>
      </div>
      {ring && (
        <i
          class={styles.ring}
          style={{
            width: `${ring.size}px`,
            height: `${ring.size}px`,
            left: `${ring.x}px`,
            top: `${ring.y}px`,
          }}
        />
      )}
    </div>
  )
}

function clipOf({ side, p }: PeekState): string {
  if (side === 'all') return 'none'
  const covered = `${100 * (1 - p)}%`
  return side === 'left' ? `inset(0 ${covered} 0 0)` : `inset(0 0 0 ${covered})`
}
