/** A plan that was changed here while somebody else changed it too. */

import { listOf, recordOf } from '../platform/outside'
import { ApiError } from '../request/errors'
import { isFormula, mergeFormulaPlans } from './formulaPlans'
import { type Body, type OutboxItem, pathOf } from './items'
import { isMedicine, medicineKey, mergeMedPlans } from './medPlans'

type ServerPlan = { items: unknown[]; rev: number; gone: Record<string, number> }

/** The plan to send again after the service refused a stale one; nothing for any other failure. */
export function rebasePlan(
  { path, body = {} }: OutboxItem,
  error: unknown,
): { method: string; body: Body } | undefined {
  const [, kind] = /^\/(med|formula)-plans\/[^/]+$/.exec(pathOf(path)) ?? []
  if (!kind || !(error instanceof ApiError) || error.status !== 409) return undefined
  const server = planOf(error.detail?.plan)
  if (!server) return undefined
  const { items, ...base } = kind === 'med' ? medPlan(body, server) : formulaPlan(body, server)
  const next = { baseRev: server.rev, ...base }
  return items.length > 0 ? { method: 'PUT', body: { items, ...next } } : { method: 'DELETE', body: next }
}

/**
 * A plan with what an earlier one adds that still waits, and whoever made this one has never seen: the diary here may
 * have had no room to show it.
 */
export function withUnseen(earlier: Body | undefined, plan: Body): Body {
  const isPlan = earlier?.baseRev !== undefined && plan.baseRev !== undefined && Array.isArray(plan.seen)
  if (!isPlan) return plan
  const keyOf = (item: unknown) => medicineKey(recordOf(item).id ?? recordOf(item).name)
  const items = listOf(plan.items)
  const known = new Set([
    ...[...items, ...listOf(plan.base)].map(keyOf),
    ...listOf(plan.seen).map(medicineKey),
  ])
  const unseen = listOf(earlier.items).filter((item) => !known.has(keyOf(item)))
  return unseen.length > 0 ? { ...plan, items: [...items, ...unseen] } : plan
}

function planOf(plan: unknown): ServerPlan | undefined {
  if (plan === null) return { items: [], rev: 0, gone: {} }
  const { items, rev, gone }: { items?: unknown; rev?: unknown; gone?: unknown } = Object(plan)
  return Array.isArray(items) && typeof rev === 'number' ? { items, rev, gone: Object(gone) } : undefined
}

function medPlan(body: Body, { items, gone }: ServerPlan) {
  const server = items.filter(isMedicine)
  const merged = mergeMedPlans({
    local: listOf(body.items).filter(isMedicine),
    seen: listOf(body.seen).map(medicineKey),
    server,
    gone,
    baseRev: Number(body.baseRev) || 0,
    from: Array.isArray(body.from) ? body.from.map(medicineKey) : undefined,
    base: Array.isArray(body.base) ? body.base.filter(isMedicine) : undefined,
  })
  return { items: merged, seen: server.map(({ name }) => medicineKey(name)) }
}

function formulaPlan(body: Body, { items }: ServerPlan) {
  const server = items.filter(isFormula)
  const merged = mergeFormulaPlans({
    local: listOf(body.items).filter(isFormula),
    seen: listOf(body.seen).map(String),
    server,
    base: Array.isArray(body.base) ? body.base.filter(isFormula) : undefined,
  })
  return { items: merged, seen: server.map(({ id }) => id), base: server }
}
