/** The wall clock of a named time zone, such as Europe/Vienna. Without a name it is the diary's own. */

import { diaryDate, diaryOffsetMinutes, toDiaryWall } from '../../core/platform/clock'
import { dayKeyOf } from '../../core/platform/localDay'
import { MINUTE_MS, WEEK_MS } from '../../core/platform/spans'

/** Clocks change only on a quarter of an hour. */
const STEP_MS = 15 * MINUTE_MS
/** No calendar goes further. */
const LAST_WEEK = 8_640_000_000_000_000 - WEEK_MS
const REMEMBERED_OFFSETS = 50_000
const WALL_PARTS: Intl.DateTimeFormatOptions = {
  // With `hour12: false` in its place, some engines write midnight as 24.
  hourCycle: 'h23',
  year: 'numeric',
  month: 'numeric',
  day: 'numeric',
  hour: 'numeric',
  minute: 'numeric',
}

type ZonedParts = { year: number; month: number; day: number; hour: number; minute: number }

/** The month counts from 1. */
export function zonedParts(instant: number, zone: string): ZonedParts {
  const wall = zonedWall(instant, zone)
  return {
    year: wall.getUTCFullYear(),
    month: wall.getUTCMonth() + 1,
    day: wall.getUTCDate(),
    hour: wall.getUTCHours(),
    minute: wall.getUTCMinutes(),
  }
}

/** The day of a moment in the zone; without a zone, in UTC. */
export function zonedDayKey(instant: number, zone?: string | null): string {
  const wall = zone ? zonedWall(instant, zone) : new Date(instant)
  return dayKeyOf(wall.getUTCFullYear(), wall.getUTCMonth(), wall.getUTCDate())
}

/**
 * The moment of a time on the zone's clock; the month counts from 1. A time that a change of the clocks
 * skips is as much later, and of a repeated one it is always the same.
 */
export function zonedTime(year: number, month: number, day: number, minuteOfDay: number, zone: string) {
  const wall = Date.UTC(year, month - 1, day, 0, minuteOfDay)
  const first = zoneOffsetMs(wall, zone)
  const second = zoneOffsetMs(wall - first, zone)
  const instant = wall - second
  return zoneOffsetMs(instant, zone) === second ? instant : wall - Math.min(first, second)
}

/** The same time of day, so many calendar days earlier. */
export function sameTimeDaysBefore(instant: number, days: number, zone?: string | null): number {
  if (zone) {
    const { year, month, day, hour, minute } = zonedParts(instant, zone)
    return zonedTime(year, month, day - days, hour * 60 + minute, zone) + (instant % MINUTE_MS)
  }
  const wall = toDiaryWall(instant)
  return diaryDate(
    wall.getUTCFullYear(),
    wall.getUTCMonth(),
    wall.getUTCDate() - days,
    wall.getUTCHours(),
    wall.getUTCMinutes(),
    wall.getUTCSeconds(),
    wall.getUTCMilliseconds(),
  ).getTime()
}

const offsets = new Map<string, number>()

/** How far the zone's clock is ahead of UTC. */
export function zoneOffsetMs(instant: number, zone?: string | null): number {
  if (!zone) return diaryOffsetMinutes(instant) * MINUTE_MS
  if (!(Math.abs(instant) < LAST_WEEK)) return Number.NaN
  // The platform is slow to tell. When the clocks didn't change in a week, nobody needs to ask for each hour of it.
  const week = Math.floor(instant / WEEK_MS) * WEEK_MS
  const offset = offsetAtStep(week, zone)
  return offset === offsetAtStep(week + WEEK_MS, zone) ? offset : offsetAtStep(instant, zone)
}

function offsetAtStep(instant: number, zone: string): number {
  const step = Math.floor(instant / STEP_MS)
  const key = `${step} ${zone}`
  const known = offsets.get(key)
  if (known !== undefined) return known
  if (offsets.size >= REMEMBERED_OFFSETS) offsets.clear()
  const offset = wallByPlatform(step * STEP_MS, zone) - step * STEP_MS
  offsets.set(key, offset)
  return offset
}

/** A date whose UTC fields read as the zone's clock. */
const zonedWall = (instant: number, zone: string) => new Date(instant + zoneOffsetMs(instant, zone))

function wallByPlatform(instant: number, zone: string): number {
  const parts = new Map(
    formatterOf(zone)
      .formatToParts(instant)
      .map(({ type, value }) => [type, Number(value)]),
  )
  const part = (type: Intl.DateTimeFormatPartTypes) => parts.get(type) ?? 0
  return Date.UTC(part('year'), part('month') - 1, part('day'), part('hour'), part('minute'))
}

const formatters = new Map<string, Intl.DateTimeFormat>()

/** A zone that the platform doesn't know is read as UTC. */
function formatterOf(zone: string): Intl.DateTimeFormat {
  const known = formatters.get(zone)
  if (known) return known
  const formatter = newFormatter(zone) ?? formatterOf('UTC')
  formatters.set(zone, formatter)
  return formatter
}

function newFormatter(zone: string): Intl.DateTimeFormat | undefined {
  try {
    return new Intl.DateTimeFormat('en-US', { ...WALL_PARTS, timeZone: zone })
  } catch {
    return undefined
  }
}

/** Whether the platform knows a time zone of this name. */
export const isZone = (name: string): boolean => newFormatter(name) !== undefined
