/** Writes that must survive a lost connection: each is kept on the device before anything is sent. */
import { newUuid } from '../platform/app'
import { quietly } from '../platform/jobs'
import { partsOf } from '../reports/failures'
import { reportError } from '../reports/faults'
import { isReadOnly, readOnlyGate } from '../request/access'
import { api } from '../request/api'
import { currentBabyId, withBaby } from '../request/baby'
import { ApiError } from '../request/errors'
import { localApply } from '../request/localApply'
import { maybeDelivered, refusalOf, successError } from '../request/refusals'
import { serverNow } from '../request/serverClock'
import { undoLocalWrite } from '../request/undo'
import { countWrite, keepBaseOfQueued, reopensEntry } from '../request/writeRules'
import { diaryIdentity, openDiaryOf } from '../session/diaryIdentity'
import { isLocalMode } from '../session/modes'
import { durableAvailable, flushDurableState } from '../storage/durable'
import { translate } from '../text/catalogue'
import { directWrite } from './direct'
import { drainRunning, drainSettled, noteDone, startDrain } from './drain'
import { isFutureWrite } from './future'
import {
  type Body,
  isCreationOf,
  methodOf,
  type OutboxItem,
  pathOf,
  targetId,
  targetOf,
  touchedBy,
  touchedIds,
} from './items'
import { writesBlocked } from './mergeJournal'
import { mergedIds } from './openEntries'
import {
  clearSentMark,
  enqueueItem,
  isUnchanged,
  readQueue,
  restoreOutbox,
  settleItem,
  takeItem,
  upsertItem,
} from './queue'
import { isDeleting, markDeleting, unmarkDeleting } from './recent'
import { inFlight, outboxSender } from './sender'

const VERDICT_WAIT_MS = 4_000

export type WriteOptions = {
  /** `POST` when absent. */
  method?: string
  body?: Body
  /** Writes with the same key replace each other while they wait. */
  key?: string
  /** Speak as the support chat does. */
  chat?: boolean
}

/** Resolves once the write is safe: on its way, or accepted. Rejects when it is refused. */
export async function apiWrite(
  to: string,
  { method = 'POST', body, key, chat }: WriteOptions = {},
): Promise<void> {
  refuseWhileBlocked()
  if (!chat) {
    readOnlyGate(method, to, body)
    refuseFutureWrite(method, to, body)
  }
  countWrite(to)
  await quietly(restoreOutbox)
  await knowDiary()

  const path = method === 'DELETE' ? to : followMerge(method, to, body)
  const target = targetId(method, path, body)
  const touched = touchedBy(method, path, body)
  const id = `${scopeOf(path)}|${key ?? entryOf(method, path, body)}`
  const queue = readQueue()
  const same = queue.find((item) => item.id === id)
  const others = queue.filter(
    (item) => item !== same && touchedIds(item).some((entry) => touched.includes(entry)),
  )
  const isCreation = method === 'POST' && body?.id === target

  const related = same ? [...others, same] : others
  const creation = related.find((item) => isCreationOf(item, target))
  if (removesEntry(method, path) && creation && !creation.sent && !drainRunning()) {
    for (const item of related) takeItem(item.id, 'delete-unsent')
    markDeleting(target)
    await flushDurableState()
    await localApply(withBaby(path), { method })
    return
  }

  if (isCreation) unmarkDeleting(target)
  if (removesEntry(method, path)) markDeleting(target)
  const last = queue.findLast((item) => targetOf(item) === target)
  const isEdit = !isCreation && method !== 'DELETE' && method !== 'PUT'
  // Nobody misses an edit of an entry that is on its way out.
  if (isEdit && (isDeleting(target) || (last && removesEntry(methodOf(last), last.path)))) return

  const isRepeatedEdit = method === 'PATCH' && same?.method === 'PATCH'
  const isMerged =
    isRepeatedEdit && same === last && !reopensEntry(same.body ?? {}) && !reopensEntry(body ?? {})
  const nextBody = isMerged ? { ...same.body, ...body } : body && keepBaseOfQueued(same?.body, body)
  const item: OutboxItem = {
    id: isRepeatedEdit && !isMerged ? `${id}|${newUuid()}` : id,
    method,
    path: withBaby(path),
    ...(nextBody && { body: nextBody }),
    ...(chat && { chat }),
    // What replaces a write that may have arrived may have arrived itself.
    ...(same?.sent && { sent: true }),
  }

  const isDirect = directWrite(path)
  // What the queue is sending right now must not arrive after this.
  const isOvertaking = isDirect && same !== undefined && drainRunning()
  if (others.length > 0 || (isRepeatedEdit && !isMerged) || isOvertaking) await sendInTurn(item, isDirect)
  else if (isDirect) await sendNow(item, same)
  else await sendSoon(item, same)
}

/** On a phone, what waits is kept under the name of its diary. A new account learns that from the service. */
async function knowDiary() {
  if (!durableAvailable() || diaryIdentity()) return
  await quietly(async () => openDiaryOf(await api<{ spaceId?: unknown }>('/me', {}, { quick: true })))
}

