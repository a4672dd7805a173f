/** A child's stock of diapers and formula is a list of what happened to it; two lists become one. */

type SupplyPlan = { babyId: string; items: { id: string; type?: unknown }[] }

/** When the formula switch of the whole family waits to be sent, every list has it. */
const FAMILY_SWITCH = 'features'

/**
 * Adds to the current lists those incoming items that are in `changed`. What else only the incoming ones know, the
 * service has refused.
 */
export function mergeSupplyPlans<Plan extends SupplyPlan>(
  current: readonly Plan[],
  incoming: readonly Plan[],
  changed: ReadonlySet<string>,
): Plan[] {
  const isChanged = ({ id, type }: Plan['items'][number]) =>
    changed.has(id) || (type === 'tracking' && changed.has(FAMILY_SWITCH))
  const merged = new Map(current.map((plan) => [plan.babyId, plan]))
  for (const plan of incoming) {
    const known = merged.get(plan.babyId)
    const ids = new Set(known?.items.map(({ id }) => id))
    const added = plan.items.filter((item) => isChanged(item) && !ids.has(item.id))
    if (added.length > 0)
      merged.set(plan.babyId, { ...plan, ...known, items: [...(known?.items ?? []), ...added] })
  }
  return [...merged.values()]
}
