/** What comes next: how long the baby will be awake, and when a running sleep will end. */

import { clamp } from '../../core/platform/numbers'
import { type DayOrigin, hourOfDay, hoursApart } from './estimates'
import { instantOf, type Sleep } from './records'
import {
  bedtimeBridge,
  bedWindowOf,
  sleepLengthRange,
  sleepLengths,
  type WakeWindow,
  wakeWindow,
} from './sleepModels'

const HOUR_MS = 3_600_000
const LOOK_BACK_MS = 14 * 24 * HOUR_MS
const SIMILAR_HOURS = 2
const LEAST_SIMILAR = 3
/** How much longer than known a sleep can last. */
const STRETCH = 1.5
const ASK_AFTER_MS = { min: 4 * HOUR_MS, max: 14 * HOUR_MS, night: 13 * HOUR_MS }
const NIGHT_HOURS = { from: 17, to: 5 }

type WakeForecast = WakeWindow & {
  /** When to put the baby to bed, counted from when it woke up; null while it sleeps. */
  bedWindow: [from: number, to: number] | null
  /** How long the running sleep will last. */
  sleepMs: number | null
  sleepRange: [lo: number, hi: number] | null
}

/** `ownMs` is the wake window that the family set itself, `bedtime` the moment that it works towards. */
export function wakeWindowForecast(
  birthDay: string,
  sleeps: readonly Sleep[],
  last: Pick<Sleep, 'startedAt' | 'endedAt'> | null | undefined,
  origin?: DayOrigin,
  now = Date.now(),
  tz?: string | null,
  ownMs?: number | null,
  bedtime?: number | null,
): WakeForecast {
  const startedAt = readable(last && !last.endedAt ? last.startedAt : null)
  const wokeAt = readable(last?.endedAt)
  const length = startedAt === null ? null : expectedLength(sleeps, startedAt, { origin, now, tz })
  const at = wokeAt ?? (startedAt !== null && length ? startedAt + length.ms : now)
  const windowAt = (moment: number, elapsed: number) =>
    ownMs ? ownWindow(ownMs) : wakeWindow(birthDay, sleeps, moment, origin, now, elapsed, tz)

  const window = windowAt(at, wokeAt === null ? 0 : now - wokeAt)
  const asleep = {
    sleepMs: length?.ms ?? null,
    sleepRange: length ? ([length.lo, length.hi] satisfies [number, number]) : null,
  }
  if (wokeAt === null) return { ...window, bedWindow: null, ...asleep }

  const night = bedtime ? bedtimeBridge(sleeps, wokeAt, wokeAt + window.usualMs, bedtime, origin, tz) : null
  if (night === null) return { ...window, bedWindow: bedWindowOf(windowAt(wokeAt, 0)), ...asleep }
  const toNight = { ...ownWindow(night - wokeAt), personal: window.personal }
  return { ...toNight, bedWindow: bedWindowOf(toNight), ...asleep }
}

const ownWindow = (ms: number): WakeWindow => ({ usualMs: ms, range: [ms, ms], personal: true })

type Reading = { origin: DayOrigin; now: number; tz?: string | null }

/** A sleep longer than all before it is expected to last as long as any. */
const expectedLength = (sleeps: readonly Sleep[], startedAt: number, { origin, now, tz }: Reading) =>
  sleepLengthRange(sleeps, startedAt, origin, now - startedAt, tz) ??
  sleepLengthRange(sleeps, startedAt, origin, 0, tz)

function readable(time: unknown): number | null {
  const instant = instantOf(time)
  return Number.isNaN(instant) ? null : instant
}

/** When to ask whether a running sleep has ended, and when it probably has. */
export function sleepEndGuess(
  sleeps: readonly Sleep[],
  start: number,
  origin?: DayOrigin,
  tz?: string | null,
): { at: number; guess: number } {
  const hour = origin == null ? null : hourOfDay(start, origin, tz)
  const isSimilar = (moment: number) =>
    hour === null || origin == null || hoursApart(hourOfDay(moment, origin, tz), hour) <= SIMILAR_HOURS
  const lengths = sleepLengths(sleeps)
    .filter(({ at }) => at < start && at >= start - LOOK_BACK_MS && isSimilar(at))
    .map(({ ms }) => ms)
  const isNight = hour === null || hour >= NIGHT_HOURS.from || hour < NIGHT_HOURS.to
  const cap =
    lengths.length >= LEAST_SIMILAR
      ? clamp(STRETCH * Math.max(...lengths), ASK_AFTER_MS.min, ASK_AFTER_MS.max)
      : isNight
        ? ASK_AFTER_MS.night
        : ASK_AFTER_MS.min
  const typical = sleepLengthRange(sleeps, start, origin, 0, tz)?.ms ?? cap / STRETCH
  return { at: start + cap, guess: start + Math.min(typical, cap) }
}
