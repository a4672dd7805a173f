/** A child's stock of diapers and formula is a list of what happened to it; two lists become one. */

type SupplyPlan = { babyId: string; items: { id: string }[] }

/** When the formula switch of the whole family waits to be sent, it concerns every list. */
const FAMILY_SWITCH = 'features'

/**
 * Adds to the current lists what only the incoming ones know, for each child of whom something changed:
 * `changed` has the ids of such items.
 */
export function mergeSupplyPlans<Plan extends SupplyPlan>(
  current: readonly Plan[],
  incoming: readonly Plan[],
  changed: ReadonlySet<string>,
): Plan[] {
  const isChanged = ({ items }: Plan) => changed.has(FAMILY_SWITCH) || items.some(({ id }) => changed.has(id))
  const merged = new Map(current.map((plan) => [plan.babyId, plan]))
  for (const plan of incoming.filter(isChanged)) {
    const known = merged.get(plan.babyId)
    const ids = new Set(known?.items.map(({ id }) => id))
    const items = [...(known?.items ?? []), ...plan.items.filter(({ id }) => !ids.has(id))]
    merged.set(plan.babyId, { ...plan, ...known, items })
  }
  return [...merged.values()]
}
