/** Nothing that a family has written is lost, and nothing that it has deleted comes back. */

import { listOf, recordOf } from '../../client/core/platform/outside'
import type { Space } from '../../service/diary/spaces'
import { ANYTHING } from './deeds'
import type { Done } from './phone'

/** What the service holds in the end. */
export type Account = {
  diary: Space
  /** The profile, as the service answers it to each account. */
  profiles: Record<string, Record<string, unknown>>
  /** What the developers have heard, by the ids of the messages. */
  messages: string[]
  /** Writes that it has refused: their address and what they said. */
  refused: string[]
}

/** These are short lists and plans of a child; a diary that joins another one leaves its own behind. */
const OF_CHILD = /^(teeth|milestones|babies|space|me|\w+Plans)\//

/** The deeds of each phone, in their order. */
export function lossesOf(phones: Done[][], account: Account): string[] {
  const deeds = phones.flat()
  const things = new Set(deeds.flatMap(({ says }) => Object.keys(says)))
  return [
    ...deeds
      .filter((deed) => !isFair(deed, account))
      .map(({ method, path, error }) => `${method} ${path}: ${error}`),
    ...[...things].flatMap((thing) => {
      const possible = possibleOf(thing, phones)
      if (!possible || isBeyond(thing, deeds, account)) return []
      const value = JSON.stringify(found(thing, account))
      if (possible.some((one) => JSON.stringify(one ?? null) === value)) return []
      return [
        `${thing} is ${value} instead of ${possible.map((value) => JSON.stringify(value)).join(' or ')}`,
      ]
    }),
  ]
}

/** What a thing can be after all that was said about it, if that is certain at all. */
function possibleOf(thing: string, phones: Done[][]): unknown[] | undefined {
  const about = phones.map((deeds) => deeds.filter(({ says, error }) => thing in says && !error))
  const isCertain = (deed: Done) => deed.isSafe && !(deed.isApart && OF_CHILD.test(thing))
  if (about.flat().some(({ says }) => says[thing] === ANYTHING)) return undefined
  // What is stopped and begun again in two places, or by an app that is killed over it, is as long as nobody knew.
  if (/^feedings.*durationMs$/.test(thing)) {
    const feeding = about.flat()[0]?.id
    const ofFeeding = phones.map((deeds) => deeds.filter(({ id, error }) => id === feeding && !error))
    const done = ofFeeding.flat()
    const isUnclear =
      ofFeeding.every((deeds) => deeds.length > 0) ||
      done.some(({ isBeside, isSafe, body }) => isBeside || (body?.action && !isSafe))
    return isUnclear ? undefined : [drunkMs(done)]
  }
  // Nobody can say anything about an entry before it was made.
  const later = about.map((deeds) => deeds.filter(({ isNew }) => !isNew))
  const first = about.flat().filter(({ isNew }) => isNew)
  const isChanged = later.flat().some(isCertain)
  if (!isChanged && !first.some(isCertain)) return undefined
  const last = later.flatMap((deeds) =>
    deeds.filter((deed) => !deeds.some((other) => isCertain(other) && isAfter(other, deed))),
  )
  return [...last, ...(isChanged ? [] : first)].map(({ says }) => says[thing])
}

/** How long a feeding was by all that was done to its timer. A phone may not show the last of it yet. */
function drunkMs(deeds: Done[]): number {
  let runsSince: number | undefined = Date.parse(String(deeds.find(({ isNew }) => isNew)?.body?.startedAt))
  let ms = 0
  for (const { body = {} } of deeds.filter(({ body }) => body?.action)) {
    const at = Date.parse(String(body.at))
    if (body.action === 'resume') runsSince ??= at
    else if (runsSince !== undefined) {
      ms += at - runsSince
      runsSince = undefined
    }
    if (body.action === 'finish') break
  }
  return ms
}

