import type { CastMember } from '../../../../shared/stories/records'
import { singleFlight } from '../../../core/platform/jobs'
import { api } from '../../../core/request/api'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { getToken } from '../../../core/session/token'
import { castOf } from './answers'
import { createCastMember } from './cast'
import { readAnswer } from './copies'
import { dropKidDraft, type KidDraft, kidDrafts } from './kidDrafts'

/** Heroes made since the app started: a twin may look just like one of them. */
const made = new Set<string>()

/**
 * Makes a hero of every stored kid, those stored meanwhile included. After a failure the rest stay
 * stored for the next time.
 */
export const uploadKidDrafts = singleFlight(async (): Promise<void> => {
  if (kidDrafts().length === 0) return
  const hadAccount = getToken() !== null
  await ensureDeviceAccount()
  // The answer to an earlier try may have been lost on its way, and the hero be there.
  const cast = hadAccount ? await readCast() : []
  for (let draft = kidDrafts()[0]; draft; draft = kidDrafts()[0]) {
    const hero = heroOf(draft, cast) ?? (await makeHero(draft))
    made.add(hero.id)
    dropKidDraft(draft)
  }
})

const heroOf = (draft: KidDraft, cast: readonly CastMember[]) =>
  cast.find((member) => !made.has(member.id) && isHeroOf(member, draft))

const makeHero = ({ name, role, born, likes }: KidDraft) =>
  createCastMember({ kind: 'hero', name: name.trim(), role, born, likes })

/** The heroes as the service has them at this moment, never a kept copy. */
export const readCast = async (): Promise<CastMember[]> =>
  readAnswer(await api('/stories/cast', {}, { fresh: true }), castOf)

export const isHeroOf = (member: CastMember, { name, role, born }: KidDraft): boolean =>
  member.kind === 'hero' && member.name === name.trim() && member.role === role && member.born === born
