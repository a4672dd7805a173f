/** The writes that the service has not confirmed yet, oldest first. Kept twice, so that none is lost. */

import { isNative } from '../platform/app'
import { inTime, inTurn, quietly } from '../platform/jobs'
import { reportFault } from '../reports/faults'
import { RecoveryError } from '../session/recovery'
import { durableState } from '../storage/durable'
import { clearDurableOutbox, flushDurableState, holdsOldDiary, loadDurableState } from '../storage/phoneState'
import {
  babyCreationOf,
  describeItem,
  faultPlace,
  isCreationOf,
  type Marks,
  type OutboxItem,
  saidBy,
  sameJson,
  targetOf,
} from './items'
import { LATE_EDITS } from './lateEdits'
import { logOutbox } from './log'
import { MERGED } from './mergedIds'
import { noteEdits, noteTake } from './recent'
import { setSyncRedo } from './redo'
import { readShadow, type Shadow, writeShadow } from './shadow'

const QUEUE = 'nuvika:queue'
const REVISION = 'nuvika:queue.rev'
const QUEUED_AT = 'nuvika:queue.at'
const SHELF = 'nuvika:queue.shelf'
const RESTORE_LIMIT_MS = 1_500

export function readQueue(): OutboxItem[] {
  const items = stored(QUEUE)
  return Array.isArray(items) ? items.filter(isItem) : []
}

const isItem = (item: unknown): item is OutboxItem =>
  typeof Object(item).id === 'string' && typeof Object(item).path === 'string'

function stored(key: string): unknown {
  try {
    return JSON.parse(durableState.getItem(key) ?? 'null')
  } catch {
    return null
  }
}

/** Replaces the whole queue; the log tells why. `after` is the newest revision that the caller knows. */
export function writeQueue(next: readonly OutboxItem[], reason: string, after = 0): void {
  const before = readQueue()
  const now = Date.now()
  noteOtherPage()
  const isKept = durableState.setItem(QUEUE, JSON.stringify(next))
  const times = queuedTimes()
  durableState.setItem(
    QUEUED_AT,
    JSON.stringify(Object.fromEntries(next.map(({ id }) => [id, times[id] ?? now]))),
  )
  const rev = Math.max(after, revision()) + 1
  // A queue that page storage has no room for is in the copy alone, and the next start must see that it is newer.
  if (isKept) durableState.setItem(REVISION, String(rev))
  if (restoring) restoring.rev = revision()

  logChange(before, next, reason)
  noteEdits([...before, ...next])
  if (restoring) for (const id of changedIds(before, next)) restoring.changed.add(id)
  const copied = keepShadow({ rev, q: [...next] })
  onlyCopy = isKept ? undefined : copied
}

/** The write of the second copy, while page storage refuses the first one. */
let onlyCopy: Promise<void> | undefined

/** Ends when this device has the queue somewhere that outlives the page; fails when it has no place for it. */
export async function queueKept(): Promise<void> {
  await flushDurableState()
  await onlyCopy
}

const revision = () => Number(durableState.getItem(REVISION)) || 0

function queuedTimes(): Record<string, number> {
  const times = stored(QUEUED_AT)
  return typeof times === 'object' && times !== null && !Array.isArray(times) ? { ...times } : {}
}

/** When the oldest waiting write was queued, in ms: infinite without one, 0 when nobody noted it. */
export function oldestQueuedAt(): number {
  const times = queuedTimes()
  return Math.min(...readQueue().map(({ id }) => times[id] ?? 0))
}

export function logChange(before: readonly OutboxItem[], after: readonly OutboxItem[], reason: string): void {
  const lines = (sign: string, items: readonly OutboxItem[], others: readonly OutboxItem[]) =>
    items
      .filter((item) => !others.some(({ id }) => id === item.id))
      .map((item) => `${sign} ${reason} ${describeItem(item)}`)
  logOutbox(() => [...lines('+', after, before), ...lines('-', before, after)])
}

