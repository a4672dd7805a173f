/**
 * What a family made and the service doesn't have yet, each with a file in it. The copies outlive the app; on a device
 * that keeps nothing they are there as long as it runs.
 */

import { inTurn, quietly } from '../platform/jobs'
import { databaseOf } from './database'
import { fileOf, type KeptFile, keepFile } from './keepFile'

const STORE = 'unsent'

/** Another version for each change: what happens to an older one is nothing to the newest. */
type Copy<Id extends string, File extends string> = Record<Id, string> &
  Record<File, Blob> & { version: string }

/** `id` and `file` name the fields that hold them. */
export function unsentCopies<Item extends Copy<Id, File>, Id extends string, File extends string>(
  database: string,
  id: Id,
  file: File,
) {
  const { read, write } = databaseOf(database, 1, (opened) => {
    opened.createObjectStore(STORE, { keyPath: id })
  })
  const known = new Map<string, Item>()
  /** They follow each other, however long one of them takes to be written. */
  const written = inTurn()

  /** Changes the copy that is kept, if it is still of this version. */
  function changeKept(item: Item, change: (store: IDBObjectStore, kept: Item) => void) {
    const changeIt = (store: IDBObjectStore) => {
      const request: IDBRequest<Item | undefined> = store.get(item[id])
      request.onsuccess = () => {
        if (request.result?.version === item.version) change(store, request.result)
      }
    }
    return written(() => quietly(() => write(STORE, changeIt, 'relaxed')))
  }

  return {
    async keep(item: Item): Promise<void> {
      known.set(item[id], item)
      const put = (kept: KeptFile) => write(STORE, (store) => store.put({ ...item, [file]: kept }), 'relaxed')
      await written(() => quietly(() => keepFile(item[file], put)))
    },
    async all(): Promise<Item[]> {
      const found = await quietly(() => read<Item[]>(STORE, (store) => store.getAll()))
      const kept = (found ?? []).map((item): Item => ({ ...item, [file]: fileOf(item[file]) }))
      return [...new Map([...kept, ...known.values()].map((item) => [item[id], item])).values()]
    },
    /** Notes something about this version. */
    async mark(item: Item, marks: Partial<Item>): Promise<void> {
      const latest = known.get(item[id])
      if (latest?.version === item.version) known.set(item[id], { ...latest, ...marks })
      await changeKept(item, (store, kept) => store.put({ ...kept, ...marks }))
    },
    /** The service has this version, or nobody wants it any more. */
    async forget(item: Item): Promise<void> {
      if (known.get(item[id])?.version === item.version) known.delete(item[id])
      await changeKept(item, (store) => store.delete(item[id]))
    },
    /** Nothing waits here any longer; fails when that can't be noted. */
    async clear(): Promise<void> {
      known.clear()
      await written(() => write(STORE, (store) => store.clear(), 'relaxed'))
    },
  }
}
