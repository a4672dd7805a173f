/** A child's medicines, by name: two plans that were changed apart become one. */

import { sameJson } from './items'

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
  /** What this device's plan was made from. */
  base?: Medicine[]
}

/** What somebody else removed stays away, what they added comes in, and what wasn't changed here is as they have it. */
export function mergeMedPlans({ local, seen, server, gone, baseRev, from = seen, base }: Plans): Medicine[] {
  const keyOf = ({ name }: Medicine) => medicineKey(name)
  const removedAt = new Map(Object.entries(gone).map(([name, rev]) => [medicineKey(name), rev]))
  const wasRemoved = (key: string) => from.includes(key) || (removedAt.get(key) ?? -1) >= baseRev
  const kept = local.flatMap((ours) => {
    const key = keyOf(ours)
    const theirs = server.find((item) => keyOf(item) === key)
    if (!theirs) return wasRemoved(key) ? [] : [ours]
    const before = base?.find((item) => keyOf(item) === key)
    return [before ? joined(ours, theirs, before) : ours]
  })
  const known = [...local.map(keyOf), ...seen]
  return [...kept, ...server.filter((item) => !known.includes(keyOf(item)))]
}

/** Half of one prescription and half of another would be a third that nobody gave. */
const PRESCRIPTION = ['dose', 'doses', 'spec', 'times', 'sched']

function joined(ours: Medicine, theirs: Medicine, before: Medicine): Medicine {
  const isChanged = (field: string) => !sameJson(ours[field] ?? null, before[field] ?? null)
  const isPrescribedAnew = PRESCRIPTION.some(isChanged)
  const isOurs = (field: string) => (PRESCRIPTION.includes(field) ? isPrescribedAnew : isChanged(field))
  const fieldsOf = (item: Medicine, isMeant: (field: string) => boolean) =>
    Object.fromEntries(Object.entries(item).filter(([field]) => isMeant(field)))
  const item: Medicine = {
    name: ours.name,
    ...fieldsOf(theirs, (field) => !isOurs(field)),
    ...fieldsOf(ours, isOurs),
  }
  // It can't end before it begins.
  const isBackwards = item.from && item.until && item.until < item.from
  return isBackwards ? { ...item, from: ours.from, until: ours.until } : item
}
