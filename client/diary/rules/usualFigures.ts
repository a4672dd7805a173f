/**
 * The baby's usual day and night, which today and last night are compared with: they rest on the entries of
 * the last eight days. Who asks says when today began; where that isn't midnight on the diary's clock,
 * sleep is counted as if it were.
 */

import { diaryDayKey, diaryDayStartMs, nextDayStart } from '../../core/platform/days'
import { HOUR_MS } from '../../core/platform/spans'
import { isDiaperUse } from './diapers'
import { type Night, nightSessions, sleepsUntil, usualBedMinute, wakeCount } from './nights'
import { type Diaper, type Feeding, instantOf, isoOf, type Sleep } from './records'
import { type DayOrder, todaySleepView } from './sleepDays'
import { cutTo, type Span, totalMs } from './spans'
import { sameTimeDaysBefore } from './zoneTime'

const USUAL_DAYS = 7
const LEAST_DAYS = 2
/** What counts as the night of a baby whose sleep nobody noted, around midnight. */
const NIGHT_BEFORE_MS = 4 * HOUR_MS
const NIGHT_AFTER_MS = 8 * HOUR_MS

type Feedings = { feedings: readonly Pick<Feeding, 'at' | 'amountMl'>[] }
type Sleeps = { sleeps: readonly Sleep[] }
type Diapers = { diapers: readonly Pick<Diaper, 'at' | 'potty' | 'bare'>[] }
type DiaryData = Feedings & Sleeps & Diapers

type DayTotals = { feedings: number; ml: number; sleepMs: number; diapers: number }
type NightTotals = { sleepMs: number; wakeups: number; feedings: number }
type NightLookup = (dayStart: number) => Omit<Night, 'rows'> | undefined

/** The average of the last days up to this time of day; none until two of them have entries. */
export function dayAverages(
  data: DiaryData,
  today: number,
  now: number,
  { days = USUAL_DAYS, order = 'wake', zone }: { days?: number; order?: DayOrder; zone?: string | null } = {},
): (DayTotals & { wakeSleepMs: number; days: number }) | null {
  const viewAt = viewSleepAt(data, today, order)
  const counted = lastDays(days).flatMap((daysAgo) => {
    const until = sameTimeDaysBefore(now, daysAgo, zone)
    const totals = dayTotals(data, sameTimeDaysBefore(today, daysAgo, zone), until, now)
    const isEmpty = !(totals.feedings || totals.diapers || totals.sleepMs)
    return isEmpty ? [] : [{ ...totals, wakeSleepMs: viewAt(until) }]
  })
  if (counted.length < LEAST_DAYS) return null
  return {
    feedings: averageOf(counted, ({ feedings }) => feedings),
    ml: averageOf(counted, ({ ml }) => ml),
    sleepMs: averageOf(counted, ({ sleepMs }) => sleepMs),
    diapers: averageOf(counted, ({ diapers }) => diapers),
    wakeSleepMs: averageOf(counted, ({ wakeSleepMs }) => wakeSleepMs),
    days: counted.length,
  }
}

/** The average of the nights before the last one; none until two of them have entries. */
export function nightAverages(
  data: Feedings & Sleeps,
  today: number,
  now: number,
  { nights = USUAL_DAYS, zone }: { nights?: number; zone?: string | null } = {},
): NightTotals | null {
  const lookup = nightLookup(data, today, now)
  const counted = lastDays(nights)
    .map((daysAgo) => nightTotals(data, lookup, sameTimeDaysBefore(today, daysAgo, zone), now))
    .filter(({ sleepMs, feedings }) => sleepMs > 0 || feedings > 0)
  if (counted.length < LEAST_DAYS) return null
  return {
    sleepMs: averageOf(counted, ({ sleepMs }) => sleepMs),
    wakeups: averageOf(counted, ({ wakeups }) => wakeups),
    feedings: averageOf(counted, ({ feedings }) => feedings),
  }
}

/** What the diary holds from one moment to another; a sleep that goes on counts up to now. */
export function dayTotals(data: DiaryData, from: number, to: number, now: number): DayTotals {
  const span = { from, to }
  const feedings = data.feedings.filter(isIn(span))
  return {
    feedings: feedings.length,
    ml: feedings.reduce((sum, { amountMl }) => sum + (amountMl ?? 0), 0),
    sleepMs: totalMs(cutTo(sleepsUntil(now, data.sleeps), span)),
    diapers: data.diapers.filter(isIn(span)).filter(isDiaperUse).length,
  }
}

/** How long the baby had slept, as the view of today showed it at a moment. */
export function viewSleepAt({ sleeps }: Sleeps, today: number, order: DayOrder) {
  const shift = toMidnight(today)
  const moved = movedSleeps(sleeps, shift)
  return (instant: number) => todaySleepView(order, moved, { now: instant + shift })?.sleepMs ?? 0
}

/** The usual bed minute, on the clock by which today began; none while too few nights are known. */
export function usualBedtime({ sleeps }: Sleeps, today: number, now: number): number | null {
  const shift = toMidnight(today)
  return usualBedMinute(movedSleeps(sleeps, shift), now + shift)
}

/** Finds the night that ended on the morning of a day, by the day's start. */
export function nightLookup({ sleeps }: Sleeps, today: number, now: number): NightLookup {
  const shift = toMidnight(today)
  const back = ({ from, to }: Span) => ({ from: from - shift, to: to - shift })
  const nights = nightSessions(movedSleeps(sleeps, shift), now + shift).map(({ rows, ...night }) => ({
    ...night,
    ...back(night),
    spans: night.spans.map(back),
    wakes: night.wakes.map(back),
  }))
  const byDay = new Map(nights.map((night) => [night.date, night]))
  // Noon is on the right day, even where only one of the two clocks has changed since.
  return (dayStart) => byDay.get(diaryDayKey(dayStart + shift + 12 * HOUR_MS))
}

export function nightTotals(
  { feedings }: Feedings,
  lookup: NightLookup,
  dayStart: number,
  now: number,
): NightTotals {
  const night = lookup(dayStart)
  const around = { from: dayStart - NIGHT_BEFORE_MS, to: Math.min(dayStart + NIGHT_AFTER_MS, now) }
  return {
    sleepMs: night?.sleepMs ?? 0,
    wakeups: night ? wakeCount(night) : 0,
    feedings: feedings.filter(isIn(night ?? around)).length,
  }
}

const lastDays = (count: number) => Array.from({ length: count }, (_, index) => index + 1)

const averageOf = <T>(rows: readonly T[], figureOf: (row: T) => number) =>
  Math.round(rows.reduce((sum, row) => sum + figureOf(row), 0) / rows.length)

const isIn =
  ({ from, to }: Span) =>
  ({ at }: { at?: unknown }) => {
    const instant = instantOf(at)
    return instant >= from && instant < to
  }

/** From a day's start to the nearest midnight on the diary's clock, the earlier one of two. */
function toMidnight(dayStart: number): number {
  const before = diaryDayStartMs(dayStart) - dayStart
  const after = nextDayStart(dayStart) - dayStart
  return -before <= after ? before : after
}

function movedSleeps(sleeps: readonly Sleep[], byMs: number): readonly Sleep[] {
  if (byMs === 0) return sleeps
  const moved = (time: Sleep['endedAt']) => time && (isoOf(instantOf(time) + byMs) ?? time)
  return sleeps.map((sleep) => ({
    ...sleep,
    startedAt: moved(sleep.startedAt),
    endedAt: moved(sleep.endedAt),
  }))
}
