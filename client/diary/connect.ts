/**
 * Gives the family's diary on this device to the core. Nothing of it loads before it is asked for something.
 * Imported once the mode is stored: until then a new phone would ask its own diary for an account.
 */

import { isNative } from '../core/platform/app'
import { watchNetwork } from '../core/request/hosts'
import { connectLocalSide } from '../core/request/localSide'
import { connectFamilyEngine } from '../core/session/familyEngine'
import { loadedProfile } from '../core/session/loadedProfile'
import { getMode, isMigrating, mirrorOn } from '../core/session/modes'
import { getToken } from '../core/session/token'
import { isForDiary } from './mirror/paths'

const mirror = () => import('./mirror/mirror')
/** The session whose diary this device has a copy of. */
const ownSession = () => (mirrorOn() && !isMigrating() ? getToken() : null)

connectLocalSide({
  covers: isForDiary,
  ready: async () => (await mirror()).syncReady(),
  read: async (path) => (await mirror()).mirrorRead(path),
  // Whose it is has to be known before anything is waited for: the next family may be signing in.
  async write(path, init) {
    const session = ownSession()
    return session ? (await mirror()).writeLocal(session, path, init) : undefined
  },
  async keep(path, answer, askedAt) {
    const session = ownSession()
    if (session) await (await mirror()).mirrorAnswer(session, path, answer, askedAt)
  },
  dashboardAt: async () => (await mirror()).freshAtOf(),
  syncStatus: async () => (await mirror()).syncStatus(),
  async respond(url, init) {
    const { dispatchLocal } = await import('./backend/routes')
    return dispatchLocal(url, init)
  },
  async moveDiary(signIn) {
    const { moveDiary } = await import('./move/move')
    return moveDiary(signIn)
  },
  async storePhoto(path, photo) {
    const { storeLocalPhoto } = await import('./backend/photos')
    return storeLocalPhoto(path, photo)
  },
})

connectFamilyEngine({
  // Once that is loaded, they are on their way. In a browser none outlives the page that recorded it.
  hasVideos: async () => isNative() && (await import('./family/videos/upload')).hasVideos(),
  forgetFamily: async () => (await import('./family/forget')).forgetFamily(),
})

/** A diary that lives on this phone alone is copied whenever the app is put aside. */
document.addEventListener('visibilitychange', async () => {
  if (!document.hidden || getMode() !== 'local') return
  try {
    await (await import('./backups/files')).writeBackup()
  } catch (error) {
    console.error('Копия дневника не записана:', error)
  }
})

/** From now on the copy catches up whenever the profile was loaded or the connection is back, as the app has time. */
export function followAccount(whenCalm: () => Promise<void>): () => void {
  const follow = async () => {
    const loaded = loadedProfile.get()
    if (loaded) await (await mirror()).followProfile(loaded, whenCalm)
  }
  void follow()
  const stops = [loadedProfile.on(() => void follow()), watchNetwork(() => void follow())]
  return () => {
    for (const stop of stops) stop()
  }
}
