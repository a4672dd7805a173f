/** When the light goes out by itself, and what the parent is told about it. */

import { clockText } from '../../../../core/platform/duration'
import { HOUR_MS, MINUTE_MS, SECOND_MS } from '../../../../core/platform/spans'
import { fadeText, type LightEnd } from '../../light/lasting'
import type { LightTail } from './settings'

/** Without a tail the light still takes its time, so that nobody is left in the dark at once. */
const SHORT_TAIL_MS = 30 * SECOND_MS
/** "No light" chosen so long after the end has only this little left to fade. */
const LATE_CHOICE_MS = 25 * SECOND_MS
const LATE_FADE_MS = 5 * SECOND_MS
const LONG_PAUSE_MS = 2 * HOUR_MS

/** The platform may end the white noise a little before its time. */
const NOISE_LEEWAY_MS = 5 * SECOND_MS

/** What is played, as far as the light's end depends on it. */
export type Playing = {
  playing: boolean
  ended: boolean
  /** When it ended, if nobody heard of it then. */
  endedUnheardAt?: number
  /** The next story is about to open by itself. */
  isNextPending: boolean
  /** When the white noise after the story ends. */
  noise: number | null
}

/** The moments from which the light's end counts, in ms since the epoch. */
export type Moments = {
  endedAt: number | null
  pausedAt: number | null
  noiseEndsAt: number | null
}

export const NO_MOMENTS: Moments = { endedAt: null, pausedAt: null, noiseEndsAt: null }

export function momentsAfter(before: Moments, story: Playing, now: number): Moments {
  const { playing, ended, endedUnheardAt = now, isNextPending, noise } = story
  if (!ended) {
    return { ...NO_MOMENTS, pausedAt: playing ? null : (before.pausedAt ?? now), noiseEndsAt: noise }
  }
  // Noise that has run its time is no longer reported; the light that went out with it must stay out.
  const hasNoiseRunOut = before.noiseEndsAt !== null && before.noiseEndsAt - NOISE_LEEWAY_MS <= now
  return {
    endedAt: before.endedAt ?? (isNextPending ? null : endedUnheardAt),
    pausedAt: null,
    noiseEndsAt: noise ?? (hasNoiseRunOut ? before.noiseEndsAt : null),
  }
}

/** Nothing while the light stays on. `chosenAt` is when the parent last chose a tail, if that was this evening. */
export function lightEnd(
  { endedAt, pausedAt, noiseEndsAt }: Moments,
  story: Playing,
  tail: LightTail,
  chosenAt: number | null,
): LightEnd | null {
  if (!story.ended) {
    return pausedAt === null ? null : { at: pausedAt + LONG_PAUSE_MS, fadeMs: 10 * MINUTE_MS }
  }
  if (story.isNextPending || endedAt === null) return null
  if (tail === '15') return { at: endedAt + 15 * MINUTE_MS, fadeMs: 5 * MINUTE_MS }
  if (tail === '30') {
    const withNoise = noiseEndsAt !== null && noiseEndsAt > endedAt
    return { at: withNoise ? noiseEndsAt : endedAt + 30 * MINUTE_MS, fadeMs: 10 * MINUTE_MS }
  }
  if (chosenAt !== null && chosenAt >= endedAt + LATE_CHOICE_MS) {
    return { at: chosenAt + LATE_FADE_MS, fadeMs: LATE_FADE_MS }
  }
  return { at: endedAt + SHORT_TAIL_MS, fadeMs: SHORT_TAIL_MS }
}

/** Where the voice is; once it is over, how long the light will last. */
export function timeText(
  story: { ended: boolean; at: number; len: number },
  end: LightEnd | null,
  now: number,
) {
  if (!story.ended || !end) {
    return story.len > 0 ? `${clockText(story.at)} / ${clockText(story.len)}` : clockText(story.at)
  }
  return fadeText(end, now)
}
