import { useEffect, useRef, useState } from 'preact/hooks'
import { TRANSPARENT_POSTER } from '../../art/AnimatedArt'
import { reportImageFailure } from '../../media/cdn'
import { reducedMotionAtLoad } from '../../media/viewMode'
import styles from './spots.module.css'

type TwoWayFilmProps = {
  fwd: string
  back: string
  open: boolean
  /** Lets the film fade into the picture at its edges. */
  mask: Record<string, string>
  onMoved: (isMoved: boolean) => void
  /** The film has run forward, or can't. */
  onEnd: () => void
}

/** Without running, a film shows where it ends. */
const LAST_MOMENT_S = 0.05

/** Two films one above the other: one runs forward when the place opens, the other back when it closes. */
export function TwoWayFilm({ fwd, back, open, mask, onMoved, onEnd }: TwoWayFilmProps) {
  const forward = useRef<HTMLVideoElement>(null)
  const backward = useRef<HTMLVideoElement>(null)
  const [shown, setShown] = useState<'forward' | 'back'>()

  const rest = () => {
    setShown(undefined)
    onMoved(false)
  }

  const running = useRef<HTMLVideoElement>(null)
  const run = (film: HTMLVideoElement | null, onRefused: () => void) => {
    running.current = film
    if (!film) return
    film.currentTime = 0
    // A film that makes way for the other one before it has begun is refused, too.
    film.play().catch(() => running.current === film && onRefused())
  }

  const wasOpen = useRef(open)
  useEffect(() => {
    if (wasOpen.current === open) return
    wasOpen.current = open
    if (open) {
      backward.current?.pause()
      setShown('forward')
      onMoved(true)
      if (reducedMotionAtLoad) return showEnd(forward.current)
      run(forward.current, onEnd)
      return
    }
    forward.current?.pause()
    if (reducedMotionAtLoad) {
      rest()
      return
    }
    setShown('back')
    run(backward.current, rest)
  }, [open])

  const failed = (url: string, onDead: () => void) => () => {
    if (!reportImageFailure(url, 'место')) onDead()
  }
  const common = {
    class: styles.film,
    muted: true,
    playsInline: true,
    preload: 'auto',
    poster: TRANSPARENT_POSTER,
    disablePictureInPicture: true,
    tabIndex: -1,
    'aria-hidden': true,
  } as const
  return (
    <>
      <video
        {...common}
        ref={forward}
        src={fwd}
        style={{ ...mask, opacity: shown === 'forward' ? 1 : 0 }}
        onEnded={onEnd}
        onError={failed(fwd, onEnd)}
      />
      <video
        {...common}
        ref={backward}
        src={back}
        style={{ ...mask, opacity: shown === 'back' ? 1 : 0 }}
        onEnded={rest}
        onError={failed(back, rest)}
      />
    </>
  )
}

function showEnd(film: HTMLVideoElement | null) {
  if (!film) return
  const place = () => {
    film.currentTime = Math.max(0, film.duration - LAST_MOMENT_S)
  }
  if (film.readyState >= HTMLMediaElement.HAVE_METADATA) place()
  else film.addEventListener('loadedmetadata', place, { once: true })
}
