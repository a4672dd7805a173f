/** The page's object databases: opened once a run, and again after they were closed under us. */

import { quietly } from '../platform/jobs'

const OPEN_LIMIT_MS = 8_000

export type Durability = 'strict' | 'relaxed'

export type Database = {
  open: () => Promise<IDBDatabase>
  /** Runs an operation on the open database, a second time when the connection closed under it. */
  use: <Result>(operation: (database: IDBDatabase) => Promise<Result> | Result) => Promise<Result>
  /** The answer of one request to a store. */
  read: <Answer>(store: string, ask: (store: IDBObjectStore) => IDBRequest<Answer>) => Promise<Answer>
  /** Changes one store; resolves once that is kept. */
  write: (store: string, change: (store: IDBObjectStore) => void, durability: Durability) => Promise<void>
  /** Changes several stores, all of them or none; resolves once that is kept. */
  writeAll: (stores: readonly string[], change: ChangeOfStores, durability: Durability) => Promise<void>
}

type ChangeOfStores = (storeOf: (name: string) => IDBObjectStore) => void

/** Whether there is such a database already: asking the database itself would make it. Where nobody tells, yes. */
export async function databaseExists(name: string): Promise<boolean> {
  const databases = await quietly(() => indexedDB.databases())
  return databases?.some((database) => database.name === name) ?? true
}

type Upgrade = (database: IDBDatabase, event: IDBVersionChangeEvent) => void

export function databaseOf(name: string, version: number, upgrade: Upgrade): Database {
  let opening: Promise<IDBDatabase> | undefined

  function open(): Promise<IDBDatabase> {
    if (opening) return opening
    const mine = connect(name, version, upgrade)
    opening = mine
    const forget = () => {
      if (opening === mine) opening = undefined
    }
    mine.then((database) => {
      database.onclose = forget
      database.onversionchange = () => {
        database.close()
        forget()
      }
    }, forget)
    return mine
  }

  const use: Database['use'] = async (operation) => {
    const used = open()
    const database = await used
    try {
      return await operation(database)
    } catch (error) {
      if (!(error instanceof DOMException) || error.name !== 'InvalidStateError') throw error
      if (opening === used) opening = undefined
      return operation(await open())
    }
  }

  const writeAll: Database['writeAll'] = (stores, change, durability) =>
    use((database) => {
      const transaction = database.transaction(stores, 'readwrite', { durability })
      try {
        change((name) => transaction.objectStore(name))
      } catch (error) {
        // What was changed until then would otherwise be kept.
        transaction.abort()
        throw error
      }
      return kept(transaction)
    })

  return {
    open,
    use,
    read: (store, ask) =>
      use((database) => answerOf(ask(database.transaction(store, 'readonly').objectStore(store)))),
    write: (store, change, durability) => writeAll([store], (storeOf) => change(storeOf(store)), durability),
    writeAll,
  }
}

function connect(name: string, version: number, upgrade: Upgrade): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    if (typeof indexedDB === 'undefined') {
      throw new DOMException('IndexedDB недоступна', 'NotSupportedError')
    }
    let isGivenUp = false
    const giveUp = (error: unknown) => {
      isGivenUp = true
      clearTimeout(timer)
      reject(error)
    }
    const timer = setTimeout(
      () => giveUp(new DOMException('IndexedDB не открылась вовремя', 'TimeoutError')),
      OPEN_LIMIT_MS,
    )
    const request = indexedDB.open(name, version)
    request.onupgradeneeded = (event) => upgrade(request.result, event)
    request.onerror = () => giveUp(request.error)
    request.onblocked = () =>
      giveUp(new DOMException('IndexedDB занята старым соединением', 'InvalidStateError'))
    request.onsuccess = () => {
      if (isGivenUp) return request.result.close()
      clearTimeout(timer)
      resolve(request.result)
    }
  })
}

function answerOf<Answer>(request: IDBRequest<Answer>): Promise<Answer> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

function kept(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve()
    // A failed change aborts the whole; only then is the reason known.
    transaction.onabort = () =>
      reject(transaction.error ?? new DOMException('Транзакция оборвана', 'AbortError'))
  })
}
