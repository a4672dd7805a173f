import { isNative } from '../platform/app'
import { identityStore, MODE_KEY, persistIdentity } from './record'
import { getToken, LOCAL_TOKEN } from './token'

/** Where the diary lives: on this device alone, or with the service and mirrored here. */
type Mode = 'local' | 'cloud'

const SHARED_KEY = 'nuvika.shared'
const MIGRATING_KEY = 'nuvika.migrating'
const MIGRATING_TOKEN_KEY = 'nuvika.migrating.token'
const MOVED_KEY = 'nuvika.moved'
const MERGING_KEY = 'nuvika.merging'

export function getMode(): Mode {
  if (!isNative()) return 'cloud'
  const stored = identityStore.getItem(MODE_KEY)
  if (stored === 'local' || stored === 'cloud') return stored
  return hasAccount() ? 'cloud' : 'local'
}

function hasAccount() {
  const token = getToken()
  return !!token && token !== LOCAL_TOKEN
}

export const setMode = (mode: Mode) => keep(MODE_KEY, mode)

export const isLocalMode = () => isNative() && identityStore.getItem(MODE_KEY) === 'local'

export function setCloudUnlessLocal(token: string) {
  if (token !== LOCAL_TOKEN) setMode('cloud')
}

/** Whether the diary on this device mirrors the account. */
export const mirrorOn = () => getMode() === 'cloud' && (isNative() || !!getToken())

export const isRemote = () => getMode() !== 'local' && (!!getToken() || !isNative())

/** `solo`: an account's diary that nobody else sees. */
export function shareState(): 'local' | 'solo' | 'shared' {
  if (getMode() === 'local') return 'local'
  return identityStore.getItem(SHARED_KEY) === '0' ? 'solo' : 'shared'
}

export const setShared = (isShared: boolean) => identityStore.setItem(SHARED_KEY, isShared ? '1' : '0')
export const clearShared = () => identityStore.removeItem(SHARED_KEY)

/** Whether the diary is on its way from this device to an account. */
export const isMigrating = () => identityStore.getItem(MIGRATING_KEY) !== null
export const setMigrating = (isMoving: boolean) => keep(MIGRATING_KEY, isMoving ? '1' : undefined)

export const migratingToken = () => identityStore.getItem(MIGRATING_TOKEN_KEY)
export const clearMigratingToken = () => keep(MIGRATING_TOKEN_KEY, undefined)

/** The diary has moved, and what it has left behind on this device may still be there. */
export const hasMoved = () => identityStore.getItem(MOVED_KEY) !== null
export const setMoved = (isMoved: boolean) => keep(MOVED_KEY, isMoved ? '1' : undefined)

/** The session of the account that the diary is to move to, so that a killed app can go on without a new code. */
export const mergingToken = () => identityStore.getItem(MERGING_KEY)
export const setMerging = (token: string | undefined) => keep(MERGING_KEY, token)

/** Whether a move was broken off anywhere. */
export const isMoveUnfinished = () => isMigrating() || mergingToken() !== null || hasMoved()

function keep(key: string, value: string | undefined) {
  // A phone without room refuses to write, and what is so already needs no writing.
  if (identityStore.getItem(key) === (value ?? null)) return
  if (value === undefined) identityStore.removeItem(key)
  else identityStore.setItem(key, value)
  persistIdentity()
}
