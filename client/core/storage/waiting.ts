import { parseJson } from '../platform/outside'
import { RecoveryError } from '../session/recovery'

/** The values in which writes wait: two lists, and the shelf with a list for each child. */
const LIST_KEYS = ['nuvika:queue', 'nuvika:photos.out']
const SHELF_KEY = 'nuvika:queue.shelf'

type Shelf = Record<string, unknown[]>

const isShelf = (value: unknown): value is Shelf =>
  typeof value === 'object' &&
  value !== null &&
  !Array.isArray(value) &&
  Object.values(value).every(Array.isArray)

/** Whether anything in this value still has to be sent. */
export function holdsWaiting(key: string, text: string): boolean {
  if (key !== SHELF_KEY && !LIST_KEYS.includes(key)) return false
  const value = parseJson(text)
  const lists = Array.isArray(value) ? [value] : isShelf(value) ? Object.values(value) : []
  return lists.some((list) => list.length > 0)
}

/** Fails when a stored value is not what the queue can read. */
export function checkWaiting(key: string, text: string): void {
  const isSound = LIST_KEYS.includes(key)
    ? Array.isArray(parseJson(text))
    : key !== SHELF_KEY || isShelf(parseJson(text))
  if (!isSound) throw new RecoveryError('outbox_invalid', 'Invalid durable outbox')
}

/** An older value with what was added to it elsewhere since; values in which nothing waits are replaced. */
export function joinWaiting(key: string, older: string | undefined, newer: string): string {
  const [before, after] = [parseJson(older ?? ''), parseJson(newer)]
  if (LIST_KEYS.includes(key) && Array.isArray(before) && Array.isArray(after)) {
    return JSON.stringify(joinLists(before, after))
  }
  if (key !== SHELF_KEY || !isShelf(before) || !isShelf(after)) return newer
  const joined = { ...before }
  for (const [child, items] of Object.entries(after)) joined[child] = joinLists(before[child] ?? [], items)
  return JSON.stringify(joined)
}

/** Two writes to the same thing both count: the later one queues behind under an id of its own. */
function joinLists(older: unknown[], newer: unknown[]): unknown[] {
  const joined = [...older]
  for (const item of newer) {
    let placed = item
    let taken = joined.find((each) => idOf(each) === idOf(placed))
    while (taken !== undefined && JSON.stringify(taken) !== JSON.stringify(placed)) {
      placed = Object.assign({}, placed, { id: `${String(idOf(placed))}|later` })
      taken = joined.find((each) => idOf(each) === idOf(placed))
    }
    if (taken === undefined) joined.push(placed)
  }
  return joined
}

/** A photo waits as its bare id, a write as a record. */
const idOf = (item: unknown): unknown =>
  typeof item === 'object' && item !== null ? Reflect.get(item, 'id') : item
