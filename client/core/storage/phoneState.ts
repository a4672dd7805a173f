/** What the native store keeps for the queue and for updates, and what becomes of it when that store fails. */

import type { NativeChange } from '../platform/native/diaryStorage'
import { pageStore } from '../platform/storage'
import { partsOf } from '../reports/failures'
import { diaryIdentity } from '../session/diaryIdentity'
import { RecoveryError } from '../session/recovery'
import { connectStateStore } from './durable'
import { forgetUnsaved, keeper, noteUnsaved, unsaved } from './keeping'
import { durableAvailable, durableRead, durableWrite, MERGE_BODY, MERGE_NOTE } from './nativeStore'
import { QUEUE } from './queueKeys'
import { addsWaiting, checkWaiting, holdsWaiting, joinWaiting, readablePart, unreadablePart } from './waiting'

const STATE = 'state'
const OWNER = '@owner'
const SCHEMA = { store: 'system', key: 'stateSchema', value: '1' }

/** What waits to be sent, and what goes with it. */
const QUEUE_PREFIXES = ['nuvika:queue', 'nuvika:photos']
const UPDATE_PREFIX = 'nuvika.ota.'
const isQueueKey = (key: string) => QUEUE_PREFIXES.some((prefix) => key.startsWith(prefix))

const memory = new Map<string, string>()
let isLoaded = false
/** The native store could not be read. */
let isShut = false
/** What was written without it may be another diary's, and waits in page storage. */
let isLeftInPage = false

/** The state as the native store has it. */
const loadedState = {
  getItem: (key: string): string | null => memory.get(key) ?? null,
  setItem(key: string, value: string): boolean {
    // What came from page storage before anybody knew the diary can be changed: it is the family's that is signed in.
    const isBegun = holdsWaiting(key, memory.get(key) ?? '')
    if (!isBegun && holdsWaiting(key, value) && !diaryIdentity()) {
      throw new RecoveryError('identity_missing', 'Diary identity is not ready')
    }
    const owner = claimQueue(key, value)
    memory.set(key, value)
    keeping.save(...owner, key)
    return true
  },
  removeItem(key: string): void {
    const owner = claimQueue(key)
    memory.delete(key)
    keeping.save(...owner, key)
  },
  tried: () => keeping.tried(),
}

/** While the native store can't be read, the app works on page storage; whoever reads it first takes that over. */
const stateInPage = {
  isUnread: true as const,
  getItem: pageStore.getItem,
  setItem(key: string, value: string): boolean {
    noteUnsaved(key)
    return pageStore.setItem(key, value)
  },
  removeItem(key: string): void {
    noteUnsaved(key)
    pageStore.removeItem(key)
  },
}

/** Notes whose writes are waiting; answers the key that changes with it. */
function claimQueue(key: string, value = ''): string[] {
  if (!isQueueKey(key)) return []
  const identity = diaryIdentity()
  if (!identity) {
    // What a full phone couldn't keep is taken back before anybody knows the diary.
    if (memory.has(OWNER) && addsWaiting(key, memory.get(key) ?? '', value)) checkOutboxOwner()
    return []
  }
  checkOutboxOwner()
  memory.set(OWNER, identity)
  return [OWNER]
}

/** Fails when writes of another diary are waiting: they must never be sent as this one's. */
export function checkOutboxOwner(): void {
  if (isWaitingForAnother()) {
    throw new RecoveryError('outbox_owner', 'Pending records belong to another diary')
  }
}

/** Whether the account has moved to another diary than the one that something waits for. */
export const holdsOldDiary = () => diaryIdentity() !== undefined && isWaitingForAnother()

/** Whether nothing can be queued yet, because nobody knows whose it would be. */
export const lacksOwner = () => isLoaded && !diaryIdentity()

function isWaitingForAnother(): boolean {
  const isWaiting = [...memory].some(([key, value]) => holdsWaiting(key, value))
  const identity = diaryIdentity()
  // Writes from before anybody knew the diary belong to the family that is signed in.
  return isWaiting && (!identity || (memory.get(OWNER) ?? identity) !== identity)
}

/** The person signed out, and what waits in the native store is not theirs any more. */
const DROPPED = '@dropped'

function changesOf(key: string): NativeChange[] {
  if (key === DROPPED) return [MERGE_NOTE, MERGE_BODY]
  const value = memory.get(key)
  return [{ store: STATE, key, value: value && key === QUEUE ? readablePart(value) : value }]
}

const keeping = keeper({
  write: (keys) => durableWrite(keys.flatMap(changesOf)),
  refused(keys) {
    // A queue in two places would send things twice: who writes to it hears that it isn't kept.
    for (const key of keys.filter((each) => !isQueueKey(each) && each !== OWNER)) {
      const value = memory.get(key)
      if (value === undefined) pageStore.removeItem(key)
      else pageStore.setItem(key, value)
      noteUnsaved(key)
    }
  },
  kept(keys) {
    const taken = keys.filter((key) => !(isLeftInPage && isQueueKey(key)))
    forgetUnsaved(taken)
    // A start without this store would take an old copy for the queue, and send again what was deleted since.
    for (const key of taken.filter(isQueueKey)) pageStore.removeItem(key)
    if (taken.includes(QUEUE)) leaveRestInPage()
  },
})

