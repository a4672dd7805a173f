/** The queue as it is kept, and as page storage has it: a phone has a store of its own in that place. */

import { parseJson, recordOf } from '../platform/outside'
import { safeGet, safeRemove, safeSet } from '../platform/storage'
import { durableState } from '../storage/durable'
import { QUEUE, QUEUED_AT, REVISION, SHELF } from '../storage/queueKeys'
import type { OutboxItem } from './items'
import type { Shadow, Shelf, Stored } from './shadow'

/** The writes that wait, oldest first, and those put aside for a child whom the service doesn't know yet. */
export type Waiting = { q: OutboxItem[]; shelf: Shelf }
/** Answers the same when there is nothing to change. */
export type Change = (waiting: Waiting) => Waiting

/** With its revision, and when each write was queued, in ms. */
export type Kept = Required<Shadow>
export type Made = { change: Change; now: number }

export function applied(kept: Kept, { change, now }: Made): Kept {
  const { rev, q, shelf, at } = kept
  const waiting = { q, shelf }
  const next = change(waiting)
  if (next === waiting) return kept
  const times = next.q.map(({ id }) => [id, at[id] ?? now] as const)
  return { ...next, rev: Math.floor(rev) + 1, at: Object.fromEntries(times) }
}

/** The newest queue, whoever has written it: older builds write to page storage first. */
export function newest(known: Stored, pageRev = revision(), page = readPage): Kept {
  if (Array.isArray(known)) {
    const kept = page()
    return { ...kept, q: [...known, ...kept.q.filter(({ id }) => !known.some((item) => item.id === id))] }
  }
  if (!known || known.rev < pageRev) return page()
  const { rev, shelf, at } = known
  const q = itemsIn(known.q)
  return shelf && at ? { rev, q, shelf: shelfIn(shelf), at } : { ...page(), rev, q }
}

const isItem = (item: unknown): item is OutboxItem =>
  typeof Object(item).id === 'string' && typeof Object(item).path === 'string'
export const itemsIn = (value: unknown) => (Array.isArray(value) ? value.filter(isItem) : [])

export function shelfIn(value: unknown): Shelf {
  const lists = Object.entries(recordOf(value))
  return lists.every(([, items]) => Array.isArray(items))
    ? Object.fromEntries(lists.map(([baby, items]) => [baby, itemsIn(items)]))
    : {}
}

export const timesIn = (value: unknown): Record<string, number> =>
  Object.fromEntries(Object.entries(recordOf(value)).map(([id, time]) => [id, Number(time) || 0]))

export const stored = (key: string) => parseJson(durableState.getItem(key))
export const revision = () => Number(durableState.getItem(REVISION)) || 0

export const readPage = (): Kept => ({
  rev: revision(),
  q: itemsIn(stored(QUEUE)),
  shelf: shelfIn(stored(SHELF)),
  at: timesIn(stored(QUEUED_AT)),
})

/** Answers whether the next start will find it there. */
export function writePage({ rev, q, shelf, at }: Kept): boolean {
  const isKept = durableState.setItem(QUEUE, JSON.stringify(q))
  durableState.setItem(QUEUED_AT, JSON.stringify(at))
  if (Object.keys(shelf).length > 0) durableState.setItem(SHELF, JSON.stringify(shelf))
  else if (durableState.getItem(SHELF) !== null) durableState.removeItem(SHELF)
  // What page storage has no room for is in the database alone, and the next start must see that it is newer.
  return isKept && durableState.setItem(REVISION, String(rev))
}

/** Whether the diary had to be fetched anew was noted in page storage alone. */
export const isEmptied = (pageRev: number, copy: Stored) =>
  pageRev === 0 && copy !== undefined && !Array.isArray(copy)

/**
 * Writes to page storage all or nothing, and answers whether there was room: a part of it, or what this page alone
 * remembers, would mislead the other pages and the next start.
 */
export function writeForAll({ rev, q, shelf, at }: Kept): boolean {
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
