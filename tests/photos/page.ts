/** The app without its screens: a family photographs its child, and writes down what the photo shows. */

import { restoreSession } from '../../client/apps/stories/shell/phone'
import { HOUR_MS } from '../../client/core/platform/spans'
import { openDiaryOf } from '../../client/core/session/diaryIdentity'
import { endSession } from '../../client/core/session/ending'
import { setMode } from '../../client/core/session/modes'
import { getToken, setToken } from '../../client/core/session/token'
import { listLocalPhotos } from '../../client/core/storage/photoFiles'
import { isAnythingQueued, sendWaiting } from '../../client/core/sync/occasions'
import { drainSettled, restoreOutbox } from '../../client/core/sync/outbox'
import { savePhoto } from '../../client/core/sync/photoQueue'
import { apiWrite } from '../../client/core/sync/writes'

const PAUSE_MS = 7 * HOUR_MS
const OCCASIONS = 6

const clock = Date.now
let laterMs = 0
Date.now = () => clock() + laterMs

const family = {
  async open(token: string) {
    await restoreSession()
    setMode('cloud')
    openDiaryOf({ spaceId: 'home' })
    await restoreOutbox()
    if (!getToken()) setToken(token)
  },
  /** Resolves when the app says that it is safe. */
  async photograph(entry: string) {
    const photoId = await savePhoto(new Blob(['photo'], { type: 'image/jpeg' }))
    await apiWrite('/moments', { body: { id: entry, photoId } })
  },
  /** Opens the app now and then, until all is sent. Answers whether it is. */
  async send() {
    for (let left = OCCASIONS; left > 0 && isAnythingQueued(); left--) {
      await sendWaiting()
      await drainSettled()
      laterMs += PAUSE_MS
    }
    return !isAnythingQueued()
  },
  /** Answers how many photos stay on the phone. */
  async signOut() {
    await endSession()
    return (await listLocalPhotos()).length
  },
}

declare global {
  interface Window {
    family: typeof family
  }
}

window.family = family
