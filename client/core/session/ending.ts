/**
 * How a session ends on this device. Whoever logs out, deletes the account, is refused by the service or goes on
 * with another account leaves the same things behind, and they are cleared away here.
 */

import { isNative } from '../platform/app'
import { inTime, quietly, singleFlight, tryAll } from '../platform/jobs'
import { clearPause } from '../platform/pause'
import { api, clearGetCache } from '../request/api'
import { findLost, forgetWaiting, isAnythingQueued, sendPhotos } from '../sync/occasions'
import { translate } from '../text/catalogue'
import { clearChatToken } from './chatCredential'
import { familyEngine } from './familyEngine'
import { noteLeft } from './leftAccounts'
import { loadedProfile } from './loadedProfile'
import { clearShared, getMode, isMigrating, mergingToken, setMerging, setMode } from './modes'
import { holdingDiaries } from './moveLock'
import { refusal } from './refusal'
import { getToken, setToken, signOutIdentity } from './token'
import { DIARY_KEYS, forgetKeys, PROFILE_KEYS } from './traces'

const DRAIN_LIMIT_MS = 5_000
const PUSH_LIMIT_MS = 4_000
const FORGET_LIMIT_MS = 4_000

/** What waits on this device would be lost with the sign-out. */
export class LogoutPending extends Error {
  constructor() {
    super(translate('set.logoutPending'))
  }
}

/** Sends what waits, while the session can still speak for it. Answers whether all of it is gone. */
export async function sendBeforeEnd(): Promise<boolean> {
  const isSent = await sendQueue()
  // A diary on its way to another account may be there as it was: only this device knows what has changed since.
  return isSent && mergingToken() === null
}

async function sendQueue(): Promise<boolean> {
  if (await inTime(quietly(familyEngine.hasVideos), DRAIN_LIMIT_MS, false)) return false
  if (!isNative()) await inTime(quietly(findLost), DRAIN_LIMIT_MS, undefined)
  if (!isAnythingQueued()) return true
  const sent = await quietly(async () => {
    const [{ waitForDrain }, { hasPending }] = await Promise.all([
      import('../sync/writes'),
      import('../sync/outbox'),
    ])
    await quietly(() => waitForDrain(DRAIN_LIMIT_MS))
    return !hasPending() && (await inTime(sendPhotos(), DRAIN_LIMIT_MS, false))
  })
  return sent ?? false
}

/** The phone of whoever leaves must not hear of the account any more. */
export async function stopPush(): Promise<void> {
  if (!isNative()) return
  const { unregisterPush } = await import('./push')
  const withdrawn = unregisterPush().catch((error) => console.error('Токен пуша не отозван:', error))
  await inTime(withdrawn, PUSH_LIMIT_MS, undefined)
}

type Farewell = { deleted?: boolean; discard?: boolean }

/** The sign-out that the profile offers. It fails where the service can't be told. */
export const logOut = (forgetMe: () => void, { deleted = false, discard = false }: Farewell = {}) =>
  holdingDiaries(async (isMoving) => {
    if (!deleted && (!(await sendBeforeEnd()) || isMoving) && !discard) throw new LogoutPending()
    await stopPush()
    if (getMode() !== 'local') await api('/auth/logout', { method: 'POST' })
    setMode(getMode())
    forgetMe()
    await dropCaches()
    await endSession()
  })

type End = {
  isFinal?: boolean
  /** The family has left by itself, and was told of what still waits. */
  isChosen?: boolean
}

/** Leaves nothing of the session on this device. Fails, after all is done, when something of it stayed. */
export async function endSession({ isFinal = true, isChosen = true }: End = {}): Promise<void> {
  const forgetDiary = mirrorToForget()
  if (isFinal) noteLeft()
  clearChatToken()
  // One that the service has ended is gone already, and another page may be signing in just now.
  if (getToken()) setToken(null)
  const noted = signOutIdentity(isFinal)
  void quietly(() => noted)
  // What is under way for the family has to stop before its things are cleared away, or it would add to them.
  const forgotten = quietly(familyEngine.forgetFamily)
  await tryAll(
    () => forgetAccount(forgetDiary, isChosen),
    () => clearNotifications(forgotten),
    () => noted,
  )
}

/** What the page knows of an account by heart. */
export function forgetProfile(): void {
  forgetKeys(PROFILE_KEYS)
  clearPause()
  clearShared()
  clearGetCache()
  loadedProfile.set(undefined)
}

/** Clears away what the device keeps of an account, whether another one follows it or none. */
export async function forgetAccount(forgetDiary = mirrorToForget(), isChosen = false): Promise<void> {
  forgetProfile()
  // Its diary was on the way to an account that this family has not gone to.
  setMerging(undefined)
  await forgetWaiting(isChosen)
  await forgetDiary()
}

/** A diary that lives on this device alone stays; a copy of the account's doesn't, as it could open the account. */
function mirrorToForget(): () => Promise<void> {
  if (getMode() !== 'cloud' || isMigrating()) return async () => {}
  return async () => {
    try {
      await (await import('../storage/diary')).wipeMirror()
      forgetKeys(DIARY_KEYS)
    } catch (error) {
      console.error('Зеркало не стёрлось:', error)
    }
  }
}

/** What was announced to the family that leaves must not ring for the next one, nor be announced again. */
export async function clearNotifications(forgotten = quietly(familyEngine.forgetFamily)): Promise<void> {
  await inTime(forgotten, FORGET_LIMIT_MS, undefined)
  if (!isNative()) return
  try {
    await (await import('../platform/notifications')).clearNotifications()
  } catch (error) {
    console.error('Уведомления не сняты:', error)
  }
}

/** What the page keeps of the service's answers beside its own storage. */
export const dropCaches = () =>
  quietly(async () => {
    for (const name of await caches.keys()) await caches.delete(name)
  })

/** Clears away after a session that the service has ended, unless another one has begun since. */
export const endRefusedSession = singleFlight(async (): Promise<void> => {
  if (!getToken()) await endSession({ isFinal: refusal.get() === 'ended', isChosen: false })
})
