/**
 * When a child is expected to eat and to sleep next, as its reminders say it. A forecast changes with every entry:
 * the first one for a feeding or a nap is pinned, so that a reminder doesn't wander.
 */

import { DAY_MS, MINUTE_MS } from '../../../core/platform/spans'
import { feedAnchorTime, normFeedFrom } from '../../rules/feedings'
import { lastMealOf } from '../../rules/meals'
import { instantOf } from '../../rules/records'
import type { Dashboard } from '../dashboard'
import type { BedPins, FeedPins } from './settings'

type BedShifts = ReadonlyMap<string, { at: number }>

/** The last meal and the time that its successor counts from. */
export function lastFed(answer: Dashboard): { id: string; at: number } | undefined {
  const meal = lastMealOf(answer)
  const at = meal ? feedAnchorTime(meal, normFeedFrom(answer.feedFrom)) : Number.NaN
  return meal && !Number.isNaN(at) ? { id: meal.id ?? '', at } : undefined
}

export function nextFeedTarget(answer: Dashboard, pins: FeedPins): { id: string; at: number } | undefined {
  if (answer.feedingNow) return undefined
  const last = lastFed(answer)
  const ownMinutes = answer.baby?.feedOwnMin
  if (ownMinutes && last) return { id: last.id, at: last.at + ownMinutes * MINUTE_MS }
  const expected = instantOf(answer.feedNext?.at)
  if (Number.isNaN(expected)) return undefined
  if (!last || isFixed(answer)) return { id: last?.id ?? 'plan', at: expected }
  const pin = pins[last.id]
  return { id: last.id, at: pin ? last.at + pin.at - pin.last : expected }
}

const isFixed = ({ feedNext }: Dashboard) => Boolean(feedNext?.plan || feedNext?.own)

export function updateFeedPins(answers: readonly Dashboard[], pins: FeedPins, now: number): FeedPins {
  const next = Object.fromEntries(Object.entries(pins).filter(([, { at }]) => now - at <= DAY_MS))
  for (const answer of answers) {
    const last = lastFed(answer)
    const target = nextFeedTarget(answer, next)
    if (last && target && !isFixed(answer) && !answer.baby?.feedOwnMin) {
      next[last.id] = { last: last.at, at: target.at }
    }
  }
  return next
}

/** The end of the last sleep and the bedtime that follows it; nothing while the child sleeps. */
export function nextBedtime(
  { sleep, wake, baby }: Dashboard,
  pins: BedPins,
  shifts: BedShifts,
): { woke: number; bed: number } | undefined {
  const woke = instantOf(sleep?.endedAt)
  if (!sleep || !wake || Number.isNaN(woke)) return undefined
  const pin = pins[sleep.id]
  const ownMs = (baby?.wakeOwnMin ?? 0) * MINUTE_MS
  const windowMs = ownMs || (pin ? pin.bed - pin.woke : wake.usualMs)
  return { woke, bed: shifts.get(sleep.id)?.at ?? woke + windowMs }
}

export function updateBedPins(
  answers: readonly Dashboard[],
  pins: BedPins,
  now: number,
  shifts: BedShifts,
): BedPins {
  const next = Object.fromEntries(Object.entries(pins).filter(([, { bed }]) => now - bed <= DAY_MS))
  for (const answer of answers) {
    const bedtime = nextBedtime(answer, next, new Map())
    if (answer.sleep && bedtime && !shifts.has(answer.sleep.id)) next[answer.sleep.id] = bedtime
  }
  return next
}
