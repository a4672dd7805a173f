/**
 * What a family has just changed about its heroes, places and voices. The calls in `cast.ts` tell every answer of the
 * service here, so the lists on the screen and the kept copy have it at once: no screen that saves, draws, records,
 * takes or deletes a member needs to wait for a reload, and an outage can't make the member vanish.
 */

import type { CastMember } from '../../../../shared/stories/records'
import { createNotifier } from '../../../core/platform/store'

export type CastChange = (cast: readonly CastMember[]) => CastMember[]

export const castChanges = createNotifier<[CastChange]>()

/** Puts a member into the family's cast, in the place of the one with the same id. */
export function takeMember(member: CastMember): CastMember {
  castChanges.notify((cast) =>
    cast.some(({ id }) => id === member.id)
      ? cast.map((other) => (other.id === member.id ? member : other))
      : [...cast, member],
  )
  return member
}

/** Changes some fields of a member that the family still has. */
export const changeMember = (id: string, fields: Partial<CastMember>) =>
  castChanges.notify((cast) => cast.map((member) => (member.id === id ? { ...member, ...fields } : member)))

export const dropMember = (id: string) =>
  castChanges.notify((cast) => cast.filter((member) => member.id !== id))
