/** The queue of writes, as other rooms see it. */

import { quietly } from '../platform/jobs'
import { forgetDiaryIdentity } from '../session/diaryIdentity'
import { clearDurableOutbox } from '../storage/phoneState'
import { isEditItem, touchedIds } from './items'
import { forgetPlansRead } from './plansRead'
import { clearQueue, queueKept, readQueue, readShelf, reportGivenUp } from './queue'
import { editedSince, forgetRecent } from './recent'

export { drainRunning, drainSettled } from './drain'
export type { OutboxItem } from './items'
export { setOutboxLog } from './log'
export {
  canWait,
  followOtherPages,
  hasPending,
  isUnsure,
  oldestQueuedAt,
  readQueue,
  readShelf,
  restoreOutbox,
} from './queue'

/** Entries whose newest version is on this device: those with waiting edits, and those edited since a time. */
export const pendingEditIds = (since = Number.POSITIVE_INFINITY): Set<string> =>
  new Set([...readQueue().filter(isEditItem).flatMap(touchedIds), ...editedSince(since)])

/** Whether a write that waits says this anywhere, such as the id of a photo. */
export const isNamedByWaiting = (text: string): boolean =>
  [...readQueue(), ...Object.values(readShelf()).flat()].some(({ body }) =>
    JSON.stringify(body ?? null).includes(text),
  )

export function clearOutbox(): void {
  forgetPlansRead()
  forgetRecent()
  clearQueue()
}

/** At a sign-out: what the family didn't wait for is given up, and the makers learn of it. */
export function dropQueueOnLogout(): void {
  reportGivenUp('logout')
  clearOutbox()
}

/** Leaves nothing of the family that signs out in any of the queue's places; what can't be read only if it gives that up. */
export async function leaveOutbox(isGivenUp: boolean): Promise<void> {
  // First, while there is still something to tell of.
  await quietly(dropQueueOnLogout)
  await quietly(() => clearDurableOutbox(isGivenUp))
  await quietly(queueKept)
  forgetDiaryIdentity()
}
