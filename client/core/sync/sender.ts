/** Delivers one write of the queue, and settles the conflicts that it meets on arrival. */

import { quietly } from '../platform/jobs'
import { recordOf } from '../platform/outside'
import { api, limitFor } from '../request/api'
import { ApiError, NetError } from '../request/errors'
import { localApply } from '../request/localApply'
import { localSide } from '../request/localSide'
import { isStrangersAnswer, openEntryOf, sleepClashOf } from '../request/refusals'
import { translate } from '../text/catalogue'
import { type Body, methodOf, type OutboxItem, pathOf, sameJson, textsIn, withoutTexts } from './items'
import {
  announce,
  applyServerMerge,
  mayMerge,
  mergedEntryOf,
  queuedEndOf,
  resolveOpenClash,
} from './openEntries'
import { rebasePlan } from './plans'
import { withoutBase } from './plansRead'
import { followOtherPages, isUnchanged } from './queue'
import { setSyncRedo } from './redo'
import { placed, sendInOrder } from './turns'

const UPLOAD_RUNS = 2
/** Nothing gets such a write through, but the others may go on. */
const TOO_LARGE = { status: 413, code: 'size' }

/** Direct sends of this page on their way, by the item's id. Each tells in the end whether the service took the write. */
export const inFlight = new Map<string, Promise<boolean>>()

/** Resolves when the item may leave the queue. */
export async function outboxSender(waiting: OutboxItem): Promise<void> {
  await placed()
  await quietly(() => inFlight.get(waiting.id))
  return sendInOrder(waiting.id, () => sendWaiting(waiting))
}

async function sendWaiting(waiting: OutboxItem): Promise<void> {
  // Another open page may have sent or deleted it meanwhile.
  await followOtherPages()
  if (!isUnchanged(waiting)) return
  const item = { ...waiting, body: await bodyAfterPhotos(waiting.body) }
  // An edit that told of nothing but a photo.
  if (!sameJson(item.body, waiting.body) && Object.keys(item.body ?? {}).length === 0) return
  const send = (body: Body | undefined) => deliver(item, methodOf(item), body)
  try {
    const answer = await send(item.body).catch((error: unknown) => settleConflict(item, error, send))
    const merged = mayMerge(item) ? mergedEntryOf(answer) : undefined
    if (merged) await applyServerMerge(item, merged, send)
    if (await hasShownTooMuchMilk(item, answer)) setSyncRedo()
  } catch (error) {
    throw failureOf(item, error)
  }
}

/** What carries photos gets the time that a slow line needs for them: it would hold up all that waits behind it. */
function deliver(item: OutboxItem, method: string, body: Body | undefined): Promise<unknown> {
  const told = withoutBase(item.path, body)
  const text = told && JSON.stringify(told)
  return api(
    item.path,
    { method, headers: mergeHeaders(item), ...(text && { body: text }) },
    { applied: true, chat: item.chat, timeoutMs: limitFor(text?.length ?? 0) },
  )
}

/** Allows the service to add the entry to one that is open. */
function mergeHeaders(item: OutboxItem): Record<string, string> {
  if (!mayMerge(item)) return {}
  const end = queuedEndOf(item)
  return { 'X-Merge': '1', ...(end && { 'X-Merge-End': end }) }
}

/** Photos arrive before what names them. What the service won't take stays on this phone, and isn't named. */
async function bodyAfterPhotos(body: Body | undefined): Promise<Body | undefined> {
  const photos = new Set(textsIn(body).filter(localSide.photoState))
  for (const photo of photos) {
    for (let run = 0; run < UPLOAD_RUNS && localSide.photoState(photo) === 'waiting'; run++) {
      await localSide.uploadPhotos()
    }
    if (localSide.photoState(photo) === 'waiting') {
      throw Object.assign(new Error(translate('err.photoUpload')), { status: 500 })
    }
  }
  if (photos.size === 0) return body
  return recordOf(withoutTexts(body, (text) => localSide.photoState(text) !== 'dropped'))
}

async function settleConflict(item: OutboxItem, error: unknown, send: (body: Body) => Promise<unknown>) {
  if (!(error instanceof ApiError) || error.status !== 409) throw error
  const finished = resolveOpenClash(item, openEntryOf(error.detail))
  if (finished) return send(finished)

  const rebased = rebasePlan(item, error)
  if (!rebased) throw error
  const { method, body } = rebased
  // A plan that the family has changed again meanwhile stays in sight as it is.
  if (isUnchanged(item)) await localApply(item.path, { method, body: JSON.stringify(body) })
  try {
    return await deliver(item, method, body)
  } catch (again) {
    if (!(again instanceof ApiError) || again.status !== 409) throw again
    // The plan changed once more in between: later, from the start.
    throw new ApiError(500, again.message, again.generic, again.code, again.detail)
  }
}

/**
 * Whether this device shows a part of a portion that was never taken: somebody else had been at the same milk, and
 * the service has closed the rest of it as a whole.
 */
async function hasShownTooMuchMilk({ path, body }: OutboxItem, answer: unknown): Promise<boolean> {
  const part = pathOf(path).startsWith('/stash/') && body?.closeId
  const { status } = recordOf(answer)
  if (typeof part !== 'string' || status === undefined || status === 'stored') return false
  const shown = await quietly(async () => (await import('../storage/diary')).getRow('stash', part))
  return Boolean(shown)
}

/** The failure as the queue understands it. */
function failureOf(item: OutboxItem, error: unknown): unknown {
  if (isStrangersAnswer(error)) return error.status === 413 ? TOO_LARGE : new NetError(true)
  if (error instanceof ApiError) {
    const clash = sleepClashOf(error)
    const isNewSleep = mayMerge(item) && pathOf(item.path) === '/sleeps'
    if (clash && isNewSleep && typeof item.body?.startedAt === 'string')
      announce('nuvika:sleep-clash', item, { clash })
    return Object.assign(new Error(error.message), { status: error.status, code: error.code })
  }
  return error
}
