/** A family that wants another bedtime gets there step by step: a quarter of an hour, for two evenings each. */

import { diaryDate, toDiaryWall } from '../../core/platform/clock'
import { diaryDayStartMs } from '../../core/platform/days'
import { DAY_MS, MINUTE_MS } from '../../core/platform/spans'
import { instantOf, type Sleep } from './records'

const DAY_MINUTES = 1_440
const NOON = 720
const STEP_MINUTES = 15
const EVENINGS_A_STEP = 2
/** A bedtime lies between 17:00 and 3:00, in minutes after the midnight before. */
const EVENING = { from: 1_020, to: 1_620 }
const LEAST_NIGHT_MS = 7_200_000

type BedtimeStep = {
  /** When to put the baby to bed this evening. */
  at: number
  /** That time, and the goal, in minutes after midnight. */
  stepMin: number
  goalMin: number
  daysLeft: number
}

/** `today` is the midnight that begins the day. */
export function bedtimeStep(
  goalMin: number | null | undefined,
  sleeps: readonly Sleep[],
  today: number | null | undefined,
): BedtimeStep | null {
  if (goalMin == null || today == null) return null
  const goal = goalMin < NOON ? goalMin + DAY_MINUTES : goalMin
  const midnight = midnightOnClock(today)
  const bedtimes = [1, 2].flatMap((days) => bedMinutes(sleeps, midnight - days * DAY_MS).slice(0, 1))
  const step = stepTowards(goal, bedtimes)
  return {
    at: instantOnClock(midnight + step * MINUTE_MS),
    stepMin: step % DAY_MINUTES,
    goalMin,
    daysLeft: Math.ceil(Math.abs(step - goal) / STEP_MINUTES) * EVENINGS_A_STEP,
  }
}

/** Once all the last evenings have reached it, it is the goal. */
function stepTowards(goal: number, bedtimes: readonly number[]): number {
  const latest = Math.max(...bedtimes)
  const earliest = Math.min(...bedtimes)
  if (goal < latest) return Math.max(goal, latest - STEP_MINUTES)
  if (goal > earliest) return Math.min(goal, earliest + STEP_MINUTES)
  return goal
}

/** When the baby went to bed on the evening after a midnight, the earliest time first. */
const bedMinutes = (sleeps: readonly Sleep[], midnight: number): number[] =>
  sleeps
    .filter(isNight)
    .map(({ startedAt }) => toDiaryWall(instantOf(startedAt)).getTime() - midnight)
    .map((ms) => Math.floor(ms / MINUTE_MS))
    .filter((minute) => minute >= EVENING.from && minute < EVENING.to)
    .sort((a, b) => a - b)

const isNight = ({ kind, startedAt, endedAt }: Sleep) =>
  kind !== 'day' &&
  (kind === 'night' || !endedAt || instantOf(endedAt) - instantOf(startedAt) >= LEAST_NIGHT_MS)

// An evening is told by the clock, also on a day on which the clocks change: these count in UTC what it shows.

/** Some days begin at one o'clock, since the clocks skip their midnight. */
function midnightOnClock(dayStart: number): number {
  const wall = toDiaryWall(dayStart).getTime()
  return diaryDayStartMs(dayStart) === dayStart ? wall - (wall % DAY_MS) : wall
}

function instantOnClock(wall: number): number {
  const date = new Date(wall)
  const day = [date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate()] as const
  return diaryDate(...day, date.getUTCHours(), date.getUTCMinutes()).getTime()
}
