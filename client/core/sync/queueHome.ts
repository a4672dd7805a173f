/**
 * Where the queue is kept. It is changed by functions that can be applied again to a newer one, as another page may
 * have changed it meanwhile: nobody ever writes back what was read earlier.
 */

import { isNative } from '../platform/app'
import { inTime, inTurn, pause, quietly } from '../platform/jobs'
import { parseJson, recordOf } from '../platform/outside'
import { pageStore, safeGet, safeRemove, safeSet } from '../platform/storage'
import { RecoveryError } from '../session/recovery'
import { durableState } from '../storage/durable'
import { durableAvailable } from '../storage/nativeStore'
import { flushDurableState } from '../storage/phoneState'
import { QUEUE, QUEUED_AT, REVISION, SHELF, UNCONFIRMED } from '../storage/queueKeys'
import { readablePart } from '../storage/waiting'
import { type OutboxItem, sameJson } from './items'
import { setSyncRedo } from './redo'
import { changeShadow, readShadow, type Shadow, type Shelf, type Stored, writeShadow } from './shadow'
import { inTurnOfPages } from './turns'

const DATABASE_LIMIT_MS = 1_500
/** What one page writes to page storage, the others hear a little later. */
const HEARD_AFTER_MS = 30
/** Only who has this turn writes there what the database has no room for. */
const PAGE_TURN = 'nuvika:queue-page'
/** A step of the revision for what page storage alone knows: what the database took meanwhile is newer than that. */
const ALONE = 0.001

/** The writes that wait, oldest first, and those put aside for a child whom the service doesn't know yet. */
export type Waiting = { q: OutboxItem[]; shelf: Shelf }
/** Answers the same when there is nothing to change. */
export type Change = (waiting: Waiting) => Waiting

/** With its revision, and when each write was queued, in ms. */
type Kept = Required<Shadow>
type Made = { change: Change; now: number }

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
  if (isShared() && durableState.getItem(UNCONFIRMED) !== null)
    await quietly(() => inPatience(readDatabase()))
}

