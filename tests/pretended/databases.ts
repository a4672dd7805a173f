/**
 * The object databases of a device, as far as the app uses them. A transaction is kept whole or not at all; those that
 * write to the same stores follow each other, whichever page they come from; one whose page is closed is undone.
 */

import type { Life } from './life'

/**
 * Rows lie by their key as text. `keyPath` names the field that holds the key when `put` gets
 * none.
 */
type Store = { keyPath?: string; rows: Map<string, unknown> }
type Contents = { version: number; stores: Map<string, Store> }
/**
 * Handed out empty; the page then sets its listeners on it, and the result is filled in later.
 */
type Answer = { result?: unknown; error?: unknown; onsuccess?: Listener; onerror?: Listener }
type Listener = ((event: unknown) => void) | null
type Connection = { onversionchange?: Listener; onclose?: Listener }

const SLOWEST_MS = 3

export type Databases = ReturnType<typeof createDatabases>

/**
 * Contents, connections and waiting lines are kept here by database name, outside any page, so
 * they are still there for the next page and shared by those open together.
 */
export function createDatabases() {
  const known = new Map<string, Contents>()
  const connections = new Map<string, Set<Connection>>()
  const lines = new Map<string, ReturnType<typeof createLine>>()
  /** No more may be written; the device is full. */
  const disk = { isFull: false }

  const connectedTo = (name: string) => {
    const all = connections.get(name) ?? new Set()
    connections.set(name, all)
    return all
  }
  const lineOf = (name: string) => {
    const line = lines.get(name) ?? createLine()
    lines.set(name, line)
    return line
  }

  function forget(name: string) {
    // Goes over a copy, as a listener may close its connection and so take it out of the set. The
    // deletion waits for nobody: a connection left open keeps the old contents, while the next
    // opening starts empty.
    for (const connection of [...connectedTo(name)]) connection.onversionchange?.({})
    known.delete(name)
  }

  return {
    disk,
    forget,
    names: () => [...known.keys()],
    /** What a record says, seen from outside. */
    peek: (name: string, store: string, key: string) => known.get(name)?.stores.get(store)?.rows.get(key),
    /** The databases as a page sees them. */
    on: (life: Life) => ({
      databases: async () => [...known].map(([name, { version }]) => ({ name, version })),
      open(name: string, version: number) {
        const asked: Answer & { onupgradeneeded?: Listener } = {}
        life.soon(SLOWEST_MS, () => {
          const contents = known.get(name) ?? { version: 0, stores: new Map() }
          known.set(name, contents)
          // Set before the upgrade, whose listener needs the connection to create its stores.
          asked.result = connect(contents, lineOf(name), connectedTo(name), life, disk)
          // A new database has version 0, so opening it at 3 reports an upgrade from 0 to 3.
          // Opening it at 3 again, or lower, goes straight to success.
          if (contents.version < version) {
            const event = { oldVersion: contents.version, newVersion: version, dataLoss: 'none' }
            contents.version = version
            asked.onupgradeneeded?.(event)
          }
          asked.onsuccess?.({})
        })
        return asked
      },
      deleteDatabase(name: string) {
        const asked: Answer = {}
        life.soon(SLOWEST_MS, () => {
          forget(name)
          asked.onsuccess?.({})
        })
        return asked
      },
    }),
  }
}

type Line = ReturnType<typeof createLine>
type Turn = { stores: string[]; writes: boolean; begin: () => void; isBegun: boolean }

/** Transactions wait for earlier ones that have to do with the same stores, if one of the two writes. */
function createLine() {
  let turns: Turn[] = []
  // Two readers never wait for each other. A writer of one store holds up whoever names that
  // store, but nobody who names only others.
  const isInWay = (one: Turn, other: Turn) =>
    (one.writes || other.writes) && one.stores.some((store) => other.stores.includes(store))
  function goOn() {
    for (const [place, turn] of turns.entries()) {
      // Earlier turns that still wait count too. If one writes A, a second waits to write A and B,
      // and a third reads B, the third stays behind the second, so the order of asking is kept.
      if (turn.isBegun || turns.slice(0, place).some((earlier) => isInWay(earlier, turn))) continue
      turn.isBegun = true
      turn.begin()
    }
  }
  return {
    /** Answers how to tell that it is over. */
    join(stores: string[], writes: boolean, begin: () => void) {
      const turn = { stores, writes, begin, isBegun: false }
      turns.push(turn)
      goOn()
      return () => {
        // Leaving the line is what lets the next ones begin; a turn that never left would block
        // its stores for good.
        turns = turns.filter((other) => other !== turn)
        goOn()
      }
    },
  }
}

function connect(
  contents: Contents,
  line: Line,
  all: Set<Connection>,
  life: Life,
  disk: { isFull: boolean },
) {
  let isClosed = false
  const connection: Connection & Record<string, unknown> & { close: () => void } = {
    objectStoreNames: { contains: (store: string) => contents.stores.has(store) },
    // Creating a store that exists replaces it with an empty one. Indexes are accepted but not
    // kept.
    createObjectStore(store: string, { keyPath }: { keyPath?: string } = {}) {
      contents.stores.set(store, { keyPath, rows: new Map() })
      return { createIndex() {} }
    },
    transaction(named: string | string[], mode = 'readonly') {
      // Takes a single name as well as a list.
      const stores = [named].flat()
      // A page that is closed already may still be at its last words.
      if (isClosed || !life.isOpen()) throw new DOMException('The connection is closed', 'InvalidStateError')
      if (stores.some((store) => !contents.stores.has(store))) throw new DOMException('', 'NotFoundError')
      return transact(contents, line, stores, mode === 'readwrite', life, disk)
    },
    close() {
      isClosed = true
      // From here on the connection hears no more of version changes.
      all.delete(connection)
    },
  }
  all.add(connection)
  // When the page ends, its connections close as if it had closed them. `close` doesn't use
  // `this`, so it can be handed over as it is.
  life.onEnd(connection.close)
  return connection
}