function changedIds(before: readonly OutboxItem[], after: readonly OutboxItem[]): string[] {
  const isKept = (item: OutboxItem, others: readonly OutboxItem[]) =>
    others.some((other) => sameJson(other, item))
  const changed = [
    ...before.filter((item) => !isKept(item, after)),
    ...after.filter((item) => !isKept(item, before)),
  ]
  return changed.map(({ id }) => id)
}

// ---- One write at a time ----

const isQueued = (id: string) => readQueue().some((item) => item.id === id)

/** Adds a write unless it waits already, if asked right before the first one to the same entry. */
export function enqueueItem(item: OutboxItem, beforeSameTarget = false): void {
  const items = readQueue()
  if (items.some(({ id }) => id === item.id)) return
  const target = targetOf(item)
  const at = beforeSameTarget ? items.findIndex((other) => targetOf(other) === target) : -1
  writeQueue(at < 0 ? [...items, item] : items.toSpliced(at, 0, item), 'add')
}

/** Puts a write at the end, for the one with the same id; what creates an entry stays before its edits. */
export function upsertItem(item: OutboxItem): void {
  const items = readQueue()
  const at = items.findIndex(({ id }) => id === item.id)
  const isCreation = isCreationOf(item, targetOf(item))
  const next =
    at >= 0 && isCreation ? items.with(at, item) : [...items.filter(({ id }) => id !== item.id), item]
  writeQueue(next, 'upsert')
}

export function takeItem(id: string, reason = 'take'): void {
  const items = readQueue()
  const taken = items.find((item) => item.id === id)
  if (!taken) return
  writeQueue(
    items.filter((item) => item !== taken),
    reason,
  )
  noteTake(targetOf(taken))
}

/** Whether the queue still holds this very write, and no newer version of it. */
export const isUnchanged = (item: OutboxItem) => readQueue().some((other) => isSame(other, item))

const isSame = (one: OutboxItem, other: OutboxItem) => one.id === other.id && saidBy(one) === saidBy(other)

/** Takes a write out that is dealt with. */
export function settleItem(item: OutboxItem): void {
  if (isUnchanged(item)) takeItem(item.id, 'settled')
}

/** Puts a newer version of a write in its place, unless there is one already. */
export function replaceItem(item: OutboxItem, next: OutboxItem): void {
  if (!isUnchanged(item)) return
  writeQueue(
    readQueue().map((other) => (other.id === item.id ? next : other)),
    'replace',
  )
}

/** Notes something about a write, as long as it still says the same. */
export function markItem(item: OutboxItem, marks: Marks): void {
  const items = readQueue()
  const known = items.find((other) => isSame(other, item))
  if (!known) return
  const marked: OutboxItem = { ...known, ...marks }
  if (!sameJson(known, marked)) writeQueue(items.with(items.indexOf(known), marked), 'mark')
}

/** Sends the waiting edits of one entry to another. */
export function retargetQueued(from: string, to: string): void {
  const move = (item: OutboxItem): OutboxItem =>
    targetOf(item) === from && item.path.includes(`/${from}`)
      ? { ...item, path: item.path.replace(`/${from}`, () => `/${to}`) }
      : item
  writeQueue(readQueue().map(move), 'retarget')
}

// ---- Writes of a child whom the service doesn't know yet ----

type Shelf = Record<string, OutboxItem[]>

export function readShelf(): Shelf {
  const shelf = stored(SHELF)
  if (typeof shelf !== 'object' || shelf === null || Array.isArray(shelf)) return {}
  const lists = Object.entries(shelf)
  return lists.every(([, items]) => Array.isArray(items)) ? Object.fromEntries(lists) : {}
}

const writeShelf = (shelf: Shelf) => durableState.setItem(SHELF, JSON.stringify(shelf))

/** Makes room for the writes that come after the child's own. */
export function openShelf(babyId: string): void {
  writeShelf({ [babyId]: [], ...readShelf() })
}

/** Puts a write aside until the child exists. */
export function shelveItem(item: OutboxItem, babyId: string): void {
  const shelf = readShelf()
  const others = (shelf[babyId] ?? []).filter(({ id }) => id !== item.id)
  writeShelf({ ...shelf, [babyId]: [...others, item] })
  takeItem(item.id, 'shelf')
}

