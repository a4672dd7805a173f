/** The page of one evening: a family writes, and the app's queue does the rest. Bundled for `evenings.ts`. */

import { isNative } from '../../client/core/platform/app'
import { openDiaryOf } from '../../client/core/session/diaryIdentity'
import { setMode } from '../../client/core/session/modes'
import { setToken } from '../../client/core/session/token'
import { sendWaiting, startSending } from '../../client/core/sync/occasions'
import { hasPending, restoreOutbox } from '../../client/core/sync/outbox'
import { apiWrite, waitForDrain } from '../../client/core/sync/writes'

const PROFILE_AFTER_MS = 20

const family = {
  async open(name: string) {
    setToken(name)
    setMode('cloud')
    openDiaryOf({ spaceId: name })
    const restored = restoreOutbox()
    // A phone's app opens when its own store has been read.
    if (isNative()) await restored.catch(() => {})
    startSending()
    // The profile arrives.
    setTimeout(sendWaiting, PROFILE_AFTER_MS)
  },
  write: apiWrite,
  waitForDrain,
  hasPending,
}

export type Family = typeof family

Object.assign(window, { family })
