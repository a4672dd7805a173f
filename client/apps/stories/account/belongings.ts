/** What the app keeps of a family on this device: how it is sent, taken along to another account, and cleared away. */

import { inTime, quietly, tryAll } from '../../../core/platform/jobs'
import { safeKeys, safeRemove } from '../../../core/platform/storage'
import { sendBeforeEnd } from '../../../core/session/ending'
import { resetColoringCache } from '../colouring/readiness'
import {
  forgetAllUnsent,
  handOverUnsent,
  hasEverPainted,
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
import { forgetEndedWaits } from './cooldown'

const DRAWINGS_LIMIT_MS = 5_000

/** Sends what only this device has, while the session can still speak for it. Answers whether nothing waits any more. */
export async function sendBelongings(): Promise<boolean> {
  const hasDrawings = await hasEverPainted()
  const drawings = hasDrawings && inTime(sendAllUnsent(), DRAWINGS_LIMIT_MS, undefined)
  const isQueueSent = await sendBeforeEnd()
  await drawings
  return isQueueSent && !(hasDrawings && (await isAnythingUnsent()))
}

/** What couldn't be sent, or can't be fetched from another account, stays with the family. */
export const takeBelongingsAlong = (from: string, to: string) =>
  tryAll(
    async () => (await hasEverPainted()) && handOverUnsent(from, to),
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
export const forgetStories = () => tryAll(forgetAnswers, forgetForms, removeAllSaved, clearArt)

/** All of it, with what only this device had and what was set here. */
export const forgetFamily = () =>
  tryAll(
    forgetStories,
    async () => (await hasEverPainted()) && forgetAllUnsent(),
    forgetSounds,
    forgetChoices,
  )

async function forgetSounds() {
  if (hasOwnSounds()) await (await import('../sounds/library')).forgetOwnSounds()
}

function forgetChoices() {
  forgetEndedWaits()
  for (const key of safeKeys('stories.', 'st.poll.', 'st.finishedStories')) safeRemove(key)
  reloadViewMode()
  notifyVideoQuality()
  reloadAutoNext()
}