/** The child exists: what was put aside for it waits in line again. */
export function unshelve(created: OutboxItem): void {
  const baby = babyCreationOf(created)
  const { [baby ?? '']: items, ...others } = readShelf()
  if (!items) return
  writeQueue([...readQueue(), ...items.filter(({ id }) => !isQueued(id))], 'unshelf')
  writeShelf(others)
}

export function clearQueue(): void {
  for (const key of [SHELF, LATE_EDITS, MERGED]) durableState.removeItem(key)
  writeQueue([], 'clear')
}

/** Tells the makers of everything that waits, before it is given up. */
export function reportGivenUp(reason: string): void {
  for (const item of [...readQueue(), ...Object.values(readShelf()).flat()]) {
    reportFault('dropped', { message: reason, place: faultPlace(item) })
  }
}

/** What waits for a diary that the account has left can't reach it any more, and would hold up the rest. */
export async function leaveOldDiary(): Promise<void> {
  if (!holdsOldDiary()) return
  reportGivenUp('other diary')
  await clearDurableOutbox()
  clearQueue()
}

/** Whether anything of the family's waits to be sent. */
export const hasPending = (): boolean =>
  restoring !== undefined ||
  readQueue().length > 0 ||
  Object.values(readShelf()).some((items) => items.length > 0)

// ---- The second copy ----

type Restoring = {
  done: Promise<unknown>
  /** Writes that this page has changed since. */
  changed: Set<string>
  /** The revision as this page knows it. */
  rev: number
  /** Another open page writes, too: the queue in page storage is its own, and whole. */
  isShared: boolean
}
let restoring: Restoring | undefined

function noteOtherPage() {
  if (restoring && restoring.rev !== revision()) restoring.isShared = true
}
const inShadowTurn = inTurn()

function keepShadow(shadow: Shadow): Promise<void> {
  const restored = restoring?.done
  const written = inShadowTurn(async () => {
    await quietly(() => restored)
    await writeShadow(shadow)
  })
  written.catch((error: unknown) => console.error('Тень очереди не записалась:', error))
  return written
}

let restored: Promise<void> | undefined

/** Reads the queue, once a run and before its first write, and brings back what page storage has lost of it. */
export function restoreOutbox(): Promise<void> {
  restored ??= restore()
  return restored
}

async function restore(): Promise<void> {
  const before = readQueue()
  try {
    await loadDurableState(restoreShadow)
  } finally {
    logChange(before, readQueue(), 'restore')
  }
}

async function restoreShadow(): Promise<void> {
  if (typeof indexedDB === 'undefined') return
  const start = { changed: new Set<string>(), rev: revision(), isShared: false }
  const done = takeShadow(start.rev, start.changed).finally(() => {
    restoring = undefined
  })
  restoring = { done, ...start }
  const answer = done.then(() => 'read' as const)
  // A browser's storage is seldom lost: the page can do without the copy.
  const outcome = await inTime(isNative() ? answer : quietly(() => answer), RESTORE_LIMIT_MS, 'late')
  // The phone's store would count as complete from now on, and no start would look for the copy again.
  if (isNative() && outcome === 'late') throw new RecoveryError('deadline', 'The copy of the queue is late')
}

/** What has been written since the start counts more than the copy. */
async function takeShadow(revisionAtStart: number, changed: ReadonlySet<string>) {
  const shadow = await readShadow()
  if (!shadow) return
  const isOld = Array.isArray(shadow)
  // Whether the diary had to be fetched anew was noted in the page's storage alone, which has been emptied.
  if (!isOld && revisionAtStart === 0) setSyncRedo()
  noteOtherPage()
  if (!isOld && (shadow.rev <= revisionAtStart || restoring?.isShared)) return
  const copied = (isOld ? shadow : shadow.q).filter(({ id }) => !changed.has(id))
  const isNewer = ({ id }: OutboxItem) =>
    changed.has(id) || (isOld && !copied.some((other) => other.id === id))
  const next = [...copied, ...readQueue().filter(isNewer)]
  writeQueue(next, isOld ? 'shadow-old' : 'shadow', isOld ? 0 : shadow.rev)
}
