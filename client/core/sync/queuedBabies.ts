/** Children who were added here, and whom an answer of the service doesn't know yet. */

import { isRecord, listOf } from '../platform/outside'
import { reportFault } from '../reports/faults'
import { type Body, babyCreationOf } from './items'
import { readQueue } from './queue'
import { createdSince } from './recent'

const MOST_BABIES = 3

/** What a child has before anybody says more. */
const BABY_DEFAULTS = {
  photoId: null,
  foodRegion: null,
  pretermWeeks: 0,
  dueDate: null,
  outfit: {},
  name: null,
  vaccineCalendar: 'ru',
}

/** The profile with the children whose creation waits, or has arrived since the profile was asked for. */
export function keepQueuedBabies<Profile extends object>(profile: Profile, askedAt?: number): Profile {
  const queued = readQueue().flatMap((item): Body[] => (item.body && babyCreationOf(item) ? [item.body] : []))
  const created = askedAt === undefined ? [] : createdSince(askedAt)
  const known = listOf(Reflect.get(profile, 'babies')).filter(isRecord)
  const added = new Map([...queued, ...created].map((body) => [String(body.id), body]))
  for (const { id } of known) added.delete(String(id))
  if (added.size === 0) return profile
  if (known.length + added.size > MOST_BABIES) reportTooMany(known, added, queued, created)
  return {
    ...profile,
    babies: [...known, ...[...added.values()].map((body) => ({ ...BABY_DEFAULTS, ...body }))],
  }
}

function reportTooMany(known: Body[], added: Map<string, Body>, queued: Body[], created: Body[]) {
  const countIn = (bodies: Body[]) =>
    [...added.keys()].filter((id) => bodies.some((body) => body.id === id)).length
  const message = [
    `детей больше трёх: у сервера ${known.length}, ждут в очереди ${countIn(queued)}`,
    `заведений в очереди ${queued.length} (разных ${new Set(queued.map(({ id }) => id)).size})`,
    `доехали после запроса ${countIn(created)}`,
  ].join(', ')
  reportFault('storage', { message, place: 'keepQueuedBabies' })
}
