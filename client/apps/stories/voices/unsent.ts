/**
 * Recordings that the service doesn't have yet, one for each hero. Whoever has read a passage to its end mustn't have
 * to read it again because of a lost connection or a closed app.
 */

import type { CastMember } from '../../../../shared/stories/records'
import { newUuid } from '../../../core/platform/app'
import { blobToBase64 } from '../../../core/platform/images'
import { inTurn, quietly } from '../../../core/platform/jobs'
import { createNotifier } from '../../../core/platform/store'
import { ApiError, isNotFound, NetError } from '../../../core/request/errors'
import { isStrangersAnswer } from '../../../core/request/refusals'
import { getToken, ownerOfToken } from '../../../core/session/token'
import { databaseExists } from '../../../core/storage/database'
import { unsentCopies } from '../../../core/storage/unsentCopies'
import { translate } from '../../../core/text/catalogue'
import { storyErrorText } from '../content/errorText'
import { uploadVoiceSample } from '../content/voiceSamples'
import type { EarlierTake, Take } from './take'

const NAME = 'nuvika-voices'

type UnsentTake = Take & {
  hero: string
  /** The passage that was read; none for an attached file. */
  text?: string
  /** Who has this hero. */
  owner?: string
  /** Another one for each take. */
  version: string
  /** Why the service won't have it as it is, in words for the family. */
  refusal?: string
}

const copies = unsentCopies<UnsentTake, 'hero', 'audio'>(NAME, 'hero', 'audio')
const sent = inTurn()

/** Most families have never recorded anybody. */
export const hasEverRecorded = () => databaseExists(NAME)

const familyNow = () => ownerOfToken(getToken())

/** Those of whoever uses the app now. */
export const unsentTakes = async (): Promise<UnsentTake[]> =>
  (await hasEverRecorded()) ? (await copies.all()).filter(({ owner }) => owner === familyNow()) : []

const findTake = async (hero: string) => (await unsentTakes()).find((take) => take.hero === hero)

/** The take of a hero that couldn't be sent, and why; nothing while it is on its way. */
export async function findFailed(hero: string): Promise<EarlierTake | undefined> {
  const found = await findTake(hero)
  if (!found || underWay.has(found.version)) return undefined
  const { audio, ms, fileName, refusal } = found
  return { take: { audio, ms, fileName }, error: refusal ?? translate('err.sendFailed') }
}

/** The family doesn't want it any more. */
export async function forgetTake(hero: string): Promise<void> {
  const take = await findTake(hero)
  if (take) await copies.forget(take)
}

/** Keeps a take on this device, and hands it to the service. What can't be sent now is sent later. */
export async function saveTake(hero: string, take: Take, text?: string): Promise<CastMember> {
  const whole = { ...take, hero, text, owner: familyNow(), version: newUuid() }
  underWay.add(whole.version)
  await copies.keep(whole)
  return send(whole)
}

/** Sends what waits, each at most once. */
export async function sendTakes(): Promise<void> {
  for (const { hero } of await unsentTakes()) {
    // It may have been made anew while others were sent.
    const take = await findTake(hero)
    if (take && !take.refusal && !underWay.has(take.version)) await quietly(() => send(take))
  }
}

/** The versions that are being sent. */
const underWay = new Set<string>()

/** Tells that a take couldn't be sent, or waits no longer. */
export const takeChanges = createNotifier()

function send(take: UnsentTake): Promise<CastMember> {
  const { hero, audio, text, version } = take
  underWay.add(version)
  return sent(async () => {
    try {
      if (take.owner !== familyNow()) throw new NetError()
      const recorded = await uploadVoiceSample(hero, await blobToBase64(audio), text)
      await copies.forget(take)
      return recorded
    } catch (error) {
      if (isFinal(error)) {
        const refusal = storyErrorText(error)
        await (isNotFound(error) ? copies.forget(take) : copies.mark(take, { refusal }))
      }
      throw error
    } finally {
      underWay.delete(version)
      takeChanges.notify()
    }
  })
}

const REFUSALS = [400, 404, 413, 422]

/** Another try would end the same way. */
const isFinal = (error: unknown) =>
  error instanceof ApiError && REFUSALS.includes(error.status) && !isStrangersAnswer(error)

/**
 * A family that takes its heroes to another account takes their voices along, also one that is on its way to the old
 * account: as a new version it is sent again.
 */
export async function handOverTakes(from: string, to: string): Promise<void> {
  const [before, owner] = [ownerOfToken(from), ownerOfToken(to)]
  for (const take of await copies.all()) {
    if (take.owner === before) await copies.keep({ ...take, owner, version: newUuid() })
  }
}

/** At a sign-out: nothing waits here any longer, whoever recorded it. */
export const forgetAllTakes = (): Promise<void> => copies.clear()
