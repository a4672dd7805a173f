/** Takes the diary as it stands when nothing of it is on its way any more, and lets nobody write to it from then on. */

import { loadedProfile } from '../../core/session/loadedProfile'
import { setMigrating } from '../../core/session/modes'
import { flushDurableState } from '../../core/storage/phoneState'
import { isAnythingQueued, queueRevision } from '../../core/sync/occasions'
import { hasPending } from '../../core/sync/outbox'
import { drainPhotoQueue } from '../../core/sync/photoQueue'
import { hasQueuedPhotos } from '../../core/sync/waitingPhotos'
import { waitForDrain } from '../../core/sync/writes'
import { translate } from '../../core/text/catalogue'
import { runSerialized, writeCount } from '../backend/router'
import { followProfile, pullAll } from '../mirror/mirror'
import { type DiaryDump, dumpDiary } from './dump'

const ATTEMPTS = 3
const DRAIN_LIMIT_MS = 5_000

/** So much is written that the diary never stands still. */
export class MoveBusy extends Error {
  override name = 'MoveBusy'

  constructor() {
    super(translate('err.diaryTransfer'), { cause: new Error('Записи идут быстрее слияния') })
  }
}

export async function closeDiary(isLocal: boolean): Promise<DiaryDump> {
  const close = isLocal ? closeLocal : closeMirror
  for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
    await emptyQueue()
    const dump = await close()
    if (dump) return dump
  }
  throw new MoveBusy()
}

async function emptyQueue() {
  await waitForDrain(DRAIN_LIMIT_MS)
  await drainPhotoQueue()
  await flushDurableState()
  if (hasPending() || hasQueuedPhotos()) throw new Error(translate('set.logoutPending'))
}

async function closeLocal(): Promise<DiaryDump | undefined> {
  const count = writeCount()
  const dump = await dumpDiary()
  return runSerialized(async () => {
    if (writeCount() !== count) return undefined
    setMigrating(true)
    return dump
  })
}

/** The copy of the account's diary, with what other phones have written. */
async function closeMirror(): Promise<DiaryDump | undefined> {
  const revision = queueRevision()
  // Soon after a start there may be no copy yet.
  const profile = loadedProfile.get()
  if (profile) await followProfile(profile, async () => {})
  if (!(await pullAll())) throw new Error(translate('err.server'))
  setMigrating(true)
  // Another open page may have written until now.
  if (queueRevision() === revision && !isAnythingQueued()) return dumpDiary()
  setMigrating(false)
  return undefined
}