/** Learns what other open pages have done with the queue. */
export async function followOtherPages(): Promise<void> {
  if (isShared()) await quietly(() => inPatience(readDatabase()))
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

function applied(kept: Kept, { change, now }: Made): Kept {
  const { rev, q, shelf, at } = kept
  const waiting = { q, shelf }
  const next = change(waiting)
  if (next === waiting) return kept
  const times = next.q.map(({ id }) => [id, at[id] ?? now] as const)
  return { ...next, rev: Math.floor(rev) + 1, at: Object.fromEntries(times) }
}

/** The newest queue, whoever has written it: older builds write to page storage first. */
function newest(known: Stored, pageRev = revision(), page = readPage): Kept {
  if (Array.isArray(known)) {
    const kept = page()
    return { ...kept, q: [...known, ...kept.q.filter(({ id }) => !known.some((item) => item.id === id))] }
  }
  if (!known || known.rev < pageRev) return page()
  const { rev, shelf, at } = known
  const q = itemsIn(known.q)
  return shelf && at ? { rev, q, shelf: shelfIn(shelf), at } : { ...page(), rev, q }
}

// ---- Page storage, or the phone's store in its place ----

const isItem = (item: unknown): item is OutboxItem =>
  typeof Object(item).id === 'string' && typeof Object(item).path === 'string'
const itemsIn = (value: unknown) => (Array.isArray(value) ? value.filter(isItem) : [])

function shelfIn(value: unknown): Shelf {
  const lists = Object.entries(recordOf(value))
  return lists.every(([, items]) => Array.isArray(items))
    ? Object.fromEntries(lists.map(([baby, items]) => [baby, itemsIn(items)]))
    : {}
}

const timesIn = (value: unknown): Record<string, number> =>
  Object.fromEntries(Object.entries(recordOf(value)).map(([id, time]) => [id, Number(time) || 0]))

const stored = (key: string) => parseJson(durableState.getItem(key))
const revision = () => Number(durableState.getItem(REVISION)) || 0

const readPage = (): Kept => ({
  rev: revision(),
  q: itemsIn(stored(QUEUE)),
  shelf: shelfIn(stored(SHELF)),
  at: timesIn(stored(QUEUED_AT)),
})

/** Answers whether the next start will find it there. */
function writePage({ rev, q, shelf, at }: Kept): boolean {
  const isKept = durableState.setItem(QUEUE, JSON.stringify(q))
  durableState.setItem(QUEUED_AT, JSON.stringify(at))
  if (Object.keys(shelf).length > 0) durableState.setItem(SHELF, JSON.stringify(shelf))
  else if (durableState.getItem(SHELF) !== null) durableState.removeItem(SHELF)
  // What page storage has no room for is in the database alone, and the next start must see that it is newer.
  return isKept && durableState.setItem(REVISION, String(rev))
}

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

/** Whether the diary had to be fetched anew was noted in page storage alone. */
const isEmptied = (pageRev: number, copy: Stored) =>
  pageRev === 0 && copy !== undefined && !Array.isArray(copy)

// ---- In a browser: one queue for all open pages ----

/** What the database had last, what this page has changed since, and what comes of both. */
let confirmed: Kept | undefined
let changes: Made[] = []
let madeEver = 0
let view: Kept | undefined
/** What an earlier page had no time to bring to the database. */
let leftover: { on: number; waiting: Waiting } | undefined

const inDatabaseTurn = inTurn()
let lastConfirm: Promise<void> = Promise.resolve()
let isLate = false
/** Whether page storage has what the database hasn't confirmed yet. */
let isNoted = false

function shown(): Kept {
  if (!view) {
    leftover = readLeftover()
    view = withLeftover(readPage())
    globalThis.addEventListener?.('storage', ({ key }) => {
      if (key === REVISION || key === null) void quietly(readDatabase)
    })
  }
  return view
}

function readLeftover(): typeof leftover {
  const { on, q, shelf } = recordOf(stored(UNCONFIRMED))
  return { on: Number(on), waiting: { q: itemsIn(q), shelf: shelfIn(shelf) } }
}

/** It was made from this very queue, or it is older than that. */
function withLeftover(kept: Kept): Kept {
  const { on, waiting } = leftover ?? {}
  return waiting && on === kept.rev ? applied(kept, { change: () => waiting, now: Date.now() }) : kept
}

function changeShared(made: Made): boolean {
  const before = shown()
  view = applied(before, made)
  if (view === before) return false
  changes.push(made)
  madeEver++
  noteUnconfirmed()
  void quietly(() => confirm())
  return true
}

/** A page may be closed before the database has heard of its last change. */
function noteUnconfirmed() {
  if (changes.length > 0 && view) {
    const { q, shelf } = view
    const on = confirmed?.rev ?? revision()
    isNoted = durableState.setItem(UNCONFIRMED, JSON.stringify({ on, q, shelf }))
  } else if (durableState.getItem(UNCONFIRMED) !== null) durableState.removeItem(UNCONFIRMED)
}

function readDatabase(): Promise<void> {
  shown()
  return confirm(true)
}

/** Brings the changes of this page to the database, all at once, and learns what others have changed. */
function confirm(isAsked = false): Promise<void> {
  lastConfirm = inDatabaseTurn(async () => {
    if (changes.length === 0 && !isAsked) return
    // The note may be that of a page that was closed since.
    if (confirmed && changes.length === 0) leftover = readLeftover()
    const { next, count } = await changeDatabase()
    leftover = undefined
    changes = changes.slice(count)
    confirmed = next
    view = changes.reduce(applied, next)
    if (isNewerThanPage(next)) writeForAll(next)
    noteUnconfirmed()
  })
  return lastConfirm
}

/** Two pages that wrote there at once may have left parts of both. */
function isNewerThanPage({ rev, q, shelf }: Kept): boolean {
  if (rev !== revision()) return rev > revision()
  const page = readPage()
  return !sameJson([q, shelf], [page.q, page.shelf])
}

/** Answers what came of the first so many changes: those made until the database was ready for them. */
async function changeDatabase(): Promise<{ next: Kept; count: number }> {
  let count = 0
  let next: Kept | undefined
  let latest = confirmed
  let hasLostPage = false
  const changed = (kept: Kept) => {
    count = changes.length
    return changes.reduce(applied, withLeftover(kept))
  }
  /** Answers whether page storage was ahead, and may be so by more than this page has heard. */
  const change = async (hasHeardAll: boolean) => {
    let isBehind = false
    await changeShadow((known) => {
      hasLostPage = !confirmed && isEmptied(revision(), known)
      latest = newest(known)
      isBehind = !Array.isArray(known) && latest.rev > (known?.rev ?? 0)
      if (isBehind && !hasHeardAll) return undefined
      next = changed(latest)
      return Array.isArray(known) || next.rev !== (known?.rev ?? 0) ? next : undefined
    })
    return isBehind
  }
  try {
    if (await change(false)) {
      await inTurnOfPages(PAGE_TURN, async () => {
        await pause(HEARD_AFTER_MS)
        await change(true)
      })
    }
    if (hasLostPage) setSyncRedo()
    if (next) return { next, count }
    throw new DOMException('Очередь не прочиталась', 'AbortError')
  } catch (error) {
    // Without the database, page storage is all that a browser has.
    return inTurnOfPages(PAGE_TURN, async () => {
      // It may have had no room for what came last.
      const known = latest && isNewerThanPage(latest) ? latest : readPage()
      const changedAll = changed(known)
      const { q, shelf } = changedAll
      // What was refused and taken back has changed nothing: another page may just have done so.
      if (sameJson([q, shelf], [known.q, known.shelf])) return { next: known, count }
      const own = { ...changedAll, rev: Number((known.rev + ALONE).toFixed(3)) }
      if (!writeForAll(own)) throw error
      await pause(HEARD_AFTER_MS)
      return { next: own, count }
    })
  }
}

/**
 * Writes to page storage all or nothing, and answers whether there was room: a part of it, or what this page alone
 * remembers, would mislead the other pages and the next start.
 */
function writeForAll({ rev, q, shelf, at }: Kept): boolean {
  const isShelfUsed = Object.keys(shelf).length > 0
  const texts: [key: string, text: string | null][] = [
    [QUEUE, JSON.stringify(q)],
    [QUEUED_AT, JSON.stringify(at)],
    [SHELF, isShelfUsed ? JSON.stringify(shelf) : null],
    [REVISION, String(rev)],
  ]
  const parts = texts.map(([key, text]) => {
    const before = safeGet(key)
    return { key, text, before, growth: (text ?? '').length - (before ?? '').length }
  })
  // What grows goes first: to take that back needs no room.
  const written: typeof parts = []
  for (const part of parts.toSorted((one, other) => other.growth - one.growth)) {
    if (!put(part.key, part.text)) {
      for (const { key, before } of written) put(key, before)
      return false
    }
    written.push(part)
  }
  return true
}

function put(key: string, text: string | null): boolean {
  if (text !== null) return safeSet(key, text)
  safeRemove(key)
  return true
}

async function sharedKept(): Promise<void> {
  const kept = lastConfirm
  const wanted = madeEver
  try {
    if (!(await inPatience(kept)) && !isNoted) await kept
  } catch (error) {
    // What was made since may be refused, and this have been kept before.
    if (madeEver - changes.length < wanted) throw error
  }
}

/** Waits for the database, but not for long, nor twice for a slow one. Answers whether it was in time. */
async function inPatience(work: Promise<void>): Promise<boolean> {
  const isDone = await inTime(
    work.then(() => true),
    isLate ? 0 : DATABASE_LIMIT_MS,
    false,
  )
  isLate = !isDone
  return isDone
}
