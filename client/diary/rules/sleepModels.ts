/** How long a baby stays awake and asleep, by its age and by its own last days. */

import { clamp } from '../../core/platform/numbers'
import { HOUR_MS, MINUTE_MS, WEEK_MS } from '../../core/platform/spans'
import { fullMonths } from '../../core/text/age'
import { type DayClock, type Estimate, intervalEstimate, median, type Sample } from './estimates'
import { instantOf, type Sleep } from './records'

const LOOK_BACK_MS = 14 * 24 * HOUR_MS
const LEAST_OWN_GAPS = 3
const WAKE_GAP_MS = { min: 10 * MINUTE_MS, max: 8 * HOUR_MS }
const SLEEP_LENGTH_MS = { min: 15 * MINUTE_MS, max: 14 * HOUR_MS }
const LEAST_NAPS = 3
const LEAST_SLEEP_MS = 3 * MINUTE_MS
const LONG_NIGHT_MS = 5 * HOUR_MS
const FRESH_MS = 12 * HOUR_MS
const BED_WINDOW_MS = { least: 20 * MINUTE_MS, most: 40 * MINUTE_MS }

/** A nap that would begin so shortly before bedtime is the night already; earlier, only a long one is. */
const NIGHT_ALREADY_MS = 1.5 * HOUR_MS
const MAYBE_NIGHT_MS = 3 * HOUR_MS
const LONG_SLEEP_MS = 4 * HOUR_MS

/** Minutes awake that are usual from an age in months on. */
const WAKE_WINDOW_BY_AGE: readonly [months: number, minutes: number][] = [
  [0, 45],
  [1, 60],
  [2, 75],
  [3, 90],
  [4, 105],
  [5, 120],
  [6, 135],
  [7, 150],
  [9, 180],
  [12, 210],
  [15, 240],
  [18, 300],
  [24, 360],
]
/** The bounds of a wake window that a family sets itself, in minutes. */
export const OWN_WAKE_RANGE = { min: 30, max: 360 }

export type WakeWindow = {
  usualMs: number
  range: [lo: number, hi: number]
  /** Whether it rests on the baby's own days. */
  personal: boolean
}

/** How long the baby stays awake after a moment; `elapsed` is how long it has been awake. */
export function wakeWindow(
  birthDay: string,
  sleeps: readonly Sleep[],
  at: number,
  { now = Date.now(), elapsed = 0, ...clock }: DayClock & { now?: number; elapsed?: number } = {},
): WakeWindow {
  const gaps = wakeGaps(sleeps)
  const prior = defaultWakeWindowMs(fullMonths(birthDay, new Date(now)))
  const estimate = intervalEstimate(gaps, at, { ...clock, prior, elapsed }) ??
    intervalEstimate(gaps, at, { ...clock, prior }) ?? { ms: prior, lo: prior, hi: prior }
  return {
    usualMs: Math.round(estimate.ms),
    range: [Math.round(estimate.lo), Math.round(estimate.hi)],
    personal: gaps.filter((gap) => gap.at <= at && gap.at >= at - LOOK_BACK_MS).length >= LEAST_OWN_GAPS,
  }
}

function defaultWakeWindowMs(months: number): number {
  const [, minutes] = WAKE_WINDOW_BY_AGE.findLast(([from]) => from <= months) ?? [0, 45]
  return minutes * MINUTE_MS
}

/** How long the baby was awake between its sleeps, each time from when it woke up. */
export function wakeGaps(sleeps: readonly Sleep[]): Sample[] {
  let end = Number.NEGATIVE_INFINITY
  return endedSleeps(sleeps).flatMap(({ from, to }) => {
    const gap = { at: end, ms: from - end }
    end = Math.max(end, to)
    return gap.ms >= WAKE_GAP_MS.min && gap.ms <= WAKE_GAP_MS.max ? [gap] : []
  })
}

/** When to put the baby to bed, counted from when it woke up. */
export function bedWindowOf({ usualMs, range: [lo, hi] }: Pick<WakeWindow, 'usualMs' | 'range'>) {
  const { least, most } = BED_WINDOW_MS
  const from = Math.max(usualMs - most, Math.min(lo, usualMs - least))
  const to = Math.min(usualMs + most, Math.max(hi, usualMs + least))
  return [from, to] satisfies [number, number]
}

export const sleepLengths = (sleeps: readonly Sleep[]): Sample[] =>
  endedSleeps(sleeps)
    .map(({ from, to }) => ({ at: from, ms: to - from }))
    .filter(({ ms }) => ms === clamp(ms, SLEEP_LENGTH_MS.min, SLEEP_LENGTH_MS.max))

/** The length in the middle; none while there are too few. */
export function medianNapMs(sleeps: readonly Sleep[]): number | null {
  const lengths = sleepLengths(sleeps).map(({ ms }) => ms)
  return lengths.length < LEAST_NAPS ? null : Math.round(median(lengths))
}

/** A baby that was picked up again at once hasn't slept. */
export const countsAsSleep = (sleep: Sleep): boolean => sleepMs(sleep) >= LEAST_SLEEP_MS

/** Whether the baby has just had a long night. */
export const isFreshLongSleep = (sleep: Sleep, now: number): boolean =>
  now - instantOf(sleep.endedAt) < FRESH_MS && sleepMs(sleep) >= LONG_NIGHT_MS

/** Whether the baby woke up so long ago that a nap must be missing from the diary. */
export const isWakeStale = (lastWake: number, now: number): boolean => now - lastWake > FRESH_MS

/** Whether the diary knew the baby's sleep for more than a week before this one. */
export const startsWeekAfter = ({ startedAt }: Sleep, first: number): boolean =>
  instantOf(startedAt) - first > WEEK_MS

/** Not a number while the baby sleeps. */
export const sleepMs = ({ startedAt, endedAt }: Sleep): number => instantOf(endedAt) - instantOf(startedAt)

/** How long a sleep that begins at a moment lasts; `elapsed` is how long it has lasted. */
export const sleepLengthRange = (
  sleeps: readonly Sleep[],
  at: number,
  options: DayClock & { elapsed?: number } = {},
): Estimate | null => intervalEstimate(sleepLengths(sleeps), at, options)

/** When the night begins, if the next sleep would be the night; null while it is one more nap. */
export function bedtimeBridge(
  sleeps: readonly Sleep[],
  { lastWake, nextSleep, bedtime }: { lastWake: number; nextSleep: number; bedtime: number },
  clock: DayClock = {},
): number | null {
  const before = bedtime - nextSleep
  if (before >= MAYBE_NIGHT_MS) return null
  const lengthMs = () => sleepLengthRange(sleeps, nextSleep, clock)?.ms ?? 0
  if (before > NIGHT_ALREADY_MS && lengthMs() < LONG_SLEEP_MS) return null
  return Math.max(bedtime, (lastWake + nextSleep) / 2)
}

const endedSleeps = (sleeps: readonly Sleep[]) =>
  sleeps
    .map(({ startedAt, endedAt }) => ({ from: instantOf(startedAt), to: instantOf(endedAt) }))
    .filter(({ from, to }) => to > from)
    .sort((a, b) => a.from - b.from || a.to - b.to)
