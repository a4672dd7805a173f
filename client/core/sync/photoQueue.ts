/**
 * New photos of the diary, on their way from this phone to the service. They wait here until they have arrived,
 * so that an entry can be written without a connection; it follows its photos.
 */

import { newUuid } from '../platform/app'
import { quietly, singleFlight } from '../platform/jobs'
import { parseJson, recordOf } from '../platform/outside'
import { DAY_MS } from '../platform/spans'
import { partsOf } from '../reports/failures'
import { reportFault } from '../reports/faults'
import { ApiError, NetError } from '../request/errors'
import { getMode } from '../session/modes'
import { hasLocalDiary } from '../storage/diary'
import { durableState } from '../storage/durable'
import { checkOutboxOwner, flushDurableState } from '../storage/phoneState'
import {
  cachePhotoCopy,
  clearLocalPhotos,
  clearPhotoCache,
  delLocalPhoto,
  isUnreadable,
  readLocalPhoto,
  writeLocalPhoto,
} from '../storage/photoFiles'
import { forgetPhotoUrl, photoQueueActive } from '../storage/photos'
import { saved } from '../storage/saved'
import { translate } from '../text/catalogue'
import { writesBlocked } from './mergeJournal'
import { isNamedByWaiting } from './outbox'
import { backoffMs, LONGEST_PAUSE_MS, outcomeOf } from './outcome'
import { isOutOfReach, postPhoto } from './photoUpload'
import { uploadPrints } from './prints'
import {
  droppedPhotos,
  isPhotoQueued,
  queuedPhotos,
  writeDroppedPhotos,
  writeQueuedPhotos,
} from './waitingPhotos'

const FAILURES = 'nuvika:photos.failures'
/** The makers hear of a photo that fails so often. */
const HELD_AFTER_FAILURES = 3
const DROPPED_MAX = 50
/** When the service first failed over a photo, and how often since: its entry must not wait for ever. */
const ILL = 'nuvika:photos.ill'
const GIVEN_UP_AFTER = { tries: 10, ms: 3 * DAY_MS }

const pathOf = (id: string) => `/photos/${encodeURIComponent(id)}`
const placeOf = (id: string) => `POST /photos/${id}`

/** Resolves with the photo's id once it is safe: on this phone, or with the service. */
export async function savePhoto(photo: Blob, known?: string, token?: string): Promise<string> {
  if (writesBlocked() && !known && !token) throw new ApiError(423, translate('err.server'))
  const id = known ?? newUuid()
  if (known || !photoQueueActive()) {
    await postPhoto(pathOf(id), photo, token)
    return id
  }
  try {
    await saved(async () => {
      await writeLocalPhoto(id, photo)
      enqueuePhotos([id])
      await flushDurableState()
    })
    return id
  } catch (error) {
    await quietly(() => settle(id))
    await quietly(() => delLocalPhoto(id))
    throw error
  }
}

/** Uploads photos that are on this phone, after those that wait already. */
export function enqueuePhotos(ids: readonly string[]): void {
  writeQueuedPhotos([...new Set([...queuedPhotos(), ...ids])])
  void quietly(drainPhotoQueue)
}

// ---- Sending ----

/** When a photo that failed is tried again; a start forgets it. */
const pauses = new Map<string, { tries: number; next: number }>()

/** A pause longer than any means that the clock was set back since. */
function isDue(id: string): boolean {
  const left = (pauses.get(id)?.next ?? 0) - Date.now()
  return left <= 0 || left > LONGEST_PAUSE_MS
}

/** Sends what is due. Fails when the service is out of reach. */
export const drainPhotoQueue = singleFlight(async (): Promise<void> => {
  if (getMode() !== 'cloud') return
  await flushDurableState()
  await clearArrived()
  for (const id of queuedPhotos()) {
    await flushDurableState()
    checkOutboxOwner()
    // After a sign-out it is nobody's any more.
    if (isPhotoQueued(id) && isDue(id) && !(await deliver(id))) return
  }
  void quietly(uploadPrints)
})

/** Answers whether the way to the service is open. */
async function deliver(id: string): Promise<boolean> {
  // It was put in line again, as by a store that took its note at the second try.
  if (delivered.has(id)) {
    await settleArrived(id)
    return true
  }
  let photo: Blob | null
  try {
    photo = await readLocalPhoto(id)
  } catch (error) {
    const { code } = partsOf(error)
    if (isUnreadable(error)) drop(id, String(code))
    else postpone(id, String(code ?? 'unreadable'))
    return true
  }
  if (!photo) {
    // The service would refuse an entry for the sake of a photo that nobody has.
    if (isNamedByWaiting(id)) drop(id, 'missing')
    else settle(id)
    return true
  }
  try {
    await postPhoto(pathOf(id), photo)
  } catch (error) {
    return settleFailure(id, error)
  }
  if (isPhotoQueued(id)) await quietly(() => cachePhotoCopy(id, photo))
  delivered.add(id)
  await settleArrived(id)
  return true
}

