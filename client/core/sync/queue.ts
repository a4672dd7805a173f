/** The writes that the service has not confirmed yet, oldest first. */

import { newUuid } from '../platform/app'
import { steadyNow } from '../platform/steadyClock'
import { safeGet, safeRemove, safeSet } from '../platform/storage'
import { reportFault } from '../reports/faults'
import { durableState } from '../storage/durable'
import { durableAvailable } from '../storage/nativeStore'
import { clearDurableOutbox, holdsOldDiary, loadDurableState, takeLeft } from '../storage/phoneState'
import { LATE_EDITS, MARKED, MERGED, QUEUE, UNCONFIRMED } from '../storage/queueKeys'
import { hasRoomFor } from '../storage/waiting'
import {
  babyCreationOf,
  describeItem,
  faultPlace,
  isCreationOf,
  type Marks,
  type OutboxItem,
  planNamesOf,
  saidBy,
  sameJson,
  targetOf,
} from './items'
import type { Waiting } from './keptQueue'
import { logOutbox } from './log'
import {
  changeWaiting,
  copiedQueue,
  isUnread,
  queuedTimes,
  queueKept,
  readQueue,
  readShelf,
  restoreQueue,
  takeOverflow,
} from './queueHome'
import { noteEdits, noteTake } from './recent'

export { followOtherPages, keepRefused, queueKept, readQueue, readShelf } from './queueHome'

/** When the oldest waiting write was queued, in ms: infinite without one, 0 when nobody noted it. */
export function oldestQueuedAt(): number {
  const times = queuedTimes()
  return Math.min(...readQueue().map(({ id }) => times[id] ?? 0))
}

/**
 * Changes what waits; the log tells why. The change may be applied again, to a queue that another page has changed
 * meanwhile: it finds its writes by their ids, and answers the same queue when there is nothing to do.
 */
function change(how: (waiting: Waiting) => Waiting, reason: string): void {
  const before = readQueue()
  if (!changeWaiting(how)) return
  const after = readQueue()
  logChange(before, after, reason)
  noteEdits([...before, ...after])
}

/** The same for the queue alone. */
export const changeQueue = (how: (items: OutboxItem[]) => OutboxItem[], reason: string): void =>
  change((waiting) => {
    const q = how(waiting.q)
    return q === waiting.q ? waiting : { ...waiting, q }
  }, reason)

export function logChange(before: readonly OutboxItem[], after: readonly OutboxItem[], reason: string): void {
  const lines = (sign: string, items: readonly OutboxItem[], others: readonly OutboxItem[]) =>
    items
      .filter((item) => !others.some(({ id }) => id === item.id))
      .map((item) => `${sign} ${reason} ${describeItem(item)}`)
  logOutbox(() => [...lines('+', after, before), ...lines('-', before, after)])
}

// ---- One write at a time ----

const isSame = (one: OutboxItem, other: OutboxItem) => one.id === other.id && saidBy(one) === saidBy(other)

const withoutId = (items: OutboxItem[], id: string) =>
  items.some((item) => item.id === id) ? items.filter((item) => item.id !== id) : items

/** Adds a write unless it waits already, if asked right before the first one to the same entry. */
export function enqueueItem(item: OutboxItem, beforeSameTarget = false): void {
  const target = targetOf(item)
  changeQueue((items) => {
    if (items.some(({ id }) => id === item.id)) return items
    const at = beforeSameTarget ? items.findIndex((other) => targetOf(other) === target) : -1
    return at < 0 ? [...items, item] : items.toSpliced(at, 0, item)
  }, 'add')
}

/**
 * Puts a write at the end, for its earlier version; what creates an entry stays before its edits. Another open page may
 * have written to the same thing meanwhile: then both count.
 */
export function upsertItem(item: OutboxItem, replaced: OutboxItem | undefined): void {
  const isCreation = isCreationOf(item, targetOf(item))
  const later = { ...item, id: `${item.id}|${newUuid()}` }
  behindOthers.set(item, later.id)
  changeQueue((items) => {
    const at = items.findIndex(({ id }) => id === item.id)
    const known = items[at]
    if (known && isCreation) return items.with(at, item)
    const isOthers = known && ![item, replaced].some((own) => own && isSame(known, own))
    return isOthers ? [...items, later] : [...withoutId(items, item.id), item]
  }, 'upsert')
}

