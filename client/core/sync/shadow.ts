/** A second copy of the queue, in case the page's storage loses the first one. */

import { databaseOf } from '../storage/database'
import type { OutboxItem } from './items'

const STORE = 'q'
const KEY = 'nuvika:queue'

export type Shadow = { rev: number; q: OutboxItem[] }

const database = databaseOf('nuvika-queue', 1, (opened) => opened.createObjectStore(STORE))

/** Older builds kept the bare list. */
export const readShadow = (): Promise<Shadow | OutboxItem[] | undefined> =>
  database.read(STORE, (store) => store.get(KEY))

export const writeShadow = (shadow: Shadow): Promise<void> =>
  database.write(STORE, (store) => store.put(shadow, KEY), 'strict')
