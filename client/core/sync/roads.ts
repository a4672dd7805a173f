/** The ways from the family to the service. Whichever a write takes, it is in the queue first. */

import { pause, quietly } from '../platform/jobs'
import { partsOf } from '../reports/failures'
import { reportError } from '../reports/faults'
import { api } from '../request/api'
import { ApiError } from '../request/errors'
import { localApply } from '../request/localApply'
import { isStrangersAnswer, mayBeOnline, maybeDelivered, refusalOf } from '../request/refusals'
import { undoLocalWrite } from '../request/undo'
import { getToken, isStillOpen } from '../session/token'
import { saved } from '../storage/saved'
import { drainSettled, settleDone, startDrain } from './drain'
import { methodOf, type OutboxItem } from './items'
import { withoutBase } from './plansRead'
import {
  isUnchanged,
  markItem,
  markUnsure,
  mayHoldEarlier,
  queueKept,
  restoreOutbox,
  unqueueItem,
  upsertItem,
} from './queue'
import { inFlight, outboxSender } from './sender'
import { placedBy, sendInOrder } from './turns'

const VERDICT_WAIT_MS = 4_000
const READ_AGAIN_AFTER_MS = 5_000

export function requestOf(item: OutboxItem): RequestInit {
  const body = withoutBase(item.path, item.body)
  return { method: methodOf(item), ...(body && { body: JSON.stringify(body) }) }
}

/** Ends when this device has kept the queue. */
export const keepQueue = () => saved(queueKept)

/** Keeps the queue and shows the write in the diary here, unless the family has signed out meanwhile. */
async function keepAndShow(item: OutboxItem, replaced?: OutboxItem): Promise<Response | undefined> {
  const session = getToken()
  await placedBy(keepOrTakeBack(item, replaced))
  return isStillOpen(session) ? localApply(item.path, requestOf(item)) : undefined
}

async function keepOrTakeBack(item: OutboxItem, replaced: OutboxItem | undefined) {
  const unmark = markUnsure(item)
  try {
    await keepQueue()
  } catch (error) {
    // The family hears that it wasn't saved: it must neither be sent nor show up here later.
    unqueueItem(item, replaced, 'not-kept')
    throw error
  } finally {
    unmark()
  }
}

/** Waits behind earlier writes to the same entries. */
export async function sendInTurn(item: OutboxItem, isDirect: boolean, replaced?: OutboxItem) {
  if (!isDirect) return sendSoon(item, replaced)
  upsertItem(item, replaced)
  await keepAndShow(item, replaced)
  await Promise.race([flushOutbox(), pause(VERDICT_WAIT_MS)])
}

/** Shows the write on this device, and lets the queue bring it to the service. */
export async function sendSoon(item: OutboxItem, replaced: OutboxItem | undefined) {
  upsertItem(item, replaced)
  const refusal = await refusalOf(await keepAndShow(item, replaced))
  if (refusal) {
    // It has left nothing in the diary: what stands there under its id came earlier, and stays.
    unqueueItem(item, replaced, 'local-refused')
    throw refusal
  }
  void flushOutbox()
}

/** Sends the write at once; without an answer it stays in the queue, if the phone could keep that. */
export async function sendNow(waiting: OutboxItem, replaced: OutboxItem | undefined) {
  const item = { ...waiting, sent: true }
  upsertItem(item, replaced)
  const earlier = inFlight.get(item.id)
  const keeping = keepQueue().catch((error: unknown) => error)
  const sending = (async () => {
    const unkept = await keeping
    const isSettled = earlier && (await earlier.catch(() => true))
    const isTaken = await sendInOrder(item.id, () =>
      askForVerdict(item, isSettled ? undefined : replaced, waiting.sent),
    )
    if (unkept && !isTaken) {
      await takeBack(item, replaced, 'not-kept')
      throw unkept
    }
    return isTaken
  })()
  inFlight.set(item.id, sending)
  void placedBy(keeping.then((unkept) => unkept && quietly(() => sending)))
  try {
    await sending
  } finally {
    if (inFlight.get(item.id) === sending) inFlight.delete(item.id)
  }
}

/** Answers whether the service took the write; fails when it refused. */
async function askForVerdict(
  item: OutboxItem,
  replaced: OutboxItem | undefined,
  mayBeKnown = false,
): Promise<boolean> {
  // A newer version goes in its place.
  if (!isUnchanged(item)) return false
  const request = requestOf(item)
  await localApply(item.path, request)
  const wasOnline = mayBeOnline()
  try {
    await api(item.path, request, { applied: true, quick: true, chat: item.chat })
    settleDone(item)
    return true
  } catch (error) {
    if (error instanceof ApiError && !isStrangersAnswer(error)) {
      await takeBack(item, replaced, 'settled')
      throw error
    }
    if (!mayBeKnown && !isStrangersAnswer(error) && !maybeDelivered(error, wasOnline))
      markItem(item, { sent: undefined })
    return false
  }
}

/** A refused write leaves the queue and this device's diary; what it had replaced waits again. */
async function takeBack(item: OutboxItem, replaced: OutboxItem | undefined, reason: string) {
  unqueueItem(item, replaced, reason)
  await undoLocalWrite(item.path, requestOf(item))
}

let nextTry: ReturnType<typeof setTimeout> | undefined

/** Sends what waits; ends with that run, and never fails. */
export async function flushOutbox(): Promise<void> {
  await quietly(restoreOutbox)
  if (mayHoldEarlier()) {
    clearTimeout(nextTry)
    nextTry = setTimeout(flushOutbox, READ_AGAIN_AFTER_MS)
    return
  }
  try {
    await startDrain(outboxSender)
  } catch (error) {
    if (typeof partsOf(error).code !== 'string') reportError('rejection', error)
  }
}

/** Waits until what waits now has been tried, but not for longer. Fails when the running try fails. */
export const waitForDrain = (limitMs: number): Promise<void> =>
  Promise.race([drainSettled().then(flushOutbox), pause(limitMs)])
