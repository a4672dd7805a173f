/**
 * Diary time: the wall clock where the family lives. The phone's shell may know newer zone rules than
 * the page's engine; where it doesn't, the page knows one change of the clocks by itself.
 */

import { dayKeyOf } from './localDay.ts'
import { MINUTE_MS } from './spans.ts'

/** On this night Kazakhstan put its clocks together. Older phones still show the hour before. */
const KAZAKH_SWITCH = Date.UTC(2024, 1, 29, 18)
const KAZAKH_OFFSET_MINUTES = 300
const KAZAKH_ZONES = ['Asia/Almaty', 'Asia/Qostanay']

type Wall = [
  year: number,
  month: number,
  day: number,
  hour: number,
  minute: number,
  second: number,
  ms: number,
]

type Clock = {
  /** Minutes by which diary time is ahead of UTC. */
  offsetMinutes: (instant: number) => number
  at: (...wall: Wall) => number
}

const deviceClock: Clock = {
  offsetMinutes: (instant) => 0 - new Date(instant).getTimezoneOffset(),
  at: (...wall) => new Date(...wall).getTime(),
}

const kazakhClock: Clock = {
  offsetMinutes: (instant) =>
    instant >= KAZAKH_SWITCH ? KAZAKH_OFFSET_MINUTES : deviceClock.offsetMinutes(instant),
  at(...wall) {
    const asUtc = Date.UTC(...wall)
    const byDevice = deviceClock.at(...wall)
    if (byDevice + kazakhClock.offsetMinutes(byDevice) * MINUTE_MS === asUtc) return byDevice
    const fixed = asUtc - KAZAKH_OFFSET_MINUTES * MINUTE_MS
    return fixed >= KAZAKH_SWITCH ? fixed : byDevice
  },
}

/** Minutes by which diary time is ahead of UTC; not a number for an invalid date. */
export function diaryOffsetMinutes(date: Date | number = Date.now()): number {
  const instant = Number(date)
  if (!Number.isFinite(instant)) return Number.NaN
  return fromShell('offsetMinutes', [instant]) ?? pageClock().offsetMinutes(instant)
}

/** A date whose UTC fields read as diary time. */
export const toDiaryWall = (date: Date | number): Date =>
  new Date(Number(date) + diaryOffsetMinutes(date) * MINUTE_MS)

/** The instant of a diary time; parts out of range roll over as in a calendar. */
export function diaryDate(
  year: number,
  month: number,
  day: number,
  hour = 0,
  minute = 0,
  second = 0,
  ms = 0,
): Date {
  const wall: Wall = [year, month, day, hour, minute, second, ms]
  if (!wall.every(Number.isFinite)) return new Date(Number.NaN)
  return new Date(fromShell('at', wall) ?? pageClock().at(...wall))
}

/** Turns the date, in place, to another time of the same diary day. */
export function setDiaryHours(date: Date, hour: number, minute?: number, second?: number, ms?: number) {
  const wall = toDiaryWall(date)
  const next = diaryDate(
    wall.getUTCFullYear(),
    wall.getUTCMonth(),
    wall.getUTCDate(),
    hour,
    minute ?? wall.getUTCMinutes(),
    second ?? wall.getUTCSeconds(),
    ms ?? wall.getUTCMilliseconds(),
  )
  return date.setTime(next.getTime())
}

const LOCAL_TIME = /^(\d{4})-(\d{2})-(\d{2})T(\d{2}):(\d{2})(?::(\d{2})(?:\.(\d{1,3}))?)?$/

/** Reads a date and time: without a zone it is diary time. */
export function parseDiaryLocal(text: string): Date {
  const [, year, month, day, hour, minute, second = 0, fraction = ''] = LOCAL_TIME.exec(text) ?? []
  if (!year) return new Date(text)
  if (Number.isNaN(Date.parse(`${text}Z`))) return new Date(Number.NaN)
  const ms = fraction.padEnd(3, '0')
  return diaryDate(
    Number(year),
    Number(month) - 1,
    Number(day),
    Number(hour),
    Number(minute),
    Number(second),
    Number(ms),
  )
}

const formatters = new Map<string, Intl.DateTimeFormat>()

/** The date's diary time in words; none for an invalid date. */
export function formatDiary(date: Date | number, locale: string, options: Intl.DateTimeFormatOptions) {
  const wall = toDiaryWall(date)
  if (Number.isNaN(wall.getTime())) return ''
  const key = JSON.stringify([locale, options])
  let formatter = formatters.get(key)
  if (!formatter) {
    formatter = new Intl.DateTimeFormat(locale, { ...options, timeZone: 'UTC' })
    formatters.set(key, formatter)
  }
  return formatter.format(wall)
}

/** The day on the diary's calendar that holds a moment, such as 2026-03-09. */
export function diaryDayKey(moment: Date | number): string {
  const wall = toDiaryWall(moment)
  return dayKeyOf(wall.getUTCFullYear(), wall.getUTCMonth(), wall.getUTCDate())
}

/** Today, as a day key. */
export const todayKey = (now: Date | number = Date.now()) => diaryDayKey(now)

// ---- Who knows the time ----

const CACHED_ANSWERS = 4_096

/** What holds until the running code has ended: lists ask for the same hours again and again. */
type Turn = {
  shell?: { clock: object; answers: Map<string, number>; hasFailed: boolean }
  pageClock?: Clock
}
let turn: Turn | undefined

function thisTurn(): Turn {
  if (!turn) {
    turn = {}
    queueMicrotask(() => {
      turn = undefined
    })
  }
  return turn
}

function pageClock(): Clock {
  const now = thisTurn()
  now.pageClock ??= KAZAKH_ZONES.includes(zoneName()) ? kazakhClock : deviceClock
  return now.pageClock
}

/** The name of the device's time zone, such as Europe/Vienna; empty when the platform doesn't tell. */
export function zoneName(): string {
  try {
    return new Intl.DateTimeFormat().resolvedOptions().timeZone ?? ''
  } catch {
    return ''
  }
}

/** What the shell says itself, for reports. */
export const shellOffsetMinutes = (instant: number) => fromShell('offsetMinutes', [instant])

/** The shell's clock. One wrong answer, and it isn't asked again in this turn. */
function fromShell(question: keyof Clock, parts: number[]): number | undefined {
  const clock = shellClock()
  if (!clock) return undefined
  const now = thisTurn()
  if (now.shell?.clock !== clock) now.shell = { clock, answers: new Map(), hasFailed: false }
  const { answers, hasFailed } = now.shell
  if (hasFailed) return undefined
  const key = `${question} ${parts}`
  const known = answers.get(key)
  if (known !== undefined) return known
  try {
    const answer: unknown = Reflect.apply(Reflect.get(clock, question), clock, parts)
    if (typeof answer !== 'number' || !Number.isFinite(answer)) throw new Error('not a time')
    const [oldest] = answers.keys()
    if (answers.size >= CACHED_ANSWERS && oldest !== undefined) answers.delete(oldest)
    answers.set(key, answer)
    return answer
  } catch {
    now.shell.hasFailed = true
    return undefined
  }
}

function shellClock(): object | undefined {
  try {
    const clock: unknown = Reflect.get(globalThis, 'NuvikaClock')
    return typeof clock === 'object' && clock !== null ? clock : undefined
  } catch {
    return undefined
  }
}
