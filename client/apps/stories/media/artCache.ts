/** The files of the stories opened last, in the page's own database. */

import { singleFlight } from '../../../core/platform/jobs'
import { fileOf, type KeptFile, keepFile } from '../../../core/storage/keepFile'

type ArtRecord = {
  blob: KeptFile
  /** The story whose eviction takes it along. */
  story: string
  /** The saved stories that hold it. */
  pins?: string[]
}

const NAME = 'stories-art'
const VERSION = 1
const KEPT_STORIES = 40
const WHOLE = 'whole:'

let database: IDBDatabase | undefined

/** Opened once; a failed opening is tried again at the next use. */
const open = singleFlight(async (): Promise<IDBDatabase> => {
  if (database) return database
  const request = indexedDB.open(NAME, VERSION)
  request.onupgradeneeded = () => {
    request.result.createObjectStore('art').createIndex('story', 'story')
    request.result.createObjectStore('seen')
  }
  const opened = await answerOf(request)
  // The system may close it, or another page may want to change it.
  const forget = () => {
    if (database === opened) database = undefined
  }
  opened.onclose = forget
  opened.onversionchange = () => {
    opened.close()
    forget()
  }
  database = opened
  return opened
})

function answerOf<Answer>(request: IDBRequest<Answer>): Promise<Answer> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

/** Runs one transaction; resolves once what it wrote is kept. */
async function transact<Answer>(
  stores: 'art' | 'seen' | ['art', 'seen'],
  mode: IDBTransactionMode,
  job: (transaction: IDBTransaction) => Promise<Answer> | Answer,
): Promise<Answer> {
  const transaction = (await open()).transaction(stores, mode)
  const done = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve()
    transaction.onabort = () => reject(transaction.error)
  })
  done.catch(() => {})
  const answer = await job(transaction)
  await done
  return answer
}

export async function readArt(key: string): Promise<(ArtRecord & { blob: Blob }) | undefined> {
  const record: ArtRecord | undefined = await transact('art', 'readonly', (transaction) =>
    answerOf(transaction.objectStore('art').get(key)),
  )
  return record && { ...record, blob: fileOf(record.blob) }
}

/** Changes a record in one step, so that two savings can't lose each other's pins. */
export const changeArt = (key: string, change: (record: ArtRecord | undefined) => ArtRecord | undefined) =>
  transact('art', 'readwrite', async (transaction) => {
    const art = transaction.objectStore('art')
    const record: ArtRecord | undefined = await answerOf(art.get(key))
    const next = change(record)
    if (next && next !== record) art.put(next, key)
    return next
  })

/** A story that isn't saved any more lets go of its files: they stay only with a story that was opened lately. */
export const unpinArt = (storyId: string, keys: readonly string[]): Promise<void> =>
  transact(['art', 'seen'], 'readwrite', async (transaction) => {
    const art = transaction.objectStore('art')
    const opened = new Set(await answerOf(transaction.objectStore('seen').getAllKeys()))
    for (const key of new Set(keys)) {
      const record: ArtRecord | undefined = await answerOf(art.get(key))
      if (!record?.pins?.includes(storyId)) continue
      const { pins, ...rest } = record
      const others = pins.filter((id) => id !== storyId)
      const owner = [rest.story, storyId].find((id) => opened.has(id))
      if (others.length > 0) art.put({ ...rest, pins: others }, key)
      else if (owner === undefined) art.delete(key)
      else art.put({ ...rest, story: owner }, key)
    }
  })

/** Notes that a story was opened, and lets go of the ones that were not for longest. */
export const touchStorySeen = (storyId: string, now = Date.now()): Promise<void> =>
  transact(['art', 'seen'], 'readwrite', async (transaction) => {
    const seen = transaction.objectStore('seen')
    const [ids, times] = await Promise.all([answerOf(seen.getAllKeys()), answerOf(seen.getAll())])
    const others = ids
      .map((id, index) => ({ id, at: Number(times[index]) }))
      .filter(({ id }) => id !== storyId)
      .sort((one, other) => other.at - one.at)
    seen.put(now, storyId)
    // A clock that ran ahead has noted these: they would never be the oldest.
    for (const { id } of others.filter(({ at }) => at > now)) seen.put(now, id)
    for (const { id } of others.slice(KEPT_STORIES - 1)) {
      await evict(transaction.objectStore('art'), id)
      seen.delete(id)
    }
  })

function evict(art: IDBObjectStore, storyId: IDBValidKey): Promise<void> {
  return new Promise((resolve, reject) => {
    const request = art.index('story').openCursor(IDBKeyRange.only(storyId))
    request.onerror = () => reject(request.error)
    request.onsuccess = () => {
      const cursor = request.result
      if (!cursor) return resolve()
      const record: ArtRecord = cursor.value
      if (!record.pins?.length) cursor.delete()
      cursor.continue()
    }
  })
}

/** Lets go of everything, saved stories included. */
export const clearArt = (): Promise<void> =>
  transact(['art', 'seen'], 'readwrite', (transaction) => {
    for (const store of ['art', 'seen']) transaction.objectStore(store).clear()
  })

/** Every file of the story was kept at least once. */
export const markWhole = (storyId: string) =>
  keepFile(new Blob(), (blob) => changeArt(WHOLE + storyId, () => ({ blob, story: storyId })))

/** The stories that can be shown whole without a network. */
export async function fullyCachedStoryIds(): Promise<Set<string>> {
  try {
    const keys = await transact('art', 'readonly', (transaction) =>
      answerOf(transaction.objectStore('art').getAllKeys(IDBKeyRange.bound(WHOLE, `${WHOLE}\uffff`))),
    )
    return new Set(keys.map((key) => String(key).slice(WHOLE.length)))
  } catch {
    return new Set()
  }
}