/** Two stores that were written apart may hold more together than one can: the next start joins them again. */
function leaveRestInPage() {
  const rest = unreadablePart(memory.get(QUEUE) ?? '')
  if (rest === undefined) return
  pageStore.setItem(QUEUE, rest)
  noteUnsaved(QUEUE)
}

/** Ends when what waits to be sent is safe; fails while the shell refuses to keep it. */
export const flushDurableState = (): Promise<void> => keeping.kept(isQueueKey)

type Restoring = {
  /** Brings back what page storage may have lost. */
  restore: () => Promise<void>
  /** The queue's second copy, by the names of its parts. */
  copy?: () => Promise<Record<string, string> | undefined>
}

/** Reads the native store. When that fails, nobody knows what waits there, and it is to be asked again. */
export async function loadDurableState({ restore, copy }: Restoring): Promise<void> {
  if (!durableAvailable()) return restore()
  try {
    const [marker] = await durableRead(SCHEMA.store, SCHEMA.key)
    if (marker && marker.value !== SCHEMA.value) {
      throw new RecoveryError('queue_schema', 'Unsupported queue storage schema')
    }
    if (!marker) await moveIn(restore)
    await readState(copy, !marker)
    isShut = false
  } catch (error) {
    isShut = true
    connectStateStore(stateInPage)
    throw error
  }
}

/** The first start with a native store: it takes over what page storage holds. */
async function moveIn(restore: () => Promise<void>) {
  await restore()
  const rows = keysInPage().map((key) => ({ store: STATE, key, value: pageStore.getItem(key) ?? undefined }))
  const owner = diaryIdentity()
  await durableWrite([...rows, ...(owner ? [{ store: STATE, key: OWNER, value: owner }] : []), SCHEMA])
}

const keysInPage = () => pageStore.keys(...QUEUE_PREFIXES, UPDATE_PREFIX)

/** Until the store was read for the first time, the family went on writing to page storage. Answers what has changed. */
function followPage(): string[] {
  const changed: string[] = []
  for (const key of new Set([...keysInPage(), ...memory.keys()].filter((name) => name !== OWNER))) {
    const value = pageStore.getItem(key) ?? undefined
    if (value === memory.get(key)) {
      // Left behind, it would be sent a second time after a start without the native store.
      if (isQueueKey(key)) pageStore.removeItem(key)
      forgetUnsaved([key])
      continue
    }
    if (value === undefined) memory.delete(key)
    else memory.set(key, value)
    changed.push(key)
  }
  keeping.save(...changed)
  return changed
}

/** One row that is too large to be read hides all others. */
async function readRows(copy: Restoring['copy']) {
  try {
    return await durableRead(STATE)
  } catch (error) {
    const copied = partsOf(error).code === 'DATABASE_ROW_SIZE' ? await copy?.() : undefined
    if (!copied) throw error
    await durableWrite(Object.entries(copied).map(([key, value]) => ({ store: STATE, key, value })))
    return durableRead(STATE)
  }
}

async function readState(copy: Restoring['copy'], isNew: boolean) {
  const rows = await readRows(copy)
  for (const { key, value } of rows) checkWaiting(key, value)
  memory.clear()
  for (const { key, value } of rows) memory.set(key, value)
  isLoaded = true
  connectStateStore(loadedState)
  takeUnsaved(isNew ? followPage() : [])
}

/**
 * At a sign-out: nothing of this diary waits any longer. What nobody could read stays for the family's return, unless
 * it was asked and gives that up.
 */
export async function clearDurableOutbox(isGivenUp = false): Promise<void> {
  if (!isLoaded) {
    if (isShut && isGivenUp) noteUnsaved(DROPPED)
    return
  }
  dropQueue()
  await flushDurableState()
}

function dropQueue() {
  const keys = [...memory.keys()].filter((key) => isQueueKey(key) || key === OWNER)
  for (const key of keys) memory.delete(key)
  keeping.save(...keys, DROPPED)
}

const isStateNote = (name: string) => name === DROPPED || name.startsWith('nuvika')

/** Takes what was written while the store couldn't be read, once it is sure that it is of the same diary. */
export function takeLeft(): void {
  if (isLeftInPage) takeUnsaved()
}

function takeUnsaved(known: string[] = []) {
  isLeftInPage = false
  const noted = Object.keys(unsaved()).filter((name) => isStateNote(name) && !known.includes(name))
  if (noted.length === 0) return
  if (noted.includes(DROPPED)) dropQueue()
  // Writes of two diaries must not mix; these stay where they are until the others are gone.
  isLeftInPage = isWaitingForAnother()
  if (isLeftInPage) return
  const identity = diaryIdentity()
  const keys = noted.filter((key) => key !== DROPPED)
  for (const key of keys) {
    const value = pageStore.getItem(key)
    if (value !== null) memory.set(key, joinWaiting(key, memory.get(key), value))
    else if (!isQueueKey(key)) memory.delete(key)
  }
  if (identity) memory.set(OWNER, identity)
  keeping.save(...(identity ? [OWNER] : []), ...keys)
}
