/** What is planned for a child: medicines and formulas may be changed on two phones at once. */

import { Refusal } from '../answers.ts'
import { planOf, type Row } from './spaces.ts'
import type { OnWrite, Write } from './writes.ts'

export const PLANS = {
  'feed-plans': 'feedPlans',
  'meal-plans': 'mealPlans',
  'med-plans': 'medPlans',
  'formula-plans': 'formulaPlans',
  'supply-plans': 'supplyPlans',
}
/** These tell what they were made from. */
const WITH_BASE = ['medPlans', 'formulaPlans']

const itemsOf = (row: Record<string, unknown> | undefined): Record<string, unknown>[] =>
  Array.isArray(row?.items) ? row.items : []

export function planWrites(on: OnWrite) {
  for (const [path, kind] of Object.entries(PLANS)) {
    on('PUT', `/${path}/:id`, (write) => {
      const { space, body, id, put } = write
      if (!WITH_BASE.includes(kind)) return planOf(put(kind, { ...body, id }))
      const gone = settledBase(kind, write)
      const rev = space.rev() + 1
      return planOf(
        put(kind, { id, items: itemsOf(body), rev, gone: goneAfter(space.get(kind, id), body, gone, rev) }),
      )
    })
    on('DELETE', `/${path}/:id`, (write) => {
      if (WITH_BASE.includes(kind)) settledBase(kind, write)
      write.remove(kind, write.id)
      return undefined
    })
  }
  on('POST', '/supply-plans/:id', ({ space, body, id, put }) => {
    const items = itemsOf(space.get('supplyPlans', id))
    if (!items.some((item) => item.id === body.id)) put('supplyPlans', { id, items: [...items, body] })
    return undefined
  })
}

/** Refuses a plan that was made from an older one than there is now. */
function settledBase(kind: string, { space, body, id }: Write): Record<string, number> {
  const plan = space.get(kind, id)
  const known = Number(plan?.rev ?? 0)
  if (body.baseRev !== undefined && body.baseRev !== known) {
    throw new Refusal(409, 'There is a newer plan', { plan: plan ? planOf(plan) : null })
  }
  return Object(plan?.gone)
}

/** Names that a plan has lost, each with the revision that took it out. */
function goneAfter(
  before: Row | undefined,
  after: Record<string, unknown>,
  gone: Record<string, number>,
  rev: number,
) {
  const nameOf = ({ name, id }: Record<string, unknown>) =>
    String(name ?? id)
      .trim()
      .toLowerCase()
  const left = itemsOf(after).map(nameOf)
  const lost = itemsOf(before)
    .map(nameOf)
    .filter((name) => !left.includes(name))
  const kept = Object.entries(gone).filter(([name]) => !left.includes(name))
  return { ...Object.fromEntries(kept), ...Object.fromEntries(lost.map((name) => [name, rev])) }
}
