import { useEffect, useRef, useState } from 'preact/hooks'
import type { Tap } from '../../../../../shared/stories/records'
import { translate } from '../../../../core/text/catalogue'
import { usePress } from '../../../../kit/press'
import { playSpotSound, SPOT_RING_MS, spotBoxStyle, spotClipStyle } from '../../content/spots'
import { Sparkles } from './SpotHints'
import styles from './spots.module.css'

type TapSpotProps = Pick<Tap, 'box' | 'shape'> & {
  sfx?: string
  sfxFallback?: () => string
  dim?: boolean
  still?: boolean
  onTouch?: () => void
}

type Ripple = { key: number; left: number; top: number }

/** A place that answers with a sound, and with a ring where the finger was. */
export function TapSpot({ box, shape, sfx, sfxFallback, dim, still, onTouch }: TapSpotProps) {
  const [isTouched, setTouched] = useState(false)
  const [ripples, setRipples] = useState<Ripple[]>([])
  const count = useRef(0)
  const playing = useRef<HTMLAudioElement>(undefined)
  const timers = useRef(new Set<ReturnType<typeof setTimeout>>())
  useEffect(
    () => () => {
      playing.current?.pause()
      for (const timer of timers.current) clearTimeout(timer)
    },
    [],
  )

  const touch = (event: MouseEvent & { currentTarget: HTMLElement }) => {
    setTouched(true)
    onTouch?.()
    playing.current?.pause()
    if (sfx && sfxFallback) {
      playSpotSound(sfx, sfxFallback, (audio) => {
        playing.current = audio
      })
    }
    if (still) return
    count.current += 1
    const ripple = { key: count.current, ...placeOf(event) }
    setRipples((before) => [...before, ripple])
    const timer = setTimeout(() => {
      timers.current.delete(timer)
      setRipples((before) => before.filter((one) => one !== ripple))
    }, SPOT_RING_MS)
    timers.current.add(timer)
  }

  const pressed = usePress(touch)

  return (
    <button
      type="button"
      class={styles.spot}
      data-prop
      style={{ ...spotBoxStyle(box), ...spotClipStyle(shape) }}
      aria-label={translate('st.book.spot')}
      {...(onTouch ? pressed : { onClick: touch })}
    >
      {!isTouched && !dim && !still && <Sparkles />}
      {ripples.map(({ key, left, top }) => (
        <span key={key} class={styles.ripple} style={{ left: `${left}%`, top: `${top}%` }} />
      ))}
    </button>
  )
}

/** Where in the place the finger was, in per cent; the middle for a keyboard. */
function placeOf(event: MouseEvent & { currentTarget: HTMLElement }) {
  const { left, top, width, height } = event.currentTarget.getBoundingClientRect()
  if ((event.type === 'click' && event.detail === 0) || width === 0 || height === 0)
    return { left: 50, top: 50 }
  return { left: ((event.clientX - left) / width) * 100, top: ((event.clientY - top) / height) * 100 }
}