/** The names of writes as they would wait behind what another open page has written. */
const behindOthers = new WeakMap<OutboxItem, string>()

const isMeantBy = (item: OutboxItem) => (other: OutboxItem) =>
  isSame(other, item) || other.id === behindOthers.get(item)

const unsure = new Set<OutboxItem>()

/** Nobody knows yet whether this device can keep a write that is in the queue already. Answers how to end that. */
export function markUnsure(item: OutboxItem): () => void {
  unsure.add(item)
  return () => unsure.delete(item)
}

/** Whether a write may have to leave the queue again because this device can't keep it. */
export const isUnsure = (item: OutboxItem) => [...unsure].some((one) => isMeantBy(one)(item))

/** Takes a write back that can't stay; what it had replaced waits again. */
export function unqueueItem(item: OutboxItem, replaced: OutboxItem | undefined, reason: string): void {
  const isMeant = isMeantBy(item)
  // Otherwise something newer has taken the place, or the family has signed out.
  if (!readQueue().some(isMeant)) return
  changeQueue((items) => {
    const at = items.findIndex(isMeant)
    if (at < 0) return items
    return replaced && items[at]?.id === item.id ? items.with(at, replaced) : items.toSpliced(at, 1)
  }, reason)
  if (!replaced) noteTaken(item)
}

const noteTaken = (item: OutboxItem) => {
  for (const name of [targetOf(item), ...planNamesOf(item.path)]) noteTake(name)
}

export function takeItem(id: string, reason = 'take'): void {
  const item = readQueue().find((other) => other.id === id)
  changeQueue((items) => withoutId(items, id), reason)
  if (item) noteTaken(item)
}

/**
 * Takes out all that waits of an entry that is deleted before it was sent. Another open page may have begun to send it,
 * or be done with that: then the deletion waits in its place. What is answered holds once the queue is kept.
 */
export function takeUnsent(ids: readonly string[], deletion: OutboxItem) {
  let taken: OutboxItem[] = []
  const isOnItsWay = () => taken.length < ids.length || taken.some(({ sent }) => sent)
  changeQueue((items) => {
    taken = items.filter(({ id }) => ids.includes(id))
    const left = items.filter((item) => !taken.includes(item))
    return isOnItsWay() ? [...withoutId(left, deletion.id), deletion] : left
  }, 'delete-unsent')
  for (const item of taken) noteTaken(item)
  return {
    isOnItsWay,
    /** The device has no room for that: all is as it was. */
    putBack() {
      const before = taken
      takeItem(deletion.id, 'not-kept')
      for (const item of before) enqueueItem(item)
    },
  }
}

/** Whether the queue still holds this very write, and no newer version of it. */
export const isUnchanged = (item: OutboxItem) => readQueue().some((other) => isSame(other, item))

/** Takes a write out that is dealt with. */
export function settleItem(item: OutboxItem): void {
  if (!isUnchanged(item)) return
  changeQueue((items) => {
    const settled = items.find((other) => isSame(other, item))
    return settled ? items.filter((other) => other !== settled) : items
  }, 'settled')
  noteTaken(item)
}

/** Puts a newer version of a write in its place, unless there is one already. */
export function replaceItem(item: OutboxItem, next: OutboxItem): void {
  changeQueue((items) => {
    const at = items.findIndex((other) => isSame(other, item))
    return at < 0 ? items : items.with(at, next)
  }, 'replace')
}

/** Notes something about a write, as long as it still says the same. */
export function markItem(item: OutboxItem, marks: Marks): void {
  changeQueue((items) => {
    const at = items.findIndex((other) => isSame(other, item))
    const known = items[at]
    const marked = known && { ...known, ...marks }
    return marked && !sameJson(known, marked) ? items.with(at, marked) : items
  }, 'mark')
}

/** Sends the waiting edits of one entry to another. */
export function retargetQueued(from: string, to: string): void {
  const isMeant = (item: OutboxItem) => targetOf(item) === from && item.path.includes(`/${from}`)
  changeQueue(
    (items) =>
      items.some(isMeant)
        ? items.map((item) =>
            isMeant(item) ? { ...item, path: item.path.replace(`/${from}`, () => `/${to}`) } : item,
          )
        : items,
    'retarget',
  )
}

/**
 * Ends when this device has kept which writes are on their way. One without room may forget it with this page, and has
 * to know that: to take a note away needs no room.
 */