/** What the service has taken in this run. */
const delivered = new Set<string>()

async function settleArrived(id: string) {
  settle(id)
  arrived.add(id)
  await quietly(clearArrived)
}

/** Photos that the service has, and whose files may still be here. */
const arrived = new Set<string>()

/** A file goes only when the phone has noted that its photo waits no longer: one that waits without a file is lost. */
async function clearArrived() {
  if (arrived.size === 0) return
  await flushDurableState()
  // A phone's store that hasn't been read may still say that they wait.
  if (durableState.isUnread()) return
  for (const id of arrived) {
    await quietly(() => delLocalPhoto(id))
    forgetPhotoUrl(id)
    arrived.delete(id)
  }
}

function settle(id: string) {
  for (const notes of [FAILURES, ILL]) {
    const { [id]: _, ...others } = notesIn(notes)
    durableState.setItem(notes, JSON.stringify(others))
  }
  pauses.delete(id)
  forgetPhotoUrl(id)
  writeQueuedPhotos(queuedPhotos().filter((other) => other !== id))
}

function settleFailure(id: string, error: unknown): boolean {
  if (isOutOfReach(error)) countFailure(id, error instanceof NetError ? 'network' : partsOf(error).status)
  if (!(error instanceof ApiError)) throw error
  const outcome = outcomeOf(error.status, error.code)
  if (outcome === 'stop') return false
  // It would say the same again, or has said for days that it can't.
  if (outcome !== 'retry' || isHopeless(id)) drop(id, String(error.status))
  else postpone(id, String(error.status))
  return true
}

const notesIn = (key: string) => recordOf(parseJson(durableState.getItem(key)))

function isHopeless(id: string): boolean {
  const notes = notesIn(ILL)
  const known = recordOf(notes[id])
  const now = Date.now()
  const since = Math.min(Number(known.since) || now, now)
  const tries = (Number(known.tries) || 0) + 1
  durableState.setItem(ILL, JSON.stringify({ ...notes, [id]: { since, tries } }))
  // A clock that was set ahead makes no days.
  return tries >= GIVEN_UP_AFTER.tries && now - since >= GIVEN_UP_AFTER.ms
}

function countFailure(id: string, reason: unknown) {
  const failures = notesIn(FAILURES)
  const count = (Number(failures[id]) || 0) + 1
  durableState.setItem(FAILURES, JSON.stringify({ ...failures, [id]: count }))
  if (count !== HELD_AFTER_FAILURES) return
  reportFault('held', { message: `загрузка фото не проходит после повторов: ${reason}`, place: placeOf(id) })
}

function postpone(id: string, reason: string) {
  const tries = (pauses.get(id)?.tries ?? 0) + 1
  pauses.set(id, { tries, next: Date.now() + backoffMs(tries) })
  reportFault('held', { message: reason, place: placeOf(id) })
}

/** The photo stays on this phone, and its entry goes without it. */
function drop(id: string, reason: string) {
  reportFault('dropped', { message: reason, place: placeOf(id) })
  const dropped = [...droppedPhotos().filter((other) => other !== id), id]
  // An entry that still waits must be told.
  const isKept = (other: string, index: number) =>
    index >= dropped.length - DROPPED_MAX || isNamedByWaiting(other)
  writeDroppedPhotos(dropped.filter(isKept))
  settle(id)
}

// ---- The end of a session ----

/** Leaves no photo of the account on this phone. */
export async function dropPhotoQueue(): Promise<void> {
  const waiting = queuedPhotos()
  for (const id of waiting) reportFault('dropped', { message: 'logout', place: placeOf(id) })
  await quietly(() => writeQueuedPhotos([]))
  for (const notes of [FAILURES, ILL]) await quietly(() => durableState.removeItem(notes))
  // A diary that exists nowhere else keeps its own.
  const isCopy = photoQueueActive() && (await quietly(hasLocalDiary)) === false
  if (isCopy) await quietly(clearLocalPhotos)
  else for (const id of waiting) await quietly(() => delLocalPhoto(id))
  await clearPhotoCache()
}
