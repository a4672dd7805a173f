/** A child's medicines, by name: two plans that were changed apart become one. */

type Medicine = { name: string; [field: string]: unknown }

export const isMedicine = (value: unknown): value is Medicine => typeof Object(value).name === 'string'

/** However it is written, it is the same medicine. */
export const medicineKey = (name: unknown) => String(name).trim().toLowerCase()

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
  const keyOf = ({ name }: Medicine) => medicineKey(name)
  const removedAt = new Map(Object.entries(gone).map(([name, rev]) => [medicineKey(name), rev]))
  const isAtServer = (key: string) => server.some((item) => keyOf(item) === key)
  const wasRemoved = (key: string) => from.includes(key) || (removedAt.get(key) ?? -1) >= baseRev
  const kept = local.filter((item) => isAtServer(keyOf(item)) || !wasRemoved(keyOf(item)))
  const known = [...local.map(keyOf), ...seen]
  return [...kept, ...server.filter((item) => !known.includes(keyOf(item)))]
}
