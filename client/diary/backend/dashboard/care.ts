/** A child's growth, and who sees it next: the latest measures, planned vaccinations and visits. */

import { DAY_MS } from '../../../core/platform/spans'
import { instantOf, numberOf } from '../../rules/records'
import type { RowOf } from '../draft'
import { type Dated, newestFirst } from './dated'

/**
 * A gain is told only against a weight that is at least this much older than the last one.
 */
const GAIN_AFTER_MS = 7 * DAY_MS

/** A weight with its grams, newest first. */
export function weighings(weights: readonly Dated<RowOf<'weights'>>[]) {
  return newestFirst(weights).flatMap(({ row, at: instant }) => {
    const grams = numberOf(row.grams)
    return grams === null ? [] : [{ id: row.id, grams, at: row.at, instant }]
  })
}

export function growthOf(weights: readonly Dated<RowOf<'weights'>>[]) {
  const weighed = weighings(weights)
  const [last] = weighed
  // The list runs from new to old, so this finds the closest weight that is old enough. With
  // weights 0, 6, 8 and 9 days ago it takes the one of 8 days ago: 4100 g after 3900 g makes 200 g
  // in 8 days. When none is old enough, no gain is told.
  const before = last && weighed.find(({ instant }) => last.instant - instant >= GAIN_AFTER_MS)
  // Looks through all rows and not just the weighed ones, as a row can hold a height without
  // grams.
  const measured = newestFirst(weights).find(({ row }) => row.heightMm != null)
  return {
    lastWeight: last ? { id: last.id, grams: last.grams, at: last.at } : null,
    weightGain: before
      ? { grams: last.grams - before.grams, days: Math.round((last.instant - before.instant) / DAY_MS) }
      : null,
    lastHeightAt: measured?.row.at ?? null,
  }
}

type Planned = { vaccinations: readonly RowOf<'vaccinations'>[]; visits: readonly RowOf<'visits'>[] }

/** The next planned vaccination or visit. A vaccination has a day only; it counts until noon. */
export function nextCareOf({ vaccinations, visits }: Planned, now: number) {
  // Keeps the first ten characters, the day itself, and sets noon in UTC.
  const noonOf = (day: unknown) => `${String(day).slice(0, 10)}T12:00:00.000Z`
  const planned = [
    ...vaccinations.map((row) => ({ row, kind: 'shot', at: noonOf(row.at), label: row.name })),
    ...visits.map((row) => ({ row, kind: 'visit', at: row.at, label: row.whom })),
  ]
  // A time that can't be read becomes NaN, fails the comparison with now and so drops out before
  // the sort.
  const [next] = planned
    .filter(({ row }) => row.planned)
    .map((care) => ({ ...care, instant: instantOf(care.at) }))
    .filter(({ instant }) => instant >= now)
    .sort((a, b) => a.instant - b.instant)
  if (!next) return null
  const { row, kind, at, label } = next
  return { kind, at, label: label ?? null, ...(row.createdAt ? { createdAt: row.createdAt } : {}) }
}
