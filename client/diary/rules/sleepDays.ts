/**
 * A baby's sleep day by day, in the order that a family chose: each day with the night that ended that
 * morning (`wake`), from one wake-up to the next (`up`), or from midnight to midnight (`cal`).
 */

import { toDiaryWall } from '../../core/platform/clock'
import { diaryDayKey, lastDayKeys, nextDayStart, parseDay } from '../../core/platform/days'
import { DAY_MS, HOUR_MS } from '../../core/platform/spans'
import {
  type Night,
  nightSessions,
  nightSpans,
  type SleepSpan,
  sleepsUntil,
  sleepUntil,
  wakeCount,
} from './nights'
import type { Sleep } from './records'
import { cutTo, mergeSpans, type Span, totalMs } from './spans'

const BEFORE_MIDNIGHT_MS = 4 * HOUR_MS

export type DayOrder = 'wake' | 'up' | 'cal'

export type CalendarDay = {
  date: string
  /** All sleep of the day. */
  spans: Span[]
  sleepMs: number
  /** Its night sleep. */
  nights: Span[]
  nightMs: number
  /** How many sleeps began on the day; where the night has a place of its own, how many naps. */
  count: number
  /** The longest single sleep. */
  longest: number
  awakeMs: number
  /** Newest first. */
  rows: Sleep[]
}

export type SleepDay = CalendarDay & {
  night?: Night
  /** The night that began this evening. */
  tonight?: Night
  naps: Span[]
  nightWakes: number
  /** Where a picture of the day begins and ends. */
  origin: number
  end: number
  up?: true
}

type Options = {
  now?: number
  /** How many days, today the last. */
  days: number
  /** The usual bed minute, or null for none; worked out when it is missing. */
  bed?: number | null
}

export const normDayOrder = (value: unknown): DayOrder => (value === 'up' || value === 'cal' ? value : 'wake')

const VIEWS = { wake: wakeDays, up: upDays, cal: calDays }

/** Today's sleep, as the family's day order shows it. */
export const todaySleepView = (
  order: unknown,
  sleeps: readonly Sleep[],
  options: Omit<Options, 'days'> = {},
): SleepDay | undefined => VIEWS[normDayOrder(order)](sleeps, { ...options, days: 2 }).at(-1)

export function wakeDays(sleeps: readonly Sleep[], { now = Date.now(), days, bed }: Options): SleepDay[] {
  return daysWithNights(sleeps, { now, days, bed }).map(({ date, from, to, night, next, napping }, index) => {
    const tonight = index === days - 1 ? next : undefined
    const naps = mergeSpans(spansOf(napping))
    const nights = [...(night?.spans ?? []), ...(tonight?.spans ?? [])]
    const spans = mergeSpans([...nights, ...naps])
    const bedtime = Math.min(next?.from ?? to, now)
    return {
      date,
      night,
      tonight,
      naps,
      count: napping.length,
      spans,
      sleepMs: totalMs(spans),
      nights,
      nightMs: night?.sleepMs ?? 0,
      nightWakes: wakesOf(night) + wakesOf(tonight),
      awakeMs: night?.open ? 0 : Math.max(0, bedtime - (night?.to ?? from) - totalMs(naps)),
      origin: night ? Math.min(fullHour(night.from), from - BEFORE_MIDNIGHT_MS) : from,
      end: tonight ? now : bedtime,
      ...rowsOf(now, [night, tonight], napping),
    }
  })
}

export function upDays(sleeps: readonly Sleep[], { now = Date.now(), days, bed }: Options): SleepDay[] {
  const known = daysWithNights(sleeps, { now, days: days + 1, bed })
  const views = known.map(({ date, from, to, night, next, napping }, index): SleepDay => {
    const isToday = index === days
    const day = { from: night?.to ?? from, to: next?.to ?? (isToday ? now : to) }
    const naps = mergeSpans(spansOf(napping))
    const spans = cutTo(mergeSpans([...naps, ...(next?.spans ?? [])]), day)
    const sleepMs = totalMs(spans)
    return {
      date,
      ...(isToday ? { tonight: next } : { night: next }),
      naps,
      count: napping.length,
      spans,
      sleepMs,
      nights: next?.spans ?? [],
      nightMs: next?.sleepMs ?? 0,
      nightWakes: wakesOf(next),
      awakeMs: Math.max(0, day.to - day.from - sleepMs),
      origin: fullHour(day.from),
      end: day.to,
      up: true,
      ...rowsOf(now, [next], napping),
    }
  })
  // While the baby still sleeps, its day hasn't begun.
  return (known.at(-1)?.night?.open ? views.slice(0, -1) : views).slice(-days)
}

