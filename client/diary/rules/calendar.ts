/**
 * Days and times of day as the diary writes them, 2026-03-09 and 19:30. Days are counted on the plain
 * calendar: no clock that changes can move them.
 */

import { parseDay } from '../../core/platform/days.ts'
import { dayKeyOf } from '../../core/platform/localDay.ts'
import { DAY_MS } from '../../core/platform/spans.ts'

const DAY_MINUTES = 1_440
const DAY = /^\d{4}-(0[1-9]|1[0-2])-(0[1-9]|[12]\d|3[01])$/
const TIME = /^([01]\d|2[0-3]):[0-5]\d$/

/** Whether it is written as a day; nobody checks that the month has it. */
export const isDay = (value: unknown): value is string => typeof value === 'string' && DAY.test(value)
export const isTimeOfDay = (value: unknown): value is string => typeof value === 'string' && TIME.test(value)

/** Days since 1970. */
export const dayNumber = (day: string): number => Math.floor(Date.parse(day) / DAY_MS)

export function addDays(day: string, count: number): string {
  const date = new Date((dayNumber(day) + count) * DAY_MS)
  return dayKeyOf(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate())
}

/** How many days there are from the first to the last, both counted. */
export const dayCount = (first: string, last: string): number => dayNumber(last) - dayNumber(first) + 1

/** From 1, Monday, to 7, Sunday. */
export const weekdayOf = (day: string): number => new Date(dayNumber(day) * DAY_MS).getUTCDay() || 7

/** The moment of a time on a day, by the diary's clock. */
export const instantOn = (day: string, time: string): number => parseDay(`${day}T${time}`).getTime()

export function minutesOf(time: string): number {
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  return hours * 60 + minutes
}

/** The time so many minutes after midnight; after 24 hours it begins again. */
export function timeOfDay(minutes: number): string {
  const minute = ((minutes % DAY_MINUTES) + DAY_MINUTES) % DAY_MINUTES
  const digits = (value: number) => String(value).padStart(2, '0')
  return `${digits(Math.floor(minute / 60))}:${digits(minute % 60)}`
}