export async function marksKept(): Promise<void> {
  try {
    await queueKept()
  } catch {
    safeRemove(MARKED)
  }
}

/** Whether a write without the mark has certainly never been sent. */
export const isUnsent = ({ sent }: OutboxItem) => !sent && safeGet(MARKED) !== null

// ---- Writes of a child whom the service doesn't know yet ----

/** Makes room for the writes that come after the child's own. */
export const openShelf = (babyId: string): void =>
  change(
    (waiting) =>
      waiting.shelf[babyId] ? waiting : { ...waiting, shelf: { ...waiting.shelf, [babyId]: [] } },
    'shelf',
  )

/** Puts a write aside until the child exists. */
export function shelveItem(item: OutboxItem, babyId: string): void {
  change(({ q, shelf }) => {
    const others = withoutId(shelf[babyId] ?? [], item.id)
    return { q: withoutId(q, item.id), shelf: { ...shelf, [babyId]: [...others, item] } }
  }, 'shelf')
  noteTaken(item)
}

/** The family has deleted a child whom the service never took: what was put aside for it goes, too. */
export function forgetShelved(deletion: OutboxItem, babyId: string): void {
  change(({ q, shelf }) => {
    const { [babyId]: _, ...others } = shelf
    return { q: withoutId(q, deletion.id), shelf: others }
  }, 'unshelf')
  noteTake(babyId)
}

/** The child exists: what was put aside for it waits in line again. */
export function unshelve(created: OutboxItem): void {
  const baby = babyCreationOf(created)
  if (!baby) return
  change((waiting) => {
    const { [baby]: items, ...shelf } = waiting.shelf
    if (!items) return waiting
    const isQueued = ({ id }: OutboxItem) => waiting.q.some((item) => item.id === id)
    return { q: [...waiting.q, ...items.filter((item) => !isQueued(item))], shelf }
  }, 'unshelf')
}

export function clearQueue(): void {
  for (const key of [LATE_EDITS, MERGED]) durableState.removeItem(key)
  change(() => ({ q: [], shelf: {} }), 'clear')
}

/** Tells the makers of everything that waits, before it is given up. */
export function reportGivenUp(reason: string): void {
  for (const item of [...readQueue(), ...Object.values(readShelf()).flat()]) {
    reportFault('dropped', { message: reason, place: faultPlace(item) })
  }
}

/** What waits for a diary that the account has left can't reach it any more, and would hold up the rest. */
export async function leaveOldDiary(): Promise<void> {
  if (holdsOldDiary()) {
    reportGivenUp('other diary')
    await clearDurableOutbox()
    clearQueue()
  }
  takeLeft()
}

/**
 * Whether this can wait, too: a phone's own store has to be able to read all of it again. In a browser each open page
 * may have let in a photo of its own, and what is small still finds room.
 */
export function canWait(body: unknown): boolean {
  const waiting = durableState.getItem(UNCONFIRMED) ?? durableState.getItem(QUEUE) ?? ''
  return hasRoomFor(waiting, JSON.stringify(body ?? null), durableAvailable())
}

/** Whether anything of the family's waits to be sent. */
export const hasPending = (): boolean =>
  isUnread() || readQueue().length > 0 || Object.values(readShelf()).some((items) => items.length > 0)

let restored: Promise<void> | undefined

/**
 * Reads the queue before this run first writes, and brings back what page storage has lost of it. A store that
 * couldn't be read isn't empty: it is asked again at the next occasion.
 */
export function restoreOutbox(): Promise<void> {
  if (!restored) {
    restored = restore()
    restored.catch(() => {
      restored = undefined
      unreadSince ??= steadyNow()
    })
  }
  return restored
}

const UNREAD_PATIENCE_MS = 60_000
let unreadSince: number | undefined

/**
 * Whether a phone's store may still tell of earlier writes: these have to go first. One that stays silent must not keep
 * the family from being heard at all.
 */
export const mayHoldEarlier = () =>
  durableState.isUnread() && steadyNow() - (unreadSince ?? steadyNow()) < UNREAD_PATIENCE_MS

async function restore(): Promise<void> {
  const before = readQueue()
  try {
    await loadDurableState({ restore: restoreQueue, copy: copiedQueue })
    if (!hasPending() && safeGet(MARKED) === null) safeSet(MARKED, '1')
    for (const item of takeOverflow()) enqueueItem(item)
  } finally {
    logChange(before, readQueue(), 'restore')
  }
}
