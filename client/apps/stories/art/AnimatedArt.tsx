/** A picture that moves: a short clip without a sound. */

import type { RefObject } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { classes } from '../../../kit/classes'
import { useLatest } from '../../../kit/latest'
import { afterVisibleTime, onWake } from '../media/awake'
import { reportImageFailure, retryImageOnCdn } from '../media/cdn'
import { networkMs, SLOW_WAIT_MS } from '../media/slowNet'
import styles from './AnimatedArt.module.css'
import { type Breathing, startBreathing } from './breathing'

/** Shows nothing until the first frame is there. */
export const TRANSPARENT_POSTER =
  'data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7'

/**
 * How long a clip may go without a first frame, in ms of visible time, before its address is
 * reported.
 */
const STALL_MS = 5_000

type AnimatedArtProps = {
  src: string
  /** There is nothing to show. */
  onDead?: () => void
  /** The clip is slow to come. */
  onSlow?: () => void
  /** Begins again after a breath, instead of looping. */
  once?: boolean
  /**
   * Counts as true when left out; a dialog over the clip stops it either way.
   */
  run?: boolean
  /** True while the clip rests between two rounds. */
  onBreathe?: (isResting: boolean) => void
}

/**
 * The key joins the address and `once`, so a change of either mounts a new clip with fresh state.
 * The effects of `Clip` that run just once at mount depend on this: they never see another `src`
 * or `once`.
 */
export const AnimatedArt = (props: AnimatedArtProps) => (
  <Clip key={`${props.src} ${props.once ?? false}`} {...props} />
)

function Clip(props: AnimatedArtProps) {
  const { src, once = false } = props
  const video = useRef<HTMLVideoElement>(null)
  const isCovered = useIsCovered(video)
  const run = (props.run ?? true) && !isCovered
  const breathing = useRef<Breathing | undefined>(undefined)
  // Timers and listeners outlive a render. They read the props from here, so new callbacks reach
  // them without a restart.
  const latest = useLatest({ ...props, run })
  const [isReady, setReady] = useState(false)
  const [isShown, setShown] = useState(false)
  const [hasNoVideo, setNoVideo] = useState(false)

  // A paused clip counts as seen once its time has moved past 0; one paused at 0 stays hidden
  // until it plays.
  const look = () => {
    const clip = video.current
    if (!clip) return
    const isPlaying = clip.readyState >= HTMLMediaElement.HAVE_CURRENT_DATA && !clip.paused
    if (isPlaying || clip.currentTime > 0) setShown(true)
  }
  const onReady = () => {
    setReady(true)
    look()
  }

  // Both timers end with the first frame or the change to a picture element. `onSlow` is looked up
  // here first, so a callback that arrives later isn't timed. A `blob:` address is already on the
  // device and can't be slow.
  useEffect(() => {
    if (isReady || hasNoVideo) return
    const stopStall = afterVisibleTime(STALL_MS, () => reportImageFailure(src, 'обложка'))
    const isTimed = latest.current.onSlow && !src.startsWith('blob:')
    const slow = () => {
      // What has come and isn't shown yet waits for the processor.
      if (networkMs(src) === undefined) latest.current.onSlow?.()
    }
    const stopSlow = isTimed ? afterVisibleTime(SLOW_WAIT_MS, slow) : undefined
    return () => {
      stopStall()
      stopSlow?.()
    }
  }, [isReady, hasNoVideo])

  // Has to stand before the effect for `run`: effects go in order, so at mount that one already
  // finds the rounds and leaves playing to them.
  useEffect(() => {
    if (!once || !video.current) return
    const rounds = startBreathing(video.current, (isResting) => latest.current.onBreathe?.(isResting))
    breathing.current = rounds
    return () => rounds.stop()
  }, [])

  useEffect(() => {
    const clip = video.current
    if (!clip) return
    if (breathing.current) breathing.current.run(run)
    else if (run) void quietly(() => clip.play())
    else clip.pause()
  }, [run])

  useEffect(
    () =>
      onWake(() => {
        const clip = video.current
        if (!clip) return
        // Without a current frame there is nothing to paint, so the clip is hidden again. That
        // also puts `look` back on the time updates, which show it once it moves.
        if (clip.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) setShown(false)
        if (breathing.current) breathing.current.wake()
        else if (latest.current.run) void quietly(() => clip.play())
      }),
    [],
  )

  // Stays below all the hooks, whose order must be the same in each render.
  if (hasNoVideo) return <MovingPicture src={src} onDead={props.onDead} />
  return (
    <span class={classes(styles.clip, !isShown && styles.waiting)} aria-hidden="true">
      <video
        ref={video}
        src={src}
        poster={TRANSPARENT_POSTER}
        preload="auto"
        muted
        playsInline
        autoplay={run}
        loop={!once}
        disablePictureInPicture
        tabIndex={-1}
        onLoadedData={onReady}
        onCanPlay={onReady}
        onPlaying={onReady}
        onTimeUpdate={isShown ? undefined : look}
        onError={() => {
          // The next host's address comes as another `src`.
          if (!reportImageFailure(src, 'обложка')) setNoVideo(true)
        }}
      />
    </span>
  )
}

/** Whether a dialog lies over the element: nobody sees it move then. */
function useIsCovered(element: RefObject<HTMLElement | null>): boolean {
  const [isCovered, setCovered] = useState(false)
  useEffect(() => {
    // An element that isn't there gives `undefined`, which counts as uncovered.
    const look = () => setCovered(element.current?.closest('[inert]') != null)
    look()
    const dialogs = new MutationObserver(look)
    dialogs.observe(document.body, { subtree: true, attributeFilter: ['inert'] })
    return () => dialogs.disconnect()
  }, [])
  return isCovered
}

/** Some clips are moving pictures, which only a picture element plays. */
function MovingPicture({ src, onDead }: Pick<AnimatedArtProps, 'src' | 'onDead'>) {
  const [isGone, setGone] = useState(false)
  if (isGone) return null
  return (
    <span class={styles.clip} aria-hidden="true">
      <img
        src={src}
        alt=""
        onError={(event) => {
          // Another host comes first. If none takes over, the owner is told, and without an
          // `onDead` the picture removes itself.
          if (retryImageOnCdn(event.currentTarget)) return
          if (onDead) onDead()
          else setGone(true)
        }}
      />
    </span>
  )
}
