import { inTurn, quietly } from '../platform/jobs'
import type { NativeChange } from '../platform/native/diaryStorage'
import { pageStore, safeGet, safeRemove, safeSet } from '../platform/storage'
import { diaryIdentity } from '../session/diaryIdentity'
import { RecoveryError } from '../session/recovery'
import { durableAvailable, durableRead, durableWrite } from './nativeStore'
import { checkWaiting, holdsWaiting, joinWaiting } from './waiting'

export {
  durableAvailable,
  durableRead,
  durableWrite,
  readIdentityValue,
  reportStall,
  writeIdentityValue,
} from './nativeStore'

const STATE = 'state'
const OWNER = '@owner'
const SCHEMA = { store: 'system', key: 'stateSchema', value: '1' }
const MERGE = { store: 'system', key: 'merge' }

/** What waits to be sent, and what goes with it. */
const QUEUE_PREFIXES = ['nuvika:queue', 'nuvika:photos']
const UPDATE_PREFIX = 'nuvika.ota.'
const isQueueKey = (key: string) => QUEUE_PREFIXES.some((prefix) => key.startsWith(prefix))

const memory = new Map<string, string>()
const failedKeys = new Set<string>()
let isLoaded = false

/** Small values that must survive a wiped web view: in the native store, or in page storage until it is read. */
export const durableState = {
  getItem: (key: string): string | null => (isLoaded ? (memory.get(key) ?? null) : pageStore.getItem(key)),
  setItem(key: string, value: string): void {
    if (!isLoaded) {
      markUnsaved(key)
      pageStore.setItem(key, value)
      return
    }
    if (holdsWaiting(key, value) && !diaryIdentity()) {
      throw new RecoveryError('identity_missing', 'Diary identity is not ready')
    }
    const owner = claimQueue(key)
    memory.set(key, value)
    queueWrite([...owner, key])
  },
  removeItem(key: string): void {
    if (!isLoaded) {
      markUnsaved(key)
      pageStore.removeItem(key)
      return
    }
    const owner = claimQueue(key)
    memory.delete(key)
    queueWrite([...owner, key])
  },
}

/** Notes whose writes are waiting; answers the key that changes with it. */
function claimQueue(key: string): string[] {
  if (!isQueueKey(key)) return []
  checkOutboxOwner()
  const identity = diaryIdentity()
  if (!identity) return []
  memory.set(OWNER, identity)
  return [OWNER]
}

/** Fails when writes of another diary are waiting: they must never be sent as this one's. */
export function checkOutboxOwner(): void {
  if (isWaitingForAnother()) {
    throw new RecoveryError('outbox_owner', 'Pending records belong to another diary')
  }
}

function isWaitingForAnother(): boolean {
  const isWaiting = [...memory].some(([key, value]) => holdsWaiting(key, value))
  const identity = diaryIdentity()
  // Writes from before anybody knew the diary belong to the family that is signed in.
  return isWaiting && (!identity || (memory.get(OWNER) ?? identity) !== identity)
}

const writeInTurn = inTurn()
let lastWrite: Promise<void> = Promise.resolve()

/** Writes keys as they are now, and again those that the shell refused before. */
function queueWrite(keys: string[], others: NativeChange[] = []) {
  const changes = keys.map(stateChange)
  lastWrite = writeInTurn(async () => {
    const again = [...failedKeys].filter((key) => !keys.includes(key))
    const batch = [...again, ...keys]
    try {
      await durableWrite([...again.map(stateChange), ...changes, ...others])
      for (const key of batch) failedKeys.delete(key)
    } catch (error) {
      for (const key of batch) failedKeys.add(key)
      throw error
    }
  })
  void quietly(() => lastWrite)
}

const stateChange = (key: string): NativeChange => ({ store: STATE, key, value: memory.get(key) })

/** Ends when everything is written; fails while the shell keeps refusing. */
export function flushDurableState(): Promise<void> {
  if (failedKeys.size > 0) queueWrite([])
  return lastWrite
}

/** Reads the native store, once a start. `restore` first brings back what page storage may have lost. */
export async function loadDurableState(restore: () => Promise<void>): Promise<void> {
  if (!durableAvailable()) return restore()
  try {
    const [marker] = await durableRead(SCHEMA.store, SCHEMA.key)
    if (marker && marker.value !== SCHEMA.value) {
      throw new RecoveryError('queue_schema', 'Unsupported queue storage schema')
    }
    if (!marker) await moveIn(restore)
    await readState()
  } catch (error) {
    isShut = true
    throw error
  }
}

/** The first start with a native store: it takes over what page storage holds. */
async function moveIn(restore: () => Promise<void>) {
  await restore()
  const keys = pageStore.keys(...QUEUE_PREFIXES, UPDATE_PREFIX)
  const rows = keys.map((key) => ({ store: STATE, key, value: pageStore.getItem(key) ?? undefined }))
  const owner = diaryIdentity()
  await durableWrite([...rows, ...(owner ? [{ store: STATE, key: OWNER, value: owner }] : []), SCHEMA])
  // Left behind, they would be sent a second time after a start without the native store.
  for (const key of keys.filter(isQueueKey)) pageStore.removeItem(key)
  safeRemove(UNSAVED_KEY)
}

async function readState() {
  const rows = await durableRead(STATE)
  for (const { key, value } of rows) checkWaiting(key, value)
  memory.clear()
  failedKeys.clear()
  for (const { key, value } of rows) memory.set(key, value)
  isLoaded = true
  takeUnsaved()
}

/** At a sign-out: nothing of this diary waits any longer. */
export async function clearDurableOutbox(): Promise<void> {
  if (!isLoaded) {
    markUnsaved(DROPPED)
    return
  }
  await flushDurableState()
  dropQueue()
  await lastWrite
}

function dropQueue() {
  const keys = [...memory.keys()].filter((key) => isQueueKey(key) || key === OWNER)
  for (const key of keys) memory.delete(key)
  queueWrite(keys, [MERGE])
}

const UNSAVED_KEY = 'nuvika.state.unsaved'
const DROPPED = '@dropped'

/** A start whose native store could not be read works on page storage, and the next one takes that over. */
let isShut = false

const unsavedKeys = () => (safeGet(UNSAVED_KEY) ?? '').split(',').filter(Boolean)

/** `DROPPED`: the person signed out, and what waits in the native store is not theirs any more. */
function markUnsaved(key: string) {
  const marked = unsavedKeys()
  if (isShut && !marked.includes(key)) safeSet(UNSAVED_KEY, [...marked, key].join(','))
}

function takeUnsaved() {
  const marked = unsavedKeys()
  if (marked.length === 0) return
  if (marked.includes(DROPPED)) dropQueue()
  // Writes of two diaries must not mix; these stay where they are until the others are gone.
  if (isWaitingForAnother()) return
  const identity = diaryIdentity()
  const keys = marked.filter((key) => key !== DROPPED)
  for (const key of keys) {
    const value = safeGet(key)
    if (value !== null) memory.set(key, joinWaiting(key, memory.get(key), value))
    else if (!isQueueKey(key)) memory.delete(key)
  }
  if (identity) memory.set(OWNER, identity)
  queueWrite(identity ? [OWNER, ...keys] : keys)
  void quietly(async () => {
    await lastWrite
    for (const key of keys.filter(isQueueKey)) safeRemove(key)
    safeRemove(UNSAVED_KEY)
  })
}
