/** How the stores of this device are, each asked for a moment only. */

import { isNative } from '../platform/app'
import { inTime } from '../platform/jobs'
import { recordOf } from '../platform/outside'
import { countBucket } from '../session/recovery'
import { durableAvailable, durableRead } from '../storage/nativeStore'
import { classifyFailure } from './failureCodes'
import type { StorageSnapshot } from './reportSchema'
import { backupSigns, storageSigns } from './storageSigns'

/**
 * Holds for each probe. They run side by side, so a snapshot takes about this long at worst, not
 * four times as long.
 */
const PROBE_LIMIT_MS = 500

export async function storageSnapshot(): Promise<StorageSnapshot> {
  const startedAt = performance.now()
  // A single rejection would lose the other answers. `probeDatabase` can reject before its own
  // `try`, while loading the diary module or listing databases, and is then told as `timeout`.
  const [idb, file, native, storage] = await Promise.all([
    inTime(probeDatabase().catch(noAnswer), PROBE_LIMIT_MS, noAnswer()),
    inTime(probeFiles(), PROBE_LIMIT_MS, UNKNOWN_FILES),
    inTime(probeNative(), PROBE_LIMIT_MS, noAnswer()),
    inTime(storageSigns(), PROBE_LIMIT_MS, '?'),
  ])
  return { probeMs: Math.round(performance.now() - startedAt), idb, file, native, storage }
}

const UNKNOWN_FILES: StorageSnapshot['file'] = { main: '?', spare: '?', size: '?' }
const probeFiles = async () => (isNative() ? backupSigns() : UNKNOWN_FILES)
/**
 * Fits both the database and the native state, and serves as a catch handler too.
 */
const noAnswer = () => ({ state: 'timeout' }) as const

async function probeDatabase(): Promise<StorageSnapshot['idb']> {
  if (typeof indexedDB === 'undefined' || !indexedDB.databases) return { state: 'unsupported' }
  const { DB, KINDS, META, withDiary } = await import('../storage/diary')
  // Opening an IndexedDB database that doesn't exist creates it, so the list is asked first.
  if (!(await indexedDB.databases()).some(({ name }) => name === DB)) return { state: 'none' }
  try {
    return await withDiary(async (database) => {
      const names = [...database.objectStoreNames]
      // Only the app's own stores are named. With seven stores, five of them known, `other` is 2.
      const known = names.filter((name) => [...KINDS, META].some((own) => own === name))
      const stores = await Promise.all(
        known.map(async (name) => ({ name, items: await sizeOf(database, name) })),
      )
      return { state: 'ok', version: database.version, stores, other: names.length - known.length }
    })
  } catch (error) {
    const { name } = recordOf(error)
    // The same pattern as in the schema. A name that doesn't match is left out, as it would make
    // the whole report fail.
    const isWord = typeof name === 'string' && /^[A-Za-z]\w{0,59}$/.test(name)
    return { state: 'failed', ...(isWord && { error: name }) }
  }
}

function sizeOf(database: IDBDatabase, store: string): Promise<ReturnType<typeof countBucket> | null> {
  return new Promise((resolve) => {
    const request = database.transaction(store, 'readonly').objectStore(store).count()
    request.onsuccess = () => resolve(countBucket(request.result))
    // Null marks a store that couldn't be counted, and the counts of the others survive.
    request.onerror = () => resolve(null)
  })
}

async function probeNative(): Promise<StorageSnapshot['native']> {
  if (!isNative() || !durableAvailable()) return { state: 'unsupported' }
  try {
    const rows = await durableRead('system', 'schema')
    // Any row at all counts as the marker; its content is not looked at.
    return { state: rows.length > 0 ? 'marker' : 'empty' }
  } catch (error) {
    return { state: 'failed', code: classifyFailure(error).code }
  }
}
