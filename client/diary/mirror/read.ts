/** Answers in the service's place, but only what the copy holds completely enough. */

import { getToken, isSameAccount } from '../../core/session/token'
import { MIRROR_TOKEN, meta } from '../../core/storage/diary'
import { LIST_KINDS } from '../../core/sync/diaryPaths'
import { pathOf, sameJson } from '../../core/sync/items'
import { notePlansRead } from '../../core/sync/plansRead'
import { babyAsked, mostRows, OWN_LISTS } from './answers'
import { CURSOR, planCaught, syncReady } from './cursor'
import { DERIVED_PATHS, MIRROR_PATHS, SNAPSHOT_PATHS } from './paths'
import { seenAtLeast, snapshotCoversAll } from './seen'

/**
 * Gives undefined when the copy belongs to another account or can't vouch for the path; only then
 * is nothing computed locally.
 */
export async function mirrorRead(path: string): Promise<Response | undefined> {
  if (!isSameAccount(await meta(MIRROR_TOKEN), getToken())) return undefined
  if (pathOf(path) === '/me') {
    const me = await meta('mirror.me')
    return me ? Response.json(me) : undefined
  }
  // Noted before the check, so that a cursor that moves during the check or the answer leads to a
  // fresh start, ownership included.
  const before = await meta(CURSOR)
  if (!(await isKnown(path))) return undefined
  const { dispatchLocal } = await import('../backend/routes')
  const answer = await dispatchLocal(`/api${path}`)
  // The copy may have begun anew meanwhile, and lack what waits to be sent.
  if (!sameJson(await meta(CURSOR), before)) return mirrorRead(path)
  // A body can be read only once, so the plans are read from a clone.
  if (pathOf(path) === '/med-plans') notePlansRead(await answer.clone().json())
  return answer
}

async function isKnown(path: string): Promise<boolean> {
  const base = pathOf(path)
  // Needed even of a whole copy, as plan lists are caught separately.
  if (base === '/supply-state' && !(await planCaught('/supply-plans', '/formula-plans'))) return false
  if (await syncReady()) return MIRROR_PATHS.has(base) && (await planCaught(base))
  if (SNAPSHOT_PATHS.includes(base)) return snapshotCoversAll()

  const query = new URLSearchParams(path.split('?')[1])
  const babyId = await babyAsked(base, query, meta)
  const lists = DERIVED_PATHS.get(base)
  if (lists) {
    // Counting needs lists known to their very end, so a finite mark, however high, isn't enough.
    const whole = lists.map((list) =>
      seenAtLeast({ path: list, babyId: OWN_LISTS.includes(list) ? '' : babyId }, Number.POSITIVE_INFINITY),
    )
    return (await Promise.all(whole)).every(Boolean)
  }
  // Keeping such a list marks it as endless, a reset puts 0, so 1 tells the two apart.
  if (base === '/teeth' || base === '/milestones') return seenAtLeast({ path: base, babyId }, 1)
  if (!LIST_KINDS[base]) return false
  const most = mostRows(base, query)
  const kind = query.get('kind')
  // With 20 rows known of all kinds and 50 of this one, a request for 30 passes by the second
  // mark.
  return (
    (await seenAtLeast({ path: base, babyId }, most)) ||
    (kind !== null && seenAtLeast({ path: base, babyId, kind }, most))
  )
}
