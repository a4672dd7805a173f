/**
 * Entries as the dashboard shows them and counts with them. Other members of the family may have written
 * anything into theirs: what should be a number is one, or null.
 */

import { numberOf } from '../../rules/records'
import type { RowOf } from '../draft'

export type FeedingView = ReturnType<typeof feedingView>

export function feedingView(row: RowOf<'feedings'>) {
  const waterMl = numberOf(row.waterMl)
  return {
    id: row.id,
    kind: row.kind,
    amountMl: numberOf(row.amountMl),
    milk: row.milk ?? null,
    side: row.side ?? null,
    startedAt: row.startedAt ?? null,
    endedAt: row.endedAt ?? null,
    resumedAt: row.resumedAt ?? null,
    durationMs: numberOf(row.durationMs),
    leftMs: numberOf(row.leftMs),
    rightMs: numberOf(row.rightMs),
    at: row.at,
    ...(row.auto && { auto: true }),
    ...(row.via && { via: row.via }),
    ...(waterMl !== null && { waterMl }),
  }
}

export function sleepView({ id, startedAt, endedAt, kind, nightWakes }: RowOf<'sleeps'>) {
  const wakes = numberOf(nightWakes)
  return {
    id,
    startedAt,
    endedAt: endedAt ?? null,
    kind: kind ?? null,
    ...(wakes !== null && { nightWakes: wakes }),
  }
}

export const diaperView = ({ id, at, kind, potty, bare }: RowOf<'diapers'>) => ({
  id,
  at,
  kind,
  potty: Boolean(potty),
  ...(bare && { bare: true }),
})

export const portionView = (row: RowOf<'portions'>) => ({
  mealId: row.mealId ?? null,
  id: row.id,
  at: row.at,
  food: row.food,
  foodKey: row.foodKey ?? null,
  halfSpoons: numberOf(row.halfSpoons),
  spoon: row.spoon,
  grams: numberOf(row.grams),
})