/** Of two pages that are open beside each other, each may have been the first, unless one had its answer already. */
const isAfter = (one: Done, other: Done) =>
  one.begun > (one.on === other.on ? other.begun : (other.answered ?? Number.POSITIVE_INFINITY)) ||
  one.on > other.begun

/** Whether there is nothing to be said about it any more. */
function isBeyond(thing: string, deeds: Done[], account: Account): boolean {
  const [kind = '', id = '', field] = thing.split('/')
  const made = deeds.find((deed) => deed.isNew && deed.id === id)
  // Some refusals are for good, and what had been built on that falls with it.
  const about = deeds.filter(({ says }) => thing in says)
  const names = [id, ...about.map(({ path }) => path), ...about.flatMap(({ says }) => String(says[thing]))]
  if (account.refused.some((write) => names.some((name) => name.length > 7 && write.includes(name))))
    return true
  if (made?.child && !found(`babies/${made.child}`, account)) return true
  // Of two diaries that become one, each may know something else of the same child.
  const isSaidOf = ({ isApart, says }: Done) =>
    isApart && Object.keys(says).some((other) => other.startsWith(`${kind}/`) && other.endsWith(`/${field}`))
  if (OF_CHILD.test(thing) && deeds.some(isSaidOf)) return true
  // Everybody has one note, and only the last one moves with a diary.
  if (kind === 'notes' && made?.isApart) return true
  // What was begun on two phones is one.
  const begun = deeds.filter((deed) => deed.mayJoin && Object.keys(deed.says)[0]?.startsWith(`${kind}/`))
  if (made?.mayJoin && begun.length > 1) return true
  return field !== undefined && !OF_CHILD.test(thing) && !found(`${kind}/${id}`, account)
}

function found(thing: string, { diary, profiles, messages }: Account): unknown {
  const [kind = '', id = '', field] = thing.split('/')
  const [anyProfile] = Object.values(profiles)
  if (kind === 'messages') return messages.includes(id)
  if (kind === 'me') return recordOf(profiles[id])[field ?? ''] ?? null
  if (kind === 'space' && id === 'features') return recordOf(anyProfile?.features)[field ?? ''] ?? null
  if (kind === 'space') return anyProfile?.[field ?? ''] ?? null
  if (kind === 'babies')
    return valueIn(
      listOf(anyProfile?.babies)
        .map(recordOf)
        .find((baby) => baby.id === id),
      field,
    )
  const row = diary.get(kind, id)
  const items = listOf(row?.items).map(recordOf)
  if (kind === 'teeth') return items.find(({ tooth }) => String(tooth) === field)?.date ?? null
  if (kind === 'milestones') return items.find(({ skill }) => skill === field)?.date ?? null
  if (['medPlans', 'formulaPlans', 'supplyPlans'].includes(kind))
    return items.some((item) => [item.id, item.name].includes(field))
  return valueIn(row?.deletedAt && kind !== 'notes' ? undefined : row, field)
}

const valueIn = (row: Record<string, unknown> | undefined, field: string | undefined) =>
  field === undefined ? row !== undefined : (row?.[field] ?? null)

/** An app that refuses what a family writes has to have a reason. */
function isFair({ path, error, mayJoin, troubles, photoBytes }: Done, { refused }: Account): boolean {
  // What is too large to wait must get through at once.
  if (!error || photoBytes) return true
  // Whoever writes to the developers hears at once what the service says.
  if (error.endsWith('Out of order') && path === '/feedback') return true
  if (error.endsWith('Refused')) return refused.length > 0
  if (/err\.(sleeping|feedingOpen)$/.test(error)) return mayJoin === true
  if (error.endsWith('err.future')) return troubles.includes('wrong clock')
  if (error.endsWith('err.server') && troubles.includes('moving diary')) return true
  if (error.endsWith('err.saveFailed'))
    return troubles.includes('ill store') || troubles.includes('much to send')
  // Nobody knows yet whose diary it is.
  return /(err\.(network|server)|Out of order)$/.test(error) && troubles.includes('no profile')
}
