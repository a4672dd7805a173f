import type { CastFields, CastMember } from '../../../../shared/stories/records'
import { NetError } from '../../../core/request/errors'
import { successError } from '../../../core/request/refusals'
import { createCastMember, updateCastMember } from './cast'
import { cachedCast } from './copies'
import { readCast } from './kidUpload'

type NewFields = CastFields & Pick<CastMember, 'kind' | 'name'>

/** A member that may have been made, though no answer came, and whom the family had before. */
export type LostMember = { fields: Pick<NewFields, 'kind' | 'name' | 'role'>; known: readonly string[] }

export const findLost = async ({ fields: { kind, name, role }, known }: LostMember) =>
  (await readCast()).find(
    (member) =>
      !known.includes(member.id) &&
      member.kind === kind &&
      member.name === name &&
      (member.role ?? null) === (role ?? null),
  )

/**
 * Makes one member of the cast, however often it takes: the answer to an earlier try may have been lost, and the member
 * be there already.
 */
export function memberMaker(): (fields: NewFields) => Promise<CastMember> {
  let lost: LostMember | undefined

  return async (fields) => {
    const found = lost && (await findLost(lost))
    if (found) return updateCastMember(found.id, fields)
    const known = (cachedCast() ?? []).map(({ id }) => id)
    try {
      return await createCastMember(fields)
    } catch (error) {
      if ((error instanceof NetError && error.sent) || successError(error)) lost = { fields, known }
      throw error
    }
  }
}
