export type SoundPrefs = {
  id: string
  /** Length of the timer; null plays without end. */
  minutes: number | null
  /** Minutes of fading before the end. */
  fade: number
  /** The last ones played, newest first. */
  recent: string[]
  /** Above 0, at most 1. */
  vol: number
  /** The sounds that the family keeps at hand. */
  on: string[]
}