type Transaction = { error?: unknown; oncomplete?: Listener; onabort?: Listener; onerror?: Listener }

function transact(
  contents: Contents,
  line: Line,
  stores: string[],
  writes: boolean,
  life: Life,
  disk: { isFull: boolean },
) {
  // Requests wait here for the next round of `goOn`; `undo` gathers, in order of writing, how to
  // take each change back.
  const asked: (() => void)[] = []
  const undo: (() => void)[] = []
  let isOver = false

  const transaction: Transaction & { objectStore: (name: string) => unknown; abort: () => void } = {
    objectStore: (name) => storeOf(contents.stores.get(name) ?? { rows: new Map() }, name),
    abort: () => abort(new DOMException('Aborted', 'AbortError')),
  }

  function end() {
    isOver = true
    forgetEnd()
    leave()
  }
  function abort(error: unknown) {
    if (isOver) return
    // Backwards, because a key may have been written twice: after a, b, c the steps restore b and
    // then a. It comes before `end`, which lets the next transaction in.
    for (const job of undo.reverse()) job()
    end()
    transaction.error = error
    life.after(0, () => transaction.onabort?.({}))
  }
  /** What an answer brings forth is asked before the transaction ends. */
  function goOn() {
    if (isOver) return
    // Takes the whole round at once. What the listeners ask meanwhile falls into the next round,
    // and an empty round means that the transaction is complete.
    const jobs = asked.splice(0)
    if (jobs.length === 0) {
      end()
      return life.soon(SLOWEST_MS, () => transaction.oncomplete?.({}))
    }
    // A failing job aborts the transaction, and the rest of its round must not run then.
    for (const job of jobs) if (!isOver) job()
    life.after(0, goOn)
  }
  const forgetEnd = life.onEnd(() => abort(undefined))
  // The line may call this back before `join` has returned. Putting `goOn` off makes sure that
  // `leave` has its value by the time the transaction ends.
  const leave = line.join(stores, writes, () => void life.soon(SLOWEST_MS, goOn))

  function ask(answerTo: () => unknown): Answer {
    if (isOver) throw new DOMException('The transaction is over', 'TransactionInactiveError')
    const request: Answer = {}
    asked.push(() => {
      try {
        request.result = answerTo()
      } catch (error) {
        request.error = error
        request.onerror?.({})
        // One failed request undoes the whole transaction, and its success is not reported.
        return abort(error)
      }
      request.onsuccess?.({})
    })
    return request
  }

  function storeOf({ keyPath, rows }: Store, name: string) {
    const change = (job: () => void) =>
      ask(() => {
        // Thrown within the request, so a write in a reading transaction fails through `onerror`
        // and aborts it, instead of throwing at the caller.
        if (!writes) throw new DOMException(name, 'ReadOnlyError')
        job()
      })
    function set(key: string, value: unknown) {
      const before = rows.get(key)
      // Tells a new row, which undoing removes, from an old one, which it puts back.
      const wasThere = rows.has(key)
      undo.push(() => (wasThere ? rows.set(key, before) : rows.delete(key)))
      // No value means deletion; `delete` and `clear` rely on this to be undone like any other
      // change.
      if (value === undefined) rows.delete(key)
      else rows.set(key, value)
    }
    return {
      // Gives out a copy, so that the page can't change the stored row by changing what it got.
      get: (key: string) => ask(() => copyOf(rows.get(key))),
      // Sorted as text, so '10' comes before '9'. `getAllKeys` has the same order, and the two
      // lists match place by place.
      getAll: () => ask(() => [...rows.keys()].sort().map((key) => copyOf(rows.get(key)))),
      getAllKeys: () => ask(() => [...rows.keys()].sort()),
      count: () => ask(() => rows.size),
      put(value: object, named?: string) {
        // Copied when asked, not when written: what the caller changes in the object afterwards
        // doesn't reach the store.
        const row = copyOf(value)
        const key = String(named ?? Reflect.get(value, keyPath ?? ''))
        return change(() => {
          // A full disk refuses only `put`; rows can still be deleted.
          if (disk.isFull) throw new DOMException('No room', 'QuotaExceededError')
          set(key, row)
        })
      },
      delete: (key: string) => change(() => set(key, undefined)),
      clear: () =>
        change(() => {
          // Row by row through `set`, so that an abort brings each one back.
          for (const key of [...rows.keys()]) set(key, undefined)
        }),
    }
  }
  return transaction
}

/** Data without any ties; ten times as fast as cloning all that could be cloned. */
function copyOf<Value>(value: Value): Value
function copyOf(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value
  if (Array.isArray(value)) return value.map(copyOf)
  const type = Object.getPrototypeOf(value)
  // Plain objects are copied field by field; others, such as dates, go through the full clone,
  // which knows their kind.
  if (type !== Object.prototype && type !== null) return structuredClone(value)
  const copy: Record<string, unknown> = {}
  for (const [name, field] of Object.entries(value)) copy[name] = copyOf(field)
  return copy
}
