/** How a light that ends at its time fades before that, and what the parent is told about it. */

import { formatDuration } from '../../../core/platform/duration'
import { MINUTE_MS, SECOND_MS } from '../../../core/platform/spans'
import { currentLang, translate } from '../../../core/text/catalogue'
import { fadeGain } from './fade'

export type LightEnd = { at: number; fadeMs: number }

export const gainOf = (end: LightEnd | null, now: number) =>
  end ? fadeGain(now, end.at, end.fadeMs) : fadeGain(now, null, 0)

const USUAL_STEP_MS = 15 * SECOND_MS
const STEPS_OF_A_FADE = 200

/** How soon the light has to be looked at again: often enough that no step of a fade can be seen. */
export function stepOf(end: LightEnd | null, now: number): number {
  if (!end || end.at <= now) return USUAL_STEP_MS
  const fadeBeginsIn = end.at - end.fadeMs - now
  if (fadeBeginsIn <= 0) return Math.min(USUAL_STEP_MS, end.fadeMs / STEPS_OF_A_FADE)
  return fadeBeginsIn < USUAL_STEP_MS ? SECOND_MS : USUAL_STEP_MS
}

export function fadeText(end: LightEnd, now: number): string {
  if (end.fadeMs <= 0) return translate('snd.lightCut', { t: timeLeft(end.at - now) })
  const fadeBeginsIn = end.at - end.fadeMs - now
  if (fadeBeginsIn > 0) return translate('snd.lightSoon', { t: timeLeft(fadeBeginsIn) })
  return translate('snd.lightDim', { t: timeLeft(end.at - now) })
}

/** In whole minutes, at least one. */
export const timeLeft = (ms: number) =>
  formatDuration(Math.max(1, Math.ceil(ms / MINUTE_MS)) * MINUTE_MS, currentLang)
