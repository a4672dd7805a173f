/*
 * Checks how feedings are joined into sessions, how the gaps between those become a rhythm, and
 * what is forecast from it. Times are minutes from a fixed noon, negative before it, and the
 * forecast gets its own now.
 */
import { expect, it } from 'vitest'
import { MINUTE_MS } from '../../core/platform/spans'
import { feedIntervals, feedSessionTimes, predictNextFeed } from './feedingForecasts'

const NOON = Date.parse('2026-03-09T12:00:00Z')
const at = (minutes: number) => new Date(NOON + minutes * MINUTE_MS).toISOString()
const bottle = (minutes: number) => ({ kind: 'bottle', at: at(minutes) }) as const
const meal = (minutes: number) => ({ kind: 'solid', at: at(minutes) }) as const
const minutesOf = (instants: number[]) => instants.map((instant) => (instant - NOON) / MINUTE_MS)

it('takes for one feeding what follows closely', () => {
  const timed = { startedAt: at(300), endedAt: at(340), at: at(340) }
  const feedings = [
    ...[bottle(20), bottle(0), meal(25), bottle(30)],
    { kind: 'bottle', ...timed },
    { kind: 'breast', endedAt: at(400), at: at(400), durationMs: 120 * MINUTE_MS },
    { kind: 'breast', endedAt: null, at: at(1_100), durationMs: 10 * MINUTE_MS },
    { kind: 'bottle', at: 'soon' },
  ] as const
  // The bottle at 30 opens a session, since only less than 30 minutes joins. The breast feeding
  // counts back 90 of its 120 minutes, to 310, and joins the bottle begun at 300. The running one
  // counts from its own time, and the unreadable time is dropped.
  expect(minutesOf(feedSessionTimes(feedings))).toEqual([0, 30, 300, 1_100])
  // Ten hours apart and more, they tell of no rhythm.
  expect(minutesOf(feedIntervals(feedings).map((interval) => interval.at))).toEqual([0, 30])
})

it('expects the next feeding when the baby has a rhythm', () => {
  const next = (feedings: Parameters<typeof predictNextFeed>[0], now: number) => {
    const found = predictNextFeed(feedings, { now: NOON + now * MINUTE_MS })
    return found && minutesOf([found.lo, found.at, found.hi].map((time) => Date.parse(time ?? '')))
  }
  const bottles = [-720, -660, -600, -480, -330, -150].map(bottle)
  expect(next(bottles.slice(-3), -150)).toBeNull()
  // The gaps are 60, 60, 120, 150 and 180 minutes, and the last bottle was at -150: 60, 120 and
  // 180 minutes are added to it.
  expect(next(bottles, -150)).toEqual([-90, -30, 30])
  // The baby has waited for longer than an hour already.
  expect(next(bottles, -60)).toEqual([-30, 0, 30])
  // It never waited so long: all that it did counts again.
  expect(next(bottles, 60)).toEqual([-90, -30, 30])

  // A bottle follows each meal after 120 minutes, and the next meal follows that bottle after 180.
  // The last feeding is a meal, so only the four gaps of 120 count.
  const meals = [-2_000, -1_700, -1_400, -1_100].flatMap((start) => [meal(start), bottle(start + 300 - 180)])
  expect(next([...meals, meal(-100)], -100)).toEqual([20, 20, 20])
})
