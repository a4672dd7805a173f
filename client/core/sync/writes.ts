/** Writes that must survive a lost connection: each is kept on the device before anything is sent. */

import { newUuid } from '../platform/app'
import { quietly, singleFlight } from '../platform/jobs'
import { recordOf } from '../platform/outside'
import { isReadOnly, readOnlyGate } from '../request/access'
import { api } from '../request/api'
import { babyOf, currentBabyId, withBaby } from '../request/baby'
import { ApiError, unreadableAnswer } from '../request/errors'
import { localApply } from '../request/localApply'
import { connectLocalSide } from '../request/localSide'
import { serverNow } from '../request/serverClock'
import { countWrite, keepBaseOfQueued } from '../request/writeRules'
import { openDiaryOf } from '../session/diaryIdentity'
import { isLocalMode } from '../session/modes'
import { RecoveryError } from '../session/recovery'
import { getToken, isShownOtherFamily, isStillOpen } from '../session/token'
import { durableState } from '../storage/durable'
import { holdsOldDiary, lacksOwner } from '../storage/phoneState'
import { translate } from '../text/catalogue'
import { isDiaryPath } from './diaryPaths'
import { directWrite } from './direct'
import { drainRunning } from './drain'
import { isFutureWrite } from './future'
import {
  type Body,
  isCreationOf,
  methodOf,
  type OutboxItem,
  pathOf,
  targetId,
  targetOf,
  textsIn,
  touchedBy,
  touchedIds,
} from './items'
import { mergedIds } from './mergedIds'
import { writesBlocked } from './mergeJournal'
import { withUnseen } from './plans'
import { withBase } from './plansRead'
import {
  canWait,
  enqueueItem,
  isUnsent,
  leaveOldDiary,
  mayHoldEarlier,
  readQueue,
  restoreOutbox,
  takeUnsent,
} from './queue'
import { isDeleting, markDeleting, takenSince, unmarkDeleting } from './recent'
import { setSyncRedo } from './redo'
import { flushOutbox, keepQueue, requestOf, sendInTurn, sendNow, sendSoon } from './roads'
import { isGoneForGood, meetingOf, nameOf, removesEntry, revivedBy } from './subjects'
import { placedBy, placeInTurn, showInOrder } from './turns'
import { photoState } from './waitingPhotos'

export { flushOutbox, waitForDrain } from './roads'

connectLocalSide({
  photoState,
  uploadPhotos: async () => (await import('./photoQueue')).drainPhotoQueue(),
})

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
  // The entry would be a child's whom the open account doesn't have.
  if (isDiaryPath(to) && isShownOtherFamily()) throw blocked()
  if (!chat) {
    readOnlyGate(method, to, body)
    refuseFutureWrite(method, to, body)
  }
  countWrite(to)
  await ready()

  const path = method === 'DELETE' ? to : followMerge(method, to, body)
  const write: Write = { method, path, body, chat }
  if (!removesEntry(method, path)) return place(write, key)

  const target = targetId(method, path, body)
  const removal = place(write, key)
  removals.set(target, removal)
  try {
    await removal
  } finally {
    if (removals.get(target) === removal) removals.delete(target)
  }
}

let lastReady: Promise<unknown> = Promise.resolve()

/** Ends when it is known what waits and for whom, and no earlier write has to find that out any more. */
function ready(): Promise<void> {
  const earlier = lastReady
  const own = (async () => {
    try {
      await quietly(restoreOutbox)
      await knowDiary()
    } finally {
      await earlier
    }
  })()
  lastReady = quietly(() => own)
  return own
}

/** Deletions that this device may still refuse, by their entry. */
const removals = new Map<string, Promise<void>>()

const place = (write: Write, key: string | undefined) => placeInTurn(() => placeNow(write, key))

