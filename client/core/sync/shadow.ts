/**
 * The queue in the page's object database. In a browser this is its home, which all open pages change one after the
 * other; a phone has its own store, and here a second copy.
 */

import { databaseOf } from '../storage/database'
import { QUEUE } from '../storage/queueKeys'
import type { OutboxItem } from './items'

const STORE = 'q'

export type Shelf = Record<string, OutboxItem[]>

/** Older builds know the revision and the list alone, and leave the rest out when they write. */
export type Shadow = { rev: number; q: OutboxItem[]; shelf?: Shelf; at?: Record<string, number> }
/** The oldest ones kept the bare list. */
export type Stored = Shadow | OutboxItem[] | undefined

const database = databaseOf('nuvika-queue', 1, (opened) => opened.createObjectStore(STORE))

export const readShadow = (): Promise<Stored> => database.read(STORE, (store) => store.get(QUEUE))

export const writeShadow = (shadow: Shadow): Promise<void> =>
  database.write(STORE, (store) => store.put(shadow, QUEUE), 'strict')

/** Puts what comes of the stored queue in its place, before any other page can change it; nothing leaves it as it is. */
export const changeShadow = (change: (stored: Stored) => Shadow | undefined): Promise<void> =>
  database.write(
    STORE,
    (store) => {
      const reading: IDBRequest<Stored> = store.get(QUEUE)
      reading.onsuccess = () => {
        const next = change(reading.result)
        if (next) store.put(next, QUEUE)
      }
    },
    'relaxed',
  )