function refuseWhileBlocked() {
  if (writesBlocked()) throw new ApiError(423, translate('err.server'))
}

export function refuseFutureWrite(method: string, path: string, body: Body | undefined): void {
  if (isLocalMode() || !isFutureWrite(method, path, body, serverNow())) return
  throw new ApiError(400, translate('err.future'), false, 'err.future')
}

/** Edits of an entry that the service added to another one go to that one. */
function followMerge(method: string, path: string, body: Body | undefined): string {
  const target = targetId(method, path, body)
  const merged = mergedIds.get(target)
  return merged ? path.replace(`/${target}`, () => `/${merged}`) : path
}

const scopeOf = (path: string) => (pathOf(path) === '/me/prefs' ? '-' : (currentBabyId() ?? '-'))

function entryOf(method: string, path: string, body: Body | undefined): string {
  const named = [body?.id, body?.closeId].find((id) => typeof id === 'string')
  if (pathOf(path) === '/stash/unmerge' && body?.id) return `unmerge:${body.id}`
  return typeof named === 'string' ? named : `${method} ${path}`
}

/** A plan goes under its child's id: without the plan the child is still there. */
const removesEntry = (method: string, path: string) => method === 'DELETE' && !/^\/[a-z]+-plans\//.test(path)

const requestOf = ({ body, ...item }: OutboxItem): RequestInit => ({
  method: methodOf(item),
  ...(body && { body: JSON.stringify(body) }),
})

/** Waits behind earlier writes to the same entries. */
async function sendInTurn(item: OutboxItem, isDirect: boolean) {
  upsertItem(item)
  await flushDurableState()
  await localApply(item.path, requestOf(item))
  const sent = flushOutbox()
  if (isDirect) await Promise.race([sent, pause(VERDICT_WAIT_MS)])
}

/** Shows the write on this device, and lets the queue bring it to the service. */
async function sendSoon(item: OutboxItem, replaced: OutboxItem | undefined) {
  upsertItem(item)
  await flushDurableState()
  const refusal = await refusalOf(await localApply(item.path, requestOf(item)))
  if (refusal) {
    takeItem(item.id, 'local-refused')
    await undo(item, replaced)
    throw refusal
  }
  void flushOutbox()
}

/** Sends the write at once; without an answer it stays in the queue. */
async function sendNow(waiting: OutboxItem, replaced: OutboxItem | undefined) {
  const item = { ...waiting, sent: true }
  upsertItem(item)
  const earlier = inFlight.get(item.id)
  const sending = (async () => {
    await flushDurableState()
    await quietly(() => earlier)
    await askForVerdict(item, replaced)
  })()
  inFlight.set(item.id, sending)
  try {
    await sending
  } finally {
    if (inFlight.get(item.id) === sending) inFlight.delete(item.id)
  }
}

async function askForVerdict(item: OutboxItem, replaced: OutboxItem | undefined) {
  // A newer version goes in its place.
  if (!isUnchanged(item)) return
  const request = requestOf(item)
  await localApply(item.path, request)
  try {
    await api(item.path, request, { applied: true, quick: true, chat: item.chat })
    settleItem(item)
    noteDone(item)
  } catch (error) {
    if (error instanceof ApiError && !successError(error)) {
      settleItem(item)
      await undo(item, replaced)
      throw error
    }
    const isNowhere = !replaced?.sent && !successError(error) && !maybeDelivered(error)
    if (isNowhere) clearSentMark(item)
  }
}

async function undo(item: OutboxItem, replaced: OutboxItem | undefined) {
  // Unless something newer has taken the place.
  if (replaced) enqueueItem(replaced)
  await undoLocalWrite(item.path, requestOf(item))
}

/** Takes up a write again that was made outside the page, such as on the home screen. */
export async function replayWrite(item: OutboxItem, withEdits = false): Promise<void> {
  refuseWhileBlocked()
  if (isReadOnly() || readQueue().some(({ id }) => id === item.id)) return
  enqueueItem(item, withEdits)
  await flushDurableState()
  await localApply(item.path, requestOf(item))
  if (!withEdits) return
  const edits = readQueue().filter((other) => other.method === 'PATCH' && targetOf(other) === targetOf(item))
  for (const edit of edits) await localApply(edit.path, requestOf(edit))
}

/** Sends what waits; ends with that run, and never fails. */
export async function flushOutbox(): Promise<void> {
  await quietly(restoreOutbox)
  try {
    await startDrain(outboxSender)
  } catch (error) {
    if (typeof partsOf(error).code !== 'string') reportError('rejection', error)
  }
}

/** Waits until what waits now has been tried, but not for longer. Fails when the running try fails. */
export const waitForDrain = (limitMs: number): Promise<void> =>
  Promise.race([drainSettled().then(flushOutbox), pause(limitMs)])

const pause = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))
