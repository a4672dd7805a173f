/** When a feeding counts, and when the next one is due by the family's own interval. */

import type { DiaryTextKey } from '../../../i18n/diary/ru'
import { HOUR_MS, MINUTE_MS } from '../../core/platform/spans'
import { type Feeding, instantOf, isoOf, type Milk, type Side } from './records'

/** Two feedings further apart say nothing about a baby's rhythm. */
export const FEED_GAP_MAX_MS = 12 * HOUR_MS
export const SIDE_LABEL_KEYS = {
  l: 'side.l',
  r: 'side.r',
  both: 'side.both',
} as const satisfies Record<Side, DiaryTextKey>
export const MILK_KINDS = ['formula', 'breast'] as const satisfies Milk[]
/** The bounds of a feeding interval that a family sets itself, in minutes. */
export const FEED_OWN_MINUTES = { min: 30, max: 360 }

/** After so long a time, nobody can tell from the last feeding when the next one is due. */
const STALE_MS = 50_400_000
export const isFeedStale = (lastFeeding: number, now: number): boolean => now - lastFeeding > STALE_MS

/** Whether the time since a feeding counts from its start or from its end. */
export type FeedFrom = 'start' | 'end'
type FeedTimes = Pick<Feeding, 'at' | 'startedAt' | 'endedAt' | 'durationMs'>

export const normFeedFrom = (value: unknown): FeedFrom => (value === 'end' ? 'end' : 'start')

export function feedingStart({ at, startedAt, endedAt, durationMs }: FeedTimes): number {
  const counted = instantOf(at ?? startedAt)
  if (!endedAt) return counted
  return startedAt ? instantOf(startedAt) : counted - (durationMs ?? 0)
}

/** The moment from which the time since this feeding counts. */
export const feedAnchorTime = (feeding: FeedTimes, feedFrom: FeedFrom): number =>
  feedFrom === 'end' && feeding.endedAt ? instantOf(feeding.at ?? feeding.endedAt) : feedingStart(feeding)

/** The feeding with that moment, as far as its times can be read. */
export function withFeedStart<F extends FeedTimes>(
  feeding: F,
  feedFrom: FeedFrom = 'start',
): F & { startAt?: string } {
  const startAt = isoOf(feedAnchorTime(feeding, feedFrom))
  return startAt ? { ...feeding, startAt } : { ...feeding }
}

/** The next feeding by the family's own interval, in minutes. */
export function ownFeedEstimate(
  feeding: FeedTimes | null | undefined,
  feedFrom: FeedFrom,
  ownMinutes: number | null | undefined,
): { at: string; lo: string; hi: string; own: true } | null {
  if (!feeding || !ownMinutes || ownMinutes < 0) return null
  const at = isoOf(feedAnchorTime(feeding, feedFrom) + ownMinutes * MINUTE_MS)
  return at ? { at, lo: at, hi: at, own: true } : null
}
