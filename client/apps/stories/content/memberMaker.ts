import type { CastFields, CastMember } from '../../../../shared/stories/records'
import { NetError } from '../../../core/request/errors'
import { successError } from '../../../core/request/refusals'
import { createCastMember, updateCastMember } from './cast'
import { cachedCast } from './copies'
import { readCast } from './kidUpload'

type NewFields = CastFields & Pick<CastMember, 'kind' | 'name'>

/**
 * Makes one member of the cast, however often it takes: the answer to an earlier try may have been lost, and the member
 * be there already.
 */
export function memberMaker(): (fields: NewFields) => Promise<CastMember> {
  let lost: { fields: NewFields; known: string[] } | undefined

  async function findLost(): Promise<CastMember | undefined> {
    if (!lost) return undefined
    const { fields, known } = lost
    return (await readCast()).find(
      (member) =>
        !known.includes(member.id) &&
        member.kind === fields.kind &&
        member.name === fields.name &&
        (member.role ?? null) === (fields.role ?? null),
    )
  }

  return async (fields) => {
    const found = await findLost()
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
