/** What a child's diary adds up to over a time: feedings, diapers, sleep and growth. */

import { diaryDayStartMs } from '../../../core/platform/days'
import { clamp } from '../../../core/platform/numbers'
import { DAY_MS } from '../../../core/platform/spans'
import { stoolColorCounts } from '../../rules/diapers'
import { mealsAsFeedings } from '../../rules/meals'
import { instantOf, numberOf } from '../../rules/records'
import { cutTo, type Span, totalMs } from '../../rules/spans'
import { resolveBaby } from '../baby'
import type { RowOf } from '../draft'
import { parseTime } from '../lists'
import { jsonResponse, registerHandler } from '../router'
import { rowsOfBaby } from '../rows'
import { weighings } from './care'
import { dated, earliest, rowsIn } from './dated'
import { portionView } from './views'

/**
 * Bounds how far back a request may reach, and is also the start when the request names none.
 */
const STATS_MAX_DAYS = 2_200

// Sums what lies between two instants, both included. Weights are the exception: the last gain is
// told whatever time was asked for.
registerHandler('GET', 'stats', async (request) => {
  const { baby } = await resolveBaby(request)
  const { diary, query, now } = request
  const first = now - STATS_MAX_DAYS * DAY_MS
  // An end in the future becomes now, so that a sleep that goes on isn't counted beyond the
  // present.
  const to = clamp(parseTime(query.get('to')) ?? now, 0, now)
  const from = clamp(parseTime(query.get('from')) ?? first, first, to)
  const [feedings, diapers, weights, sleeps, portions] = await Promise.all([
    rowsOfBaby(diary, 'feedings', baby),
    rowsOfBaby(diary, 'diapers', baby),
    rowsOfBaby(diary, 'weights', baby),
    rowsOfBaby(diary, 'sleeps', baby),
    rowsOfBaby(diary, 'portions', baby),
  ])

  const atOf = ({ at }: { at?: unknown }) => at
  const isInRange = ({ at }: { at: number }) => at >= from && at <= to
  const fed = dated(feedings, atOf).filter(isInRange)
  const meals = dated(mealsAsFeedings(portions.map(portionView)), atOf).filter(isInRange)
  const changed = dated(diapers, atOf).filter(isInRange)
  // A sleep that only overlaps the range is kept whole here; cutTo takes off what lies outside
  // when the time is summed.
  const slept = sleeps.map((sleep) => spanOf(sleep, to)).filter((span) => span.from <= to && span.to >= from)

  const entries = [...fed, ...meals, ...changed]
  // The divisor for daily averages begins with the first entry, not with the start asked for:
  // asked for 30 days, with a first entry 10 days before the end, it is 10. A sleep that began
  // before the range doesn't stretch it, as the later of both starts is used.
  const begin = Math.min(earliest([...entries, ...slept.map((span) => ({ at: span.from }))]), to)
  // Both ends of a sleep count as something written down, so a night marks two days. An end
  // outside the range is dropped.
  const bounds = slept.flatMap((span) => [{ at: span.from }, { at: span.to }]).filter(isInRange)
  return jsonResponse({
    days: Math.max(1, (to - Math.max(from, begin)) / DAY_MS),
    logged: loggedDays([...entries, ...bounds], { from, to }),
    feedings: { ...feedingTotals(rowsIn(fed)), count: fed.length + meals.length },
    diapers: diaperTotals(rowsIn(changed)),
    sleepMs: totalMs(cutTo(slept, { from, to })),
    weight: lastGain(weights),
  })
})

/** A sleep that goes on lasts until the end of what is asked for. */
const spanOf = ({ startedAt, endedAt }: RowOf<'sleeps'>, to: number): Span => ({
  from: instantOf(startedAt),
  to: endedAt ? instantOf(endedAt) : to,
})

/** On how many days the family wrote something down; the first and the last may count in part. */
function loggedDays(entries: readonly { at: number }[], span: Span): number {
  // The set makes several entries of one day count once.
  const days = new Set(entries.map(({ at }) => diaryDayStartMs(at)))
  const sum = totalMs(
    cutTo(
      [...days].map((day) => ({ from: day, to: day + DAY_MS })),
      span,
    ),
  )
  // A range of six hours with one entry sums to 0.25 days, which rounds to 0 and is raised to 1.
  // Only a diary without entries in the range gives 0.
  return sum > 0 ? Math.max(1, Math.round(sum / DAY_MS)) : 0
}

/**
 * Gets the feedings alone; the handler adds the meals to the count afterwards. What was given by
 * plan is part of ml, and autoMl tells how much of it.
 */
function feedingTotals(feedings: readonly RowOf<'feedings'>[]) {
  const sumOf = (field: 'amountMl' | 'durationMs' | 'waterMl', rows = feedings) =>
    rows.reduce((sum, row) => sum + (numberOf(row[field]) ?? 0), 0)
  const planned = feedings.filter(({ auto }) => auto)
  return {
    ml: sumOf('amountMl'),
    breastMs: sumOf(
      'durationMs',
      feedings.filter(({ kind }) => kind === 'breast'),
    ),
    auto: planned.length,
    autoMl: sumOf('amountMl', planned),
    waterMl: sumOf('waterMl'),
  }
}

/**
 * Entries marked bare are left out of the count of diapers, but still count for potty and stool.
 */
const diaperTotals = (diapers: readonly RowOf<'diapers'>[]) => ({
  count: diapers.filter(({ bare }) => !bare).length,
  potty: diapers.filter(({ potty }) => potty).length,
  stool: stoolColorCounts(diapers),
})

/**
 * Needs two weighings, else there is no gain to tell. Two on one day count as one day apart, so
 * that a division by days can't meet a zero.
 */
function lastGain(weights: readonly RowOf<'weights'>[]) {
  const [last, before] = weighings(dated(weights, ({ at }) => at))
  if (!last || !before) return null
  const days = Math.max(1, Math.round((last.instant - before.instant) / DAY_MS))
  return { deltaGrams: last.grams - before.grams, days }
}
