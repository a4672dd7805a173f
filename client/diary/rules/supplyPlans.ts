/** The lists of what happened to the stocks of a family's children. Diapers and the formula switch are everybody's. */

import type { SupplyItem } from '../schemas/supplies'
import { inOrder, instantOf } from './records'

export type SupplyPlan = { babyId: string; items: SupplyItem[] }
export type TrackingItem = Extract<SupplyItem, { type: 'tracking' }>

export const DIAPERS = 'diapers'

export const isTracking = (item: SupplyItem): item is TrackingItem => item.type === 'tracking'

/** A child's own items, and the diapers of the others. */
export const ledgerItemsFor = (plans: readonly SupplyPlan[], babyId: string): SupplyItem[] =>
  plans.flatMap((plan) =>
    plan.babyId === babyId ? plan.items : plan.items.filter(({ key }) => key === DIAPERS),
  )

/** Whether the family counts its formula. What a clock that was ahead has noted doesn't count yet. */
export function latestTrackingOn(
  plans: readonly SupplyPlan[],
  isOnByDefault: boolean,
  now = Date.now(),
): boolean {
  const switches = plans
    .flatMap(({ items }) => items.filter(isTracking))
    .filter(({ at }) => instantOf(at) <= now)
  return inOrder(switches, ({ at }) => at).at(-1)?.on ?? isOnByDefault
}

/** The lists of all these children, each with every switch of the family's formula and the new one. */
export function spreadTracking(
  plans: readonly SupplyPlan[],
  babyIds: readonly string[],
  item: TrackingItem,
): SupplyPlan[] {
  const known = plans.filter(({ babyId }) => babyIds.includes(babyId))
  const missing = babyIds.filter((id) => !known.some(({ babyId }) => babyId === id))
  const switches = new Map<string, TrackingItem>()
  for (const one of [...known.flatMap(({ items }) => items.filter(isTracking)), item]) {
    if (!switches.has(one.id)) switches.set(one.id, one)
  }
  return [...known, ...missing.map((babyId) => ({ babyId, items: [] }))].map(({ items, ...plan }) => {
    const ids = new Set(items.map(({ id }) => id))
    return { ...plan, items: [...items, ...[...switches.values()].filter(({ id }) => !ids.has(id))] }
  })
}
