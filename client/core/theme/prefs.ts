/** The preferences that follow a person to another device: gathering, writing and forgetting them. */

import { safeGet, safeKeys, safeSet } from '../platform/storage'
import { createNotifier } from '../platform/store'
import { isSyncedPrefKey, PREF_VALUE_MAX, SYNCED_PREFS_MAX } from './prefKeys'

export { isSyncedPrefKey } from './prefKeys'

type SyncedPrefs = Record<string, string>

/** After a change to one of these the look must be applied again. */
export const THEME_PREF_KEYS: readonly string[] = ['nuvika.theme', 'nuvika.themeAuto', 'nuvika.nightHours']
const SYNCED_FOR = 'nuvika.prefsSynced'

const changes = createNotifier<[key: string, value: string | null]>()
let isOwnWrite = false
watchStorage()

export function collectSyncedPrefs(): SyncedPrefs {
  const prefs: SyncedPrefs = {}
  for (const key of storedKeys()) {
    const value = safeGet(key)
    if (value !== null && value.length <= PREF_VALUE_MAX) prefs[key] = value
    if (Object.keys(prefs).length === SYNCED_PREFS_MAX) break
  }
  return prefs
}

/** What a table from outside may hold. */
export function limitSyncedPrefs(table: Readonly<Record<string, unknown>>): Record<string, string | null> {
  const sound = Object.entries(table).filter(
    (entry): entry is [string, string | null] =>
      isSyncedPrefKey(entry[0]) && (entry[1] === null || isPrefValue(entry[1])),
  )
  return Object.fromEntries(sound.slice(0, SYNCED_PREFS_MAX))
}

const isPrefValue = (value: unknown): value is string =>
  typeof value === 'string' && value.length <= PREF_VALUE_MAX

/** Makes page storage hold these preferences, and no others unless `removeMissing` is off. */
export function applyPrefs(
  prefs: Readonly<Record<string, unknown>>,
  skip: ReadonlySet<string> = new Set(),
  { removeMissing = true } = {},
): { changed: string[]; theme: boolean } {
  const changed: string[] = []
  unheard(() => {
    for (const [key, value] of Object.entries(prefs)) {
      if (
        !isSyncedPrefKey(key) ||
        skip.has(key) ||
        !isPrefValue(value) ||
        value === localStorage.getItem(key)
      )
        continue
      localStorage.setItem(key, value)
      changed.push(key)
    }
    if (!removeMissing) return
    for (const key of storedKeys()) {
      if (skip.has(key) || Object.hasOwn(prefs, key)) continue
      localStorage.removeItem(key)
      changed.push(key)
    }
  })
  for (const key of changed) {
    dispatchEvent(new StorageEvent('storage', { key, newValue: safeGet(key), storageArea: localStorage }))
  }
  return { changed, theme: changed.some(isThemeKey) }
}

/** Answers whether the look must be applied again. */
export function forgetSyncedPrefs(): boolean {
  const keys = storedKeys()
  unheard(() => {
    for (const key of [...keys, SYNCED_FOR]) localStorage.removeItem(key)
  })
  return keys.some(isThemeKey)
}

const isThemeKey = (key: string) => THEME_PREF_KEYS.includes(key)

/** Hears every change that the page itself makes to a preference; answers how to stop that. */
export const onSyncedPrefChange = changes.on

/** Whose preferences were last brought in line with the account. */
export const prefsSyncedFor = (userId: string) => safeGet(SYNCED_FOR) === userId
export const markPrefsSynced = (userId: string) => safeSet(SYNCED_FOR, userId)

const storedKeys = () => safeKeys('').filter(isSyncedPrefKey)

/** Writes without telling the listeners. A storage that refuses ends the work, not the caller. */
function unheard(write: () => void) {
  isOwnWrite = true
  try {
    write()
  } catch {
    // What was written until then stands.
  } finally {
    isOwnWrite = false
  }
}

/** Only the prototype can be wrapped: on `localStorage` itself an assignment would store an entry. */
function watchStorage() {
  if (typeof Storage === 'undefined') return
  const { setItem, removeItem } = Storage.prototype
  Storage.prototype.setItem = function (key, value) {
    const heard = isHeard(this, key)
    const before = heard ? this.getItem(key) : null
    setItem.call(this, key, value)
    if (heard && before !== String(value)) changes.notify(key, String(value))
  }
  Storage.prototype.removeItem = function (key) {
    const existed = isHeard(this, key) && this.getItem(key) !== null
    removeItem.call(this, key)
    if (existed) changes.notify(key, null)
  }
}

const isHeard = (storage: Storage, key: string) =>
  !isOwnWrite && isSyncedPrefKey(String(key)) && storage === localStorage
