/** A child's formulas, one after the other: two plans that were changed apart become one. */

import { sameJson } from './items'

type Formula = {
  id: string
  from?: string
  to?: string | null
  reasons?: string[]
  /** The days that went well. */
  ok?: string[]
  [field: string]: unknown
}

export const isFormula = (value: unknown): value is Formula => typeof Object(value).id === 'string'

type Plans = {
  local: Formula[]
  /** The ids that this device knew of the service's plan when it made its own. */
  seen: string[]
  server: Formula[]
  /** What this device's plan was made from. */
  base?: Formula[]
}

/** What somebody else removed stays away, what they added comes in, and changes of both sides meet. */
export function mergeFormulaPlans({ local, seen, server, base }: Plans): Formula[] {
  const known = base ? base.map(({ id }) => id) : seen
  const merged = local.flatMap((ours) => {
    const theirs = server.find(({ id }) => id === ours.id)
    if (!theirs) return known.includes(ours.id) ? [] : [ours]
    if (!base) return [filledIn(ours, theirs)]
    const before = base.find(({ id }) => id === ours.id)
    return [before ? joined(ours, theirs, before) : ours]
  })
  const ids = [...local.map(({ id }) => id), ...seen]
  return [...merged, ...server.filter(({ id }) => !ids.includes(id))]
}

/** Nobody knows what either side changed: nothing that one of them says is lost. */
const filledIn = (ours: Formula, theirs: Formula): Formula => ({
  ...ours,
  to: ours.to ?? theirs.to,
  verdict: ours.verdict ?? theirs.verdict,
  reasons: ours.reasons?.length ? ours.reasons : theirs.reasons,
  ok: [...new Set([...(ours.ok ?? []), ...(theirs.ok ?? [])])].sort(),
})

const OWN_FIELDS = ['name', 'from', 'to', 'verdict', 'reasons']

/** Each field as this device changed it, or else as the service has it. */
function joined(ours: Formula, theirs: Formula, before: Formula): Formula {
  const isChanged = (name: string) => !sameJson(ours[name], before[name])
  const sideOf = (...names: string[]) => (names.some(isChanged) ? ours : theirs)
  const { stockId } = sideOf('stockId')
  const { sw, days } = sideOf('sw', 'days')
  const item: Formula = {
    id: ours.id,
    ...(stockId ? { stockId } : {}),
    ...Object.fromEntries(OWN_FIELDS.map((name) => [name, sideOf(name)[name]])),
    sw,
    days,
    ok: joinedDays(ours.ok, theirs.ok, before.ok),
  }
  // A formula can't end before it began.
  return item.to && item.from && item.to < item.from ? { ...item, from: ours.from, to: ours.to } : item
}

function joinedDays(ours: string[] = [], theirs: string[] = [], before: string[] = []): string[] {
  const added = ours.filter((day) => !before.includes(day))
  const kept = theirs.filter((day) => ours.includes(day) || !before.includes(day))
  return [...new Set([...kept, ...added])].sort()
}