export function calDays(sleeps: readonly Sleep[], { now = Date.now(), days, bed }: Options): SleepDay[] {
  const sessions = nightSessions(sleeps, now, bed)
  const ofNights = new Set(sessions.flatMap(({ rows }) => rows))
  return calendarDays(sleeps, { now, days }).map((day) => {
    const from = parseDay(day.date).getTime()
    const span = { from, to: nextDayStart(from) }
    const napping = day.rows.flatMap((row) => (ofNights.has(row) ? [] : (sleepUntil(now, row) ?? [])))
    const nights = cutTo(
      sessions.flatMap(({ spans }) => spans),
      span,
    )
    const wakes = sessions.flatMap((session) => session.wakes).filter((wake) => isWithin(wake.from, span))
    const ended = sessions.find(({ date }) => date === day.date)
    return {
      ...day,
      nights,
      nightMs: totalMs(nights),
      naps: cutTo(mergeSpans(spansOf(napping)), span),
      nightWakes: wakes.length + (ended ? wakeCount(ended) - ended.wakes.length : 0),
      origin: from,
      end: Math.min(from + DAY_MS, now),
    }
  })
}

/** Sleep as the calendar cuts it, at each midnight. */
export function calendarDays(
  sleeps: readonly Sleep[],
  { now = Date.now(), days }: Omit<Options, 'bed'>,
): CalendarDay[] {
  const known = sleepsUntil(now, sleeps)
  return lastDayKeys(days, now).map((date) => {
    const from = parseDay(date).getTime()
    const day = { from, to: nextDayStart(from) }
    const ofDay = known.filter((sleep) => sleep.from < day.to && sleep.to > from)
    const begun = ofDay.filter((sleep) => sleep.from >= from)
    const spans = mergeSpans(cutTo(ofDay, day))
    const nights = mergeSpans(
      ofDay.flatMap((sleep) =>
        cutTo([sleep], day).flatMap((part) => nightSpans(part.from, part.to, sleep.row.kind)),
      ),
    )
    const sleepMs = totalMs(spans)
    return {
      date,
      spans,
      sleepMs,
      nights,
      nightMs: totalMs(nights),
      count: begun.length,
      longest: longestOf(begun),
      awakeMs: Math.max(0, Math.min(day.to, now) - from - sleepMs),
      rows: ofDay.map(({ row }) => row).reverse(),
    }
  })
}

type DayWithNights = Span & {
  date: string
  /** The night that ended on the day's morning. */
  night?: Night
  /** The night after the day. */
  next?: Night
  napping: SleepSpan[]
}

function daysWithNights(
  sleeps: readonly Sleep[],
  { now, days, bed }: Options & { now: number },
): DayWithNights[] {
  const sessions = new Map(nightSessions(sleeps, now, bed).map((night) => [night.date, night]))
  const ofNights = new Set([...sessions.values()].flatMap(({ rows }) => rows))
  const napping = sleepsUntil(now, sleeps).filter(({ row }) => !ofNights.has(row))
  return lastDayKeys(days, now).map((date) => {
    const from = parseDay(date).getTime()
    const to = nextDayStart(from)
    return {
      date,
      from,
      to,
      night: sessions.get(date),
      next: sessions.get(diaryDayKey(to)),
      napping: napping.filter((nap) => isWithin(nap.from, { from, to })),
    }
  })
}

/** What a list of the day's sleeps shows. */
function rowsOf(now: number, nights: (Night | undefined)[], napping: readonly SleepSpan[]) {
  const ofNights = nights.flatMap((night) => night?.rows ?? []).flatMap((row) => sleepUntil(now, row) ?? [])
  const sleeps = [...ofNights, ...napping].sort((a, b) => b.from - a.from)
  return { rows: sleeps.map(({ row }) => row), longest: longestOf(sleeps) }
}

const longestOf = (sleeps: readonly Span[]) => Math.max(0, ...sleeps.map(({ from, to }) => to - from))
const spansOf = (sleeps: readonly Span[]): Span[] => sleeps.map(({ from, to }) => ({ from, to }))
const isWithin = (instant: number, { from, to }: Span) => instant >= from && instant < to
const wakesOf = (night?: Night) => (night ? wakeCount(night) : 0)

/** The last full hour on the diary's clock; some zones are half an hour off. */
const fullHour = (instant: number) => instant - (toDiaryWall(instant).getTime() % HOUR_MS)
