/**
 * Where the queue is kept. It is changed by functions that can be applied again to a newer one, as another page may
 * have changed it meanwhile: nobody ever writes back what was read earlier.
 */

import { isNative } from '../platform/app'
import { inTime, inTurn, quietly } from '../platform/jobs'
import { parseJson } from '../platform/outside'
import { pageStore } from '../platform/storage'
import { RecoveryError } from '../session/recovery'
import { durableState } from '../storage/durable'
import { durableAvailable } from '../storage/nativeStore'
import { flushDurableState } from '../storage/phoneState'
import { QUEUE, QUEUED_AT, REVISION, SHELF } from '../storage/queueKeys'
import { readablePart } from '../storage/waiting'
import type { OutboxItem } from './items'
import {
  applied,
  type Change,
  isEmptied,
  itemsIn,
  type Kept,
  type Made,
  newest,
  readPage,
  shelfIn,
  stored,
  timesIn,
  writePage,
} from './keptQueue'
import { setSyncRedo } from './redo'
import { readShadow, type Shelf, writeShadow } from './shadow'
import {
  changeShared,
  DATABASE_LIMIT_MS,
  followOthers,
  isUnconfirmed,
  readDatabase,
  sharedKept,
  shown,
} from './sharedQueue'

/** A browser may have several pages open; a phone has one, and a store of its own. */
const isShared = () => !durableAvailable() && typeof indexedDB !== 'undefined'

export const readQueue = (): OutboxItem[] => (isShared() ? shown().q : itemsIn(stored(QUEUE)))
export const readShelf = (): Shelf => (isShared() ? shown().shelf : shelfIn(stored(SHELF)))
/** When each waiting write was queued, in ms, as far as anybody noted it. */
export const queuedTimes = () => (isShared() ? shown().at : timesIn(stored(QUEUED_AT)))

/** Answers whether there was anything to change. */
export function changeWaiting(change: Change): boolean {
  const made = { change, now: Date.now() }
  return isShared() ? changeShared(made) : changePage(made)
}

/** Ends when this device has the queue somewhere that outlives the page; fails when it has no place for it. */
export async function queueKept(): Promise<void> {
  if (isShared()) return sharedKept()
  await flushDurableState()
  await onlyCopy
}

/**
 * Tries again to keep what a full browser has refused, or what another page had no time to keep before it was closed; a
 * phone does so whenever it is asked for what it keeps.
 */
export async function keepRefused(): Promise<void> {
  if (isShared() && isUnconfirmed()) await followOthers()
}

/** Learns what other open pages have done with the queue. */
export async function followOtherPages(): Promise<void> {
  if (isShared()) await followOthers()
}

/** Whether something may wait that this page doesn't know of yet. */
export const isUnread = () => restoring !== undefined || durableState.isUnread()

let restoring: Promise<unknown> | undefined

/** Brings back what page storage has lost of the queue. */
export async function restoreQueue(): Promise<void> {
  if (typeof indexedDB === 'undefined') return
  const reading = (isShared() ? readDatabase() : takeCopy()).finally(() => {
    restoring = undefined
  })
  restoring = reading
  const answer = reading.then(() => 'read' as const)
  // A browser's storage is seldom lost: the page can do without the copy.
  const outcome = await inTime(isNative() ? answer : quietly(() => answer), DATABASE_LIMIT_MS, 'late')
  // The phone's store would count as complete from now on, and no start would look for the copy again.
  if (isNative() && outcome === 'late') throw new RecoveryError('deadline', 'The copy of the queue is late')
}

/** What the phone's store couldn't hold, and the second copy did. It goes first, before this run ends. */
let overflow: OutboxItem[] = []
export const takeOverflow = () => overflow.splice(0)

/** The second copy, for a phone whose own store can't be read any more. */
export async function copiedQueue(): Promise<Record<string, string> | undefined> {
  const copy = await readShadow()
  if (!copy) return undefined
  const { rev, q, shelf, at } = newest(copy, 0, () => ({ rev: 0, q: [], shelf: {}, at: {} }))
  const readable = readablePart(JSON.stringify(q))
  const ids = new Set(itemsIn(parseJson(readable)).map(({ id }) => id))
  overflow = q.filter(({ id }) => !ids.has(id))
  return {
    [QUEUE]: readable,
    [REVISION]: String(rev),
    [QUEUED_AT]: JSON.stringify(at),
    [SHELF]: JSON.stringify(shelf),
  }
}

// ---- On a phone, or in a browser without a database ----

/** Changes made while the second copy is read: they count more than that. */
let madeMeanwhile: Made[] = []
/** The write of the second copy, while page storage refuses the first one. */
let onlyCopy: Promise<void> | undefined
const inCopyTurn = inTurn()

function changePage(made: Made): boolean {
  const before = readPage()
  const next = applied(before, made)
  if (next === before) return false
  if (restoring) madeMeanwhile.push(made)
  keepInPage(next)
  return true
}

function keepInPage(next: Kept) {
  const isKept = writePage(next)
  const reading = restoring
  const copied = inCopyTurn(async () => {
    await quietly(() => reading)
    await writeShadow(next)
    // A start looks in page storage for what a phone's store hasn't taken.
    if (!isKept) pageStore.tryAgain()
  })
  copied.catch((error: unknown) => console.error('Тень очереди не записалась:', error))
  onlyCopy = isKept ? undefined : copied
}

async function takeCopy(): Promise<void> {
  madeMeanwhile = []
  const page = readPage()
  // What this run has written before may be there alone.
  const copy = await inCopyTurn(readShadow)
  if (!copy) return
  if (isEmptied(page.rev, copy)) setSyncRedo()
  const kept = newest(copy, page.rev, () => page)
  if (kept !== page) keepInPage(madeMeanwhile.reduce(applied, kept))
}
