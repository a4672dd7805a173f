/** When a baby will be hungry next, by its own last days. What follows closely on each other is one feeding. */

import { HOUR_MS, MINUTE_MS } from '../../core/platform/spans'
import { type DayClock, intervalEstimate, type Sample } from './estimates'
import { type Feeding, instantOf, isoOf } from './records'

const SAME_SESSION_MS = 30 * MINUTE_MS
const LONGEST_INTERVAL_MS = 10 * HOUR_MS
const LONGEST_BREAST_MS = 90 * MINUTE_MS
const LOOK_BACK_MS = 14 * 24 * HOUR_MS
const LEAST_ALIKE = 3

/** A feeding, or a meal among the feedings. */
type Fed = Pick<Feeding, 'at' | 'startedAt' | 'endedAt' | 'durationMs'> & {
  kind?: Feeding['kind'] | 'solid'
}

type Session = {
  /** When it began. */
  at: number
  /** Whether solid food was part of it. */
  solid: boolean
}

/** When the baby began to drink or eat. */
export function feedStartMs({ kind, at, startedAt, endedAt, durationMs }: Fed): number {
  if (kind === 'bottle' && startedAt && endedAt) return instantOf(startedAt)
  const isTimed = kind === 'breast' && endedAt
  return instantOf(at) - (isTimed ? Math.min(durationMs ?? 0, LONGEST_BREAST_MS) : 0)
}

function feedSessions(feedings: readonly Fed[]): Session[] {
  const sessions: Session[] = []
  const starts = feedings
    .map((feeding) => ({ at: feedStartMs(feeding), solid: feeding.kind === 'solid' }))
    .filter(({ at }) => !Number.isNaN(at))
    .sort((a, b) => a.at - b.at)
  for (const start of starts) {
    const last = sessions.at(-1)
    if (last && start.at - last.at < SAME_SESSION_MS) last.solid ||= start.solid
    else sessions.push(start)
  }
  return sessions
}

export const feedSessionTimes = (feedings: readonly Fed[]): number[] =>
  feedSessions(feedings).map(({ at }) => at)

/** The times between feedings, as far as they tell of a rhythm. */
export const feedIntervals = (feedings: readonly Fed[]): Sample[] => intervalsOf(feedSessions(feedings))

const intervalsOf = (sessions: readonly Session[]): (Sample & Session)[] =>
  sessions.flatMap((session, index) => {
    const ms = (sessions[index + 1]?.at ?? Number.POSITIVE_INFINITY) - session.at
    return ms <= LONGEST_INTERVAL_MS ? [{ ...session, ms }] : []
  })

/** The next feeding with the earliest and the latest likely time; null while the baby has no rhythm. */
export function predictNextFeed(
  feedings: readonly Fed[],
  { now = Date.now(), ...clock }: DayClock & { now?: number } = {},
): { at: string | null; lo: string | null; hi: string | null } | null {
  const sessions = feedSessions(feedings)
  const last = sessions.at(-1)
  if (!last) return null
  const intervals = intervalsOf(sessions)
  // After solid food a baby is full for longer.
  const alike = intervals.filter(({ at, solid }) => solid === last.solid && at >= last.at - LOOK_BACK_MS)
  const samples = alike.length >= LEAST_ALIKE ? alike : intervals
  const elapsed = now - last.at
  const estimate =
    (elapsed > 0 ? intervalEstimate(samples, last.at, { ...clock, elapsed }) : null) ??
    intervalEstimate(samples, last.at, clock)
  if (!estimate) return null
  const after = (ms: number) => isoOf(last.at + ms)
  return { at: after(estimate.ms), lo: after(estimate.lo), hi: after(estimate.hi) }
}
