/** Keeps the copy on the account's heels, from one load of the profile to the next. */

import { inTurn } from '../../core/platform/jobs'
import type { LoadedProfile } from '../../core/session/loadedProfile'
import { mirrorOn } from '../../core/session/modes'
import { getToken, isSameAccount } from '../../core/session/token'
import { meta, OtherAccount } from '../../core/storage/diary'
import { sameJson } from '../../core/sync/items'
import { mirrorMe } from './profile'
import { pullChanges, syncOn } from './sync'
import { warmMirror } from './warm'

const inOrder = inTurn()

export const followProfile = (
  { session, answer, askedAt }: LoadedProfile,
  whenCalm: () => Promise<void>,
): Promise<void> =>
  inOrder(async () => {
    try {
      await whenCalm()
      // Somebody else may have signed in since.
      if (!mirrorOn() || !session || !isSameAccount(getToken(), session)) return
      // The first profile comes before anything of the diary has been loaded that could have kept it.
      if (!sameJson(await meta('mirror.me'), answer)) await mirrorMe(session, answer, askedAt)
      await pullChanges(whenCalm)
      if (!syncOn()) await warmMirror(answer)
    } catch (error) {
      // Who signs out meanwhile needs no copy any more.
      if (!(error instanceof OtherAccount)) console.error('Слепок не снялся:', error)
    }
  })
