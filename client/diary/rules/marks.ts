/** What a child did: baths, time on the tummy, walks, exercises and the like. */

import { clamp } from '../../core/platform/numbers'
import { MINUTE_MS } from '../../core/platform/spans'

type Mark = Readonly<Record<string, unknown>>

export const MARK_MAX_MS = 12 * 60 * MINUTE_MS

export const MOODS = ['crying', 'fussy', 'low', 'calm', 'happy'] as const
/** Why a child was out of sorts. */
export const MOOD_CAUSES = ['sleepy', 'teeth', 'hungry', 'tummy'] as const

export const TUMMY_PLACES = ['floor', 'chest', 'bed', 'bath', 'fitball'] as const

/** An air bath is counted apart from time on the tummy. */
export const isAirTummy = ({ kind, name }: Mark): boolean => kind === 'tummy' && name === 'air'

/** Its timer has not been stopped yet. */
export const isRunningMark = ({ kind, durationMs }: Mark): boolean =>
  (kind === 'tummy' || kind === 'activity') && (durationMs ?? null) === null

/** How long a mark lasted: a minute at least, and never more than half a day. */
export const clampDuration = (start: number, end: number): number =>
  clamp(end - start, MINUTE_MS, MARK_MAX_MS)
