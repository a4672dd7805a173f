/** What comes next: how long the baby will be awake, and when a running sleep will end. */

import { clamp } from '../../core/platform/numbers'
import { HOUR_MS } from '../../core/platform/spans'
import { type DayClock, hourOfDay, hoursApart } from './estimates'
import { instantOf, type Sleep } from './records'
import {
  bedtimeBridge,
  bedWindowOf,
  sleepLengthRange,
  sleepLengths,
  type WakeWindow,
  wakeWindow,
} from './sleepModels'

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

type Plans = {
  now?: number
  /** The wake window that the family set itself. */
  ownMs?: number | null
  /** The moment that it wants the baby to be in bed. */
  bedtime?: number | null
}

/** `last` is the running sleep, or the last one. */
export function wakeWindowForecast(
  birthDay: string,
  sleeps: readonly Sleep[],
  last: Pick<Sleep, 'startedAt' | 'endedAt'> | null | undefined,
  { now = Date.now(), ownMs, bedtime, ...clock }: DayClock & Plans = {},
): WakeForecast {
  const startedAt = readable(last && !last.endedAt ? last.startedAt : null)
  const wokeAt = readable(last?.endedAt)
  const length = startedAt === null ? null : expectedLength(sleeps, startedAt, now, clock)
  const at = wokeAt ?? (startedAt !== null && length ? startedAt + length.ms : now)
  const windowAt = (moment: number, elapsed: number) =>
    ownMs ? ownWindow(ownMs) : wakeWindow(birthDay, sleeps, moment, { ...clock, now, elapsed })

  const window = windowAt(at, wokeAt === null ? 0 : now - wokeAt)
  const asleep: Pick<WakeForecast, 'sleepMs' | 'sleepRange'> = {
    sleepMs: length?.ms ?? null,
    sleepRange: length && [length.lo, length.hi],
  }
  if (wokeAt === null) return { ...window, bedWindow: null, ...asleep }

  const night = bedtime
    ? bedtimeBridge(sleeps, { lastWake: wokeAt, nextSleep: wokeAt + window.usualMs, bedtime }, clock)
    : null
  if (night === null) return { ...window, bedWindow: bedWindowOf(windowAt(wokeAt, 0)), ...asleep }
  const toNight = { ...ownWindow(night - wokeAt), personal: window.personal }
  return { ...toNight, bedWindow: bedWindowOf(toNight), ...asleep }
}

/** A sleep longer than all before it is expected to last as long as any. */
const expectedLength = (sleeps: readonly Sleep[], startedAt: number, now: number, clock: DayClock) =>
  sleepLengthRange(sleeps, startedAt, { ...clock, elapsed: now - startedAt }) ??
  sleepLengthRange(sleeps, startedAt, clock)

const ownWindow = (ms: number): WakeWindow => ({ usualMs: ms, range: [ms, ms], personal: true })

function readable(time: unknown): number | null {
  const instant = instantOf(time)
  return Number.isNaN(instant) ? null : instant
}

/** When to ask whether a running sleep has ended, and when it probably has. */
export function sleepEndGuess(
  sleeps: readonly Sleep[],
  start: number,
  clock: DayClock = {},
): { at: number; guess: number } {
  const { origin, tz } = clock
  const isSimilar = (moment: number) => origin == null || hoursApart(moment, start, tz) <= SIMILAR_HOURS
  const lengths = sleepLengths(sleeps)
    .filter(({ at }) => at < start && at >= start - LOOK_BACK_MS && isSimilar(at))
    .map(({ ms }) => ms)
  const capMs =
    lengths.length >= LEAST_SIMILAR
      ? clamp(STRETCH * Math.max(...lengths), ASK_AFTER_MS.min, ASK_AFTER_MS.max)
      : isMaybeNight(start, clock)
        ? ASK_AFTER_MS.night
        : ASK_AFTER_MS.min
  const typicalMs = sleepLengthRange(sleeps, start, clock)?.ms ?? capMs / STRETCH
  return { at: start + capMs, guess: start + Math.min(typicalMs, capMs) }
}

function isMaybeNight(start: number, { origin, tz }: DayClock): boolean {
  if (origin == null) return true
  const hour = hourOfDay(start, origin, tz)
  return hour >= NIGHT_HOURS.from || hour < NIGHT_HOURS.to
}
