import type {} from 'preact'

/** Whether the system asked for less motion when the app started. */
export const reducedMotionAtLoad =
  typeof matchMedia !== 'undefined' && matchMedia('(prefers-reduced-motion: reduce)').matches

export type AnimatedArtProps = {
  src: string
  /** There is nothing to show. */
  onDead?: () => void
  /** The clip is slow to come. */
  onSlow?: () => void
  /** Plays once and begins again after a breath, instead of looping. */
  once?: boolean
  run?: boolean
  /** True while the clip rests between two rounds. */
  onBreathe?: (isResting: boolean) => void
}

export function AnimatedArt({ src }: AnimatedArtProps) {
  return <video src={src} muted autoplay loop playsInline />
}
