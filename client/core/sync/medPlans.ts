/** A medicine plan that was changed here while somebody else changed it too. */
import { ApiError } from '../request/errors'
import { type Body, type OutboxItem, pathOf } from './items'

type Medicine = { name: string; [field: string]: unknown }
type ServerPlan = { items: Medicine[]; rev: number; gone: Record<string, number> }

const nameOf = ({ name }: Medicine) => name.trim().toLowerCase()
const isMedicine = (value: unknown): value is Medicine => typeof Object(value).name === 'string'
const medicinesOf = (value: unknown) => (Array.isArray(value) ? value.filter(isMedicine) : [])
const namesOf = (value: unknown): string[] =>
  Array.isArray(value) ? value.map((name) => String(name).trim().toLowerCase()) : []

/** The plan to send again after the service refused a stale one; nothing for any other failure. */
export function rebaseMedPlan(
  { path, body }: OutboxItem,
  error: unknown,
): { method: string; body: Body } | undefined {
  if (!(error instanceof ApiError) || error.status !== 409 || !/^\/med-plans\/[^/]+$/.test(pathOf(path)))
    return undefined
  const server = planOf(error.detail?.plan)
  if (!server) return undefined
  const items = mergeMedPlans({
    local: medicinesOf(body?.items),
    seen: namesOf(body?.seen),
    server: server.items,
    gone: server.gone,
    baseRev: Number(body?.baseRev) || 0,
    from: Array.isArray(body?.from) ? namesOf(body.from) : undefined,
  })
  const base = { baseRev: server.rev, seen: server.items.map(nameOf) }
  return items.length > 0 ? { method: 'PUT', body: { items, ...base } } : { method: 'DELETE', body: base }
}

function planOf(plan: unknown): ServerPlan | undefined {
  if (plan === null) return { items: [], rev: 0, gone: {} }
  const { items, rev, gone }: { items?: unknown; rev?: unknown; gone?: unknown } = Object(plan)
  if (!Array.isArray(items) || typeof rev !== 'number') return undefined
  return { items: medicinesOf(items), rev, gone: Object(gone) }
}

type Plans = {
  local: Medicine[]
  /** What this device knew of the service's plan when it made its own. */
  seen: string[]
  server: Medicine[]
  /** Removed medicines, and the revision that removed each. */
  gone: Record<string, number>
  baseRev: number
  from?: string[]
}

/** What somebody else removed stays away, what they added comes in, and the rest is as it is here. */
export function mergeMedPlans({ local, seen, server, gone, baseRev, from = seen }: Plans): Medicine[] {
  const removedAt = new Map(Object.entries(gone).map(([name, rev]) => [name.trim().toLowerCase(), rev]))
  const isAtServer = (name: string) => server.some((item) => nameOf(item) === name)
  const wasRemoved = (name: string) => from.includes(name) || (removedAt.get(name) ?? -1) >= baseRev
  const kept = local.filter((item) => isAtServer(nameOf(item)) || !wasRemoved(nameOf(item)))
  const names = [...local.map(nameOf), ...seen]
  return [...kept, ...server.filter((item) => !names.includes(nameOf(item)))]
}
