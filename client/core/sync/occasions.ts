/** The moments at which waiting writes are sent, known without loading what sends them. */

import { isNative } from '../platform/app'
import { quietly } from '../platform/jobs'
import { watchNetwork } from '../request/hosts'
import { durableState } from '../storage/durable'
import { LATE_EDITS, MERGED, PHOTOS, QUEUE, REVISION, SHELF, UNCONFIRMED } from '../storage/queueKeys'

const CALM_AFTER_MS = 5_000
const SECOND_COPY = 'nuvika-queue'
const EMPTY = [null, '[]', '{}']

const isQueued = (key: string) => !EMPTY.includes(durableState.getItem(key))

/** Differs after every change of the queue. */
export const queueRevision = () => [REVISION, UNCONFIRMED].map(durableState.getItem).join()

/** Whether anything waits to be sent. A store that can't be read yet may hold something. */
export const isAnythingQueued = () =>
  durableState.isUnread() || [QUEUE, SHELF, UNCONFIRMED, PHOTOS].some(isQueued)

/** Sends what waits, if anything does. Never fails. */
export async function sendWaiting(): Promise<void> {
  if (!isAnythingQueued()) return
  await quietly(async () => (await import('./writes')).flushOutbox())
  await sendPhotos()
}

const photoQueue = () => import('./photoQueue')

/** Sends photos that no waiting write has brought along. Answers whether none is left. */
export async function sendPhotos(): Promise<boolean> {
  if (isQueued(PHOTOS)) await quietly(async () => (await photoQueue()).drainPhotoQueue())
  return !isQueued(PHOTOS)
}

/** Sends what waits whenever the connection or the family comes back. */
export function startSending(): void {
  watchNetwork(sendWaiting)
  document.addEventListener('visibilitychange', () => {
    if (!document.hidden) void sendWaiting()
  })
  if (isNative()) return
  setTimeout(async () => {
    await quietly(restoreLost)
    await sendWaiting()
  }, CALM_AFTER_MS)
}

/** A browser may have lost its page storage, and with it the sight of what waits. */
async function restoreLost() {
  const databases = await indexedDB.databases()
  if (!databases.some(({ name }) => name === SECOND_COPY)) return undefined
  const outbox = await import('./outbox')
  await outbox.restoreOutbox()
  return outbox
}

/** The same before a sign-out: page storage may also be late to tell what another open page has just written. */
export const findLost = async () => (await restoreLost())?.followOtherPages()

/**
 * At a sign-out: what this family wrote must never be sent for the next one. `isGivenUp`: it knows that something may
 * still wait in a store that can't be read.
 */
export async function forgetWaiting(isGivenUp: boolean): Promise<void> {
  // First, while the queue still knows them.
  if (isNative()) await quietly(async () => (await photoQueue()).dropPhotoQueue())
  try {
    const { leaveOutbox } = await import('./outbox')
    await leaveOutbox(isGivenUp)
  } catch {
    // Without a connection a browser may lack the code that does it well. The newest list counts, and this one is empty.
    for (const key of [QUEUE, SHELF, UNCONFIRMED, LATE_EDITS, MERGED]) durableState.removeItem(key)
    durableState.setItem(REVISION, String(Number(durableState.getItem(REVISION)) + 1))
  }
}
