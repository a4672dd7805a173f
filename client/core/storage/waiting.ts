import { isRecord, listOf, parseJson, recordOf } from '../platform/outside'
import { RecoveryError } from '../session/recovery'
import { type OutboxItem, saidBy, targetOf } from '../sync/items'
import { LATE_EDITS, MERGED, PHOTOS, QUEUE, QUEUED_AT, REVISION, SHELF } from './queueKeys'

/** The values in which writes wait: two lists, and the shelf with a list for each child. */
const LIST_KEYS = [QUEUE, PHOTOS]

type Shelf = Record<string, unknown[]>

const isShelf = (value: unknown): value is Shelf =>
  typeof value === 'object' &&
  value !== null &&
  !Array.isArray(value) &&
  Object.values(value).every(Array.isArray)

/** Everything in this value that still has to be sent. */
function waitingIn(key: string, text: string): unknown[] {
  if (key !== SHELF && !LIST_KEYS.includes(key)) return []
  const value = parseJson(text)
  return Array.isArray(value) ? value : isShelf(value) ? Object.values(value).flat() : []
}

export const holdsWaiting = (key: string, text: string): boolean => waitingIn(key, text).length > 0

/** Whether more waits than before, or something else. */
export function addsWaiting(key: string, before: string, after: string): boolean {
  const known = new Set(waitingIn(key, before).map((item) => JSON.stringify(item)))
  return waitingIn(key, after).some((item) => !known.has(JSON.stringify(item)))
}

/** Fails when a stored value is not what the queue can read. */
export function checkWaiting(key: string, text: string): void {
  const isSound = LIST_KEYS.includes(key)
    ? Array.isArray(parseJson(text))
    : key !== SHELF || isShelf(parseJson(text))
  if (!isSound) throw new RecoveryError('outbox_invalid', 'Invalid durable outbox')
}

/** An older value with what was added to it elsewhere since; values in which nothing waits are replaced. */
export function joinWaiting(key: string, older: string | undefined, newer: string): string {
  const [before, after] = [parseJson(older ?? ''), parseJson(newer)]
  if (key === REVISION) return String(Math.max(Number(before) || 0, Number(after) || 0))
  if (key === QUEUED_AT || key === MERGED) return JSON.stringify({ ...recordOf(before), ...recordOf(after) })
  if (key === LATE_EDITS) return JSON.stringify([...listOf(before), ...listOf(after)])
  if (LIST_KEYS.includes(key) && Array.isArray(before) && Array.isArray(after)) {
    return JSON.stringify(joinLists(before, after))
  }
  if (key !== SHELF || !isShelf(before) || !isShelf(after)) return newer
  const joined = { ...before }
  for (const [child, items] of Object.entries(after)) joined[child] = joinLists(before[child] ?? [], items)
  return JSON.stringify(joined)
}

/**
 * Two writes to the same thing both count: the later one queues behind under an id of its own, also when it says once
 * more what was said before something else.
 */
function joinLists(older: unknown[], newer: unknown[]): unknown[] {
  const joined = [...older]
  for (const item of newer) {
    let placed = item
    let taken = joined.find((each) => idOf(each) === idOf(placed))
    while (taken !== undefined && !(saidIn(taken) === saidIn(placed) && isLast(taken, joined))) {
      placed = Object.assign({}, placed, { id: `${String(idOf(placed))}|later` })
      taken = joined.find((each) => idOf(each) === idOf(placed))
    }
    if (taken === undefined) joined.push(placed)
  }
  return joined
}

const isWrite = (item: unknown): item is OutboxItem => isRecord(item) && typeof item.path === 'string'

/** Whether nothing else was said about the same thing since. */
const isLast = (item: unknown, list: unknown[]) =>
  !isWrite(item) || list.findLast((other) => isWrite(other) && targetOf(other) === targetOf(item)) === item

/** A photo waits as its bare id, a write as a record. */
const idOf = (item: unknown): unknown => (isRecord(item) ? item.id : item)
const saidIn = (item: unknown): unknown => (isRecord(item) ? saidBy(item) : item)

/** Android reads no row above 2 MB, and a sealed one is a third longer than what it holds. */
const ROW_MAX_BYTES = 1_400_000
/** Photos in messages leave room for everything that is written after them. */
const PHOTOS_MAX_BYTES = 1_000_000
const LARGE_BYTES = 100_000

const bytesOf = (text: string) => new TextEncoder().encode(text).length

/** Whether this can wait, too: where all that waits is one row, that has to stay readable. */
export function hasRoomFor(waiting: string, text: string, isOneRow: boolean): boolean {
  const bytes = bytesOf(text)
  if (bytes <= LARGE_BYTES && !isOneRow) return true
  return bytesOf(waiting) + bytes <= (bytes > LARGE_BYTES ? PHOTOS_MAX_BYTES : ROW_MAX_BYTES)
}

/** As much of a list as a phone can read again, the small ones first: older versions let it grow beyond that. */
export const readablePart = (list: string): string => splitForRow(list).readable

/** What a phone could not read again beside all that; nothing, if there is room for everything. */
export const unreadablePart = (list: string): string | undefined => splitForRow(list).rest

function splitForRow(list: string): { readable: string; rest?: string } {
  if (bytesOf(list) <= ROW_MAX_BYTES) return { readable: list }
  const items = listOf(parseJson(list)).map((item) => JSON.stringify(item))
  let left = ROW_MAX_BYTES
  const fitting = items
    .toSorted((one, other) => one.length - other.length)
    .filter((item) => {
      left -= bytesOf(item) + 1
      return left > 0
    })
  const listed = (isIn: boolean) => `[${items.filter((item) => fitting.includes(item) === isIn).join()}]`
  return { readable: listed(true), rest: listed(false) }
}