async function placeNow(write: Write, key: string | undefined): Promise<void> {
  // A diary may have begun to move while this was on its way, or a phone's store may have been read at last.
  refuseWhileBlocked()
  if (lacksOwner() || holdsOldDiary()) await placedBy(knowDiary())
  const { method, path, body, chat } = write
  if (!canWait(body)) throw new RecoveryError('native_database_row_size', translate('err.saveFailed'))
  const target = targetId(method, path, body)
  const { id, same, others, last } = relativesOf(write, key)

  const related = same ? [...others, same] : others
  const creation = related.find((item) => isCreationOf(item, target))
  // A store that can't be read may hold the entry, too: it has to hear of the deletion.
  const isUnknown =
    creation !== undefined && isUnsent(creation) && !drainRunning() && !durableState.isUnread()
  if (removesEntry(method, path) && isUnknown && isGoneForGood(path) && leavesNothing(target)) {
    const deletion = itemOf(write, id, undefined, undefined)
    const taking = takeUnsent(
      related.map((item) => item.id),
      deletion,
    )
    await placedBy(keepDeletion(target, taking.putBack))
    const shown = await showInOrder(() => localApply(withBaby(path), { method }))
    if (taking.isOnItsWay()) void flushOutbox()
    // The service never speaks of an entry that it hasn't heard of.
    else if (isDiaryPath(path) && !shown?.ok) setSyncRedo()
    return
  }

  const revived = revivedBy(method, path, body)
  for (const entry of revived) unmarkDeleting(entry)
  const unmark = removesEntry(method, path) ? markDeleting(target) : undefined
  const isEdit = !revived.includes(target) && method !== 'DELETE' && method !== 'PUT'
  if (isEdit && (isDeleting(target) || (last && removesEntry(methodOf(last), last.path)))) {
    const removal = removals.get(target)
    await quietly(() => removal)
    // Nobody misses an edit of an entry that is on its way out. One that has to stay takes it after all.
    return removal && !isDeleting(target) ? place(write, key) : undefined
  }

  // What replaces a write that may have arrived, or makes an entry anew that did, is no news to the service.
  const mayBeKnown = same?.sent || takenSince(0).includes(target)
  const meeting = same && meetingOf(write, { ...same, method: methodOf(same) }, same === last, key)
  const item = { ...itemOf(write, id, same, meeting), ...(mayBeKnown && { sent: true }) }
  const isDirect = directWrite(path) && (chat === true || !mayHoldEarlier())
  // What the queue is sending right now must not arrive after this.
  const isOvertaking = isDirect && same !== undefined && drainRunning()
  const isBehindSame = same !== undefined && item.id !== same.id
  try {
    if (others.length > 0 || isBehindSame || isOvertaking)
      await sendInTurn(item, isDirect, isBehindSame ? undefined : same)
    else if (isDirect) await sendNow(item, same)
    else await sendSoon(item, same)
  } catch (error) {
    // The entry stays, and takes edits again.
    unmark?.()
    throw error
  }
}

async function keepDeletion(target: string, putBack: () => void) {
  const unmark = markDeleting(target)
  try {
    await keepQueue()
  } catch (error) {
    // The entry stays, unless the family has signed out or made it anew meanwhile.
    if (isDeleting(target)) putBack()
    unmark()
    throw error
  }
}

/**
 * Whether an entry that was never sent can go as if it had never been: milk was poured into it from elsewhere, other
 * entries may name it, and a child has entries of its own.
 */
const leavesNothing = (id: string) =>
  readQueue().every((item) => {
    const touched = touchedIds(item)
    if (touched.includes(id)) return touched.length === 1 && item.body?.closeId === undefined
    return !textsIn(item.body).includes(id) && babyOf(item.path) !== id
  })

type Write = Pick<OutboxItem, 'path' | 'body' | 'chat'> & { method: string }

/** What waits already and has to do with a new write: its earlier version, and writes to the same entries. */
function relativesOf({ method, path, body }: Write, key: string | undefined) {
  const id = `${scopeOf(path)}|${key ?? nameOf(method, path, body)}`
  const touched = touchedBy(method, path, body)
  const queue = readQueue()
  // What counts by itself waits behind it, under the same name and more.
  const same = queue.findLast((item) => item.id === id || item.id.startsWith(`${id}|`))
  const others = queue.filter(
    (item) => item !== same && touchedIds(item).some((entry) => touched.includes(entry)),
  )
  const [own = ''] = touched
  return { id, same, others, last: queue.findLast((item) => touchedIds(item).includes(own)) }
}

/** The write as it waits: joined with its earlier version, in its place, or behind it under an id of its own. */
function itemOf(
  { method, path, body, chat }: Write,
  id: string,
  same: OutboxItem | undefined,
  meeting: ReturnType<typeof meetingOf> | undefined,
): OutboxItem {
  const nextBody =
    meeting === 'joins'
      ? { ...same?.body, ...body }
      : body && keepBaseOfQueued(same?.body, withUnseen(same?.body, withBase(path, body)))
  return {
    id: meeting === 'follows' ? `${id}|${newUuid()}` : (same?.id ?? id),
    method,
    path: withBaby(path),
    ...(nextBody && { body: nextBody }),
    ...(chat && { chat }),
  }
}

/** On a phone, what waits is kept under the name of its diary. A new account learns that from the service. */
async function knowDiary() {
  if (lacksOwner()) await askDiary()
  if (lacksOwner()) throw unreadableAnswer()
  await leaveOldDiary()
}

/** One question for all who write meanwhile. */
const askDiary = singleFlight(async () => {
  const session = getToken()
  const profile = recordOf(await api('/me', {}, { quick: true }))
  // The family may have gone over to another account meanwhile.
  if (isStillOpen(session)) openDiaryOf(profile)
})

function refuseWhileBlocked() {
  if (writesBlocked()) throw blocked()
}

const blocked = () => new ApiError(423, translate('err.server'))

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

/** Takes up a write again that was made outside the page, such as on the home screen. */
export async function replayWrite(written: OutboxItem, withEdits = false): Promise<void> {
  refuseWhileBlocked()
  const item = { ...written, path: followMerge(methodOf(written), written.path, written.body) }
  if (isReadOnly() || readQueue().some(({ id }) => id === item.id)) return
  enqueueItem(item, withEdits)
  await keepQueue()
  await localApply(item.path, requestOf(item))
  if (!withEdits) return
  const edits = readQueue().filter((other) => other.method === 'PATCH' && targetOf(other) === targetOf(item))
  for (const edit of edits) await localApply(edit.path, requestOf(edit))
}
