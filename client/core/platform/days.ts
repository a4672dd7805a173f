/** The days of the family's diary, by keys such as 2026-03-09. */

import { diaryDate, diaryDayKey, parseDiaryLocal, toDiaryWall } from './clock.ts'
import { DAY_MS, HOUR_MS } from './spans.ts'

export { diaryDayKey } from './clock.ts'

const OLDEST_CHILD_YEARS = 9
const DAY_KEY = /^(\d{4})-(\d{2})-(\d{2})$/

/** The midnight that begins the day of a moment, or of a day so many days later. */
function midnight(moment: Date | number, daysLater = 0): Date {
  const wall = toDiaryWall(moment)
  return diaryDate(wall.getUTCFullYear(), wall.getUTCMonth(), wall.getUTCDate() + daysLater)
}

export const diaryDayStart = (date: Date | number = Date.now()): Date => midnight(date)
export const diaryDayStartMs = (instant: number): number => midnight(instant).getTime()
export const nextDayStart = (instant: number): number => midnight(instant, 1).getTime()

/** Minutes since the midnight before, from 0 to 1439. */
export function minuteOfDay(instant: number): number {
  const wall = toDiaryWall(instant)
  return wall.getUTCHours() * 60 + wall.getUTCMinutes()
}

/** Whole days from `earlier` to `later`, also where one of them was an hour longer or shorter. */
export const daysBetween = (later: Date | number, earlier: Date | number): number =>
  Math.round((Number(later) - Number(earlier)) / DAY_MS)

/** The keys of the last days, today's last. */
export function lastDayKeys(count: number, now = Date.now()): string[] {
  // Noon stays on its day when the clocks change.
  const noon = diaryDayStartMs(now) + 12 * HOUR_MS
  return Array.from({ length: count }, (_, index) => diaryDayKey(noon - (count - 1 - index) * DAY_MS))
}

/** A day key is the midnight that begins the day; any other text is read as a date with its time. */
export function parseDay(text: string): Date {
  const [, year, month, day] = DAY_KEY.exec(text) ?? []
  return year ? diaryDate(Number(year), Number(month) - 1, Number(day)) : parseDiaryLocal(text)
}

/** The earliest birth date of a child that the app is for. */
export function minBirthDay(now = new Date()): string {
  return diaryDayKey(new Date(now.getFullYear() - OLDEST_CHILD_YEARS, now.getMonth(), now.getDate()))
}

/** How far back a view of the day looks. */
export function historyStart(now = Date.now(), isLong = false): Date {
  const beforeToday = diaryDayStartMs(now) - (isLong ? 30 : 6) * HOUR_MS
  return new Date(Math.min(beforeToday, now - 12 * HOUR_MS))
}
