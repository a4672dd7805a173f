/** What the app keeps of a family on this device: how it is sent, taken along to another account, and cleared away. */

import { inTime, quietly, tryAll } from '../../../core/platform/jobs'
import { safeKeys } from '../../../core/platform/storage'
import {
  clearNotifications,
  dropCaches,
  endSession,
  forgetAccount,
  sendBeforeEnd,
} from '../../../core/session/ending'
import { CHOICE_KEYS, FAMILY_KEYS, forgetKeys } from '../../../core/session/traces'
import { forgetSharedFiles } from '../../../core/storage/files'
import { readQueue, readShelf } from '../../../core/sync/outbox'
import { resetColoringCache } from '../colouring/readiness'
import {
  forgetAllUnsent,
  handOverUnsent,
  hasEverPainted,
  isAnythingRefused,
  isAnythingUnsent,
  sendAllUnsent,
} from '../colouring/unsent'
import { takeFromHand } from '../content/atHand'
import { clearStoryCache } from '../content/copies'
import { removeAllSaved } from '../content/offline'
import { adoptDeviceStories } from '../content/writes'
import { clearArt } from '../media/artCache'
import { notifyVideoQuality } from '../media/hd'
import { reloadViewMode } from '../media/viewMode'
import { forgetForms } from '../order/draft'
import { reloadAutoNext } from '../player/preferences'
import { forgetAllTakes, handOverTakes, hasEverRecorded, sendTakes, unsentTakes } from '../voices/unsent'
import type { Loss } from './losses'
import { SIGN_IN } from './notes'

const SEND_LIMIT_MS = 5_000

/**
 * Sends what only this device has, while the session can still speak for it. Answers what would be lost all the same;
 * what comes along to another account wouldn't.
 */
export async function sendBelongings({ comeAlong = false } = {}): Promise<Loss[]> {
  const hasDrawings = await hasEverPainted()
  const sending = Promise.all([hasDrawings && sendAllUnsent(), sendTakes()])
  const sent = inTime(sending, SEND_LIMIT_MS, undefined)
  const isQueueSent = await sendBeforeEnd()
  await sent
  return [...(isQueueSent ? [] : waitingWrites()), ...(comeAlong ? [] : await onlyHere())]
}

/** What the writes in the queue are to a family: its words to the developers, or anything else. */
function waitingWrites(): Loss[] {
  const writes = [...readQueue(), ...Object.values(readShelf()).flat()]
  const hasWords = writes.some(({ path }) => path.startsWith('/feedback'))
  const hasMore = !hasWords || writes.some(({ chat }) => !chat)
  return [
    ...(hasWords ? [{ what: 'messages', isWaiting: true } as const] : []),
    ...(hasMore ? [{ what: 'changes', isWaiting: true } as const] : []),
  ]
}

async function onlyHere(): Promise<Loss[]> {
  const takes = await unsentTakes()
  const hasDrawings = await hasEverPainted()
  const found: [isThere: boolean, loss: Loss][] = [
    [hasDrawings && (await isAnythingUnsent()), { what: 'drawings', isWaiting: true }],
    [hasDrawings && (await isAnythingRefused()), { what: 'drawings', isWaiting: false }],
    [takes.some(({ refusal }) => !refusal), { what: 'recordings', isWaiting: true }],
    [takes.length > 0 || (await hasSoundsOnlyHere()), { what: 'recordings', isWaiting: false }],
  ]
  return found.flatMap(([isThere, loss]) => (isThere ? [loss] : []))
}

async function hasSoundsOnlyHere() {
  return hasOwnSounds() && (await import('../sounds/library')).hasSoundsOnlyHere()
}

/** What couldn't be sent, or can't be fetched from another account, stays with the family. */
export const takeBelongingsAlong = (from: string, to: string) =>
  tryAll(
    async () => (await hasEverPainted()) && handOverUnsent(from, to),
    async () => (await hasEverRecorded()) && handOverTakes(from, to),
    async () => hasOwnSounds() && (await import('../sounds/library')).takeSoundsAlong(),
  )

/** All that the family has made, when its diary goes to another account. */
export async function moveBelongings(from: string, to: string) {
  await adoptDeviceStories(from, to)
  await quietly(() => takeBelongingsAlong(from, to))
  forgetAnswers()
}

/** Most families have none; then the code for them isn't loaded either. */
const hasOwnSounds = () => safeKeys('nuvika.sounds.own', 'nuvika.sounds.cloudOwn').length > 0

/** What the last answers of the service said: another account gets others. */
export function forgetAnswers() {
  clearStoryCache()
  resetColoringCache()
  takeFromHand('')
}

/** The stories and pictures that the service has as well. */
const forgetStories = () => tryAll(forgetAnswers, forgetForms, removeAllSaved, clearArt)

/**
 * Leaves nothing of a family on this device: at a sign-out or a deletion, which end its session, and where a session of
 * another family stays or follows. What the service should have was sent before.
 */
export const forgetFamily = ({ endsSession = true } = {}): Promise<void> =>
  tryAll(
    endsSession ? endSession : forgetOpenAccount,
    forgetStories,
    async () => (await hasEverPainted()) && forgetAllUnsent(),
    async () => (await hasEverRecorded()) && forgetAllTakes(),
    forgetSounds,
    forgetSharedFiles,
    dropCaches,
    () => clearPageStorage(endsSession ? [] : [SIGN_IN]),
  )

/**
 * The service has ended the session, and the family may sign in again: what it likes stays, and what nobody else has.
 * The next family must find neither its stories nor its name.
 */
export const forgetRefused = (): Promise<void> =>
  tryAll(forgetStories, forgetSharedFiles, () => clearPageStorage([SIGN_IN, ...CHOICE_KEYS]))

const forgetOpenAccount = () => tryAll(clearNotifications, forgetAccount)

async function forgetSounds() {
  if (hasOwnSounds()) await (await import('../sounds/library')).forgetOwnSounds()
}

function clearPageStorage(except: readonly string[]) {
  forgetKeys(FAMILY_KEYS, except)
  reloadViewMode()
  notifyVideoQuality()
  reloadAutoNext()
}
