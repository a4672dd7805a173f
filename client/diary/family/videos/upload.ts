/**
 * Brings the videos of the family's moments to the service, part by part, each going on where the service says that
 * it stands. Once this is loaded it works by itself: at once, after each moment that has arrived, and whenever the
 * connection returns.
 */

import { clientId } from '../../../core/platform/app'
import { quietly } from '../../../core/platform/jobs'
import { recordOf } from '../../../core/platform/outside'
import { WEEK_MS } from '../../../core/platform/spans'
import { limitFor } from '../../../core/request/api'
import { ApiError, NetError, unreadableAnswer } from '../../../core/request/errors'
import { apiUrl, watchNetwork } from '../../../core/request/hosts'
import { fetchRetry, parseResponse } from '../../../core/request/transport'
import { connectFamilyEngine } from '../../../core/session/familyEngine'
import { getMode } from '../../../core/session/modes'
import { getToken } from '../../../core/session/token'
import { signedAs } from '../../../core/storage/photos'
import { onOutboxDone } from '../../../core/sync/drain'
import { isCreationOf, methodOf, pathOf } from '../../../core/sync/items'
import { writesBlocked } from '../../../core/sync/mergeJournal'
import { readQueue, readShelf } from '../../../core/sync/outbox'
import { outcomeOf } from '../../../core/sync/outcome'
import { type FamilyWork, forFamily } from '../familyWork'
import { cacheUploadedVideo } from './cache'
import { deleteVideo, hasVideos, listPendingVideos, type MomentVideo, readVideo } from './waiting'

export { hasVideos }

const MOMENT_VIDEO_PART = 2_097_152
const MAX_BYTES = 20_000_000
/** So long a video waits for its file or its moment. */
const GRACE_MS = WEEK_MS
/** A service that loses so often what it had will not keep the rest either. */
const SETBACKS_MAX = 3

let running: Promise<void> | undefined
let isAskedAgain = false

/** Uploads what waits. While it does, a second call only makes it look once more. */
export function uploadMomentVideos(): Promise<void> {
  if (running) {
    isAskedAgain = true
    return running
  }
  running = uploadWhileAsked().finally(() => {
    running = undefined
  })
  return running
}

async function uploadWhileAsked() {
  do {
    isAskedAgain = false
    await forFamily('Видео не отправлены:', uploadWaiting)
  } while (isAskedAgain)
}

const mayUpload = () => getMode() === 'cloud' && !writesBlocked()

async function uploadWaiting(work: FamilyWork) {
  for (const video of await work.step(listPendingVideos)) {
    if (!mayUpload()) return
    if (isMomentWaiting(video)) continue
    const bytes = await work.step(() => quietly(() => readVideo(video)))
    if (!bytes?.size && isRecent(video)) continue
    if (!bytes?.size || bytes.size > MAX_BYTES) {
      await deleteVideo(video)
      continue
    }
    try {
      await sendVideo(video, bytes, work)
    } catch (error) {
      work.check()
      const verdict = verdictOn(error, video)
      if (verdict === 'stop') {
        isAskedAgain = false
        return
      }
      if (verdict === 'drop') {
        await deleteVideo(video)
        window.dispatchEvent(new Event('nuvika:video-dropped'))
      }
      continue
    }
    await cacheUploadedVideo(video, bytes)
  }
}

/** The service has to know the moment first. */
const isMomentWaiting = ({ momentId }: MomentVideo) =>
  [...readQueue(), ...Object.values(readShelf()).flat()].some(
    (item) => pathOf(item.path) === '/moments' && isCreationOf(item, momentId),
  )

const isRecent = ({ at }: MomentVideo) => Date.now() - at < GRACE_MS

/** Only the service itself, by a code of its own, can say that it will never take a family's only copy. */
function verdictOn(error: unknown, video: MomentVideo): 'stop' | 'wait' | 'drop' {
  if (error instanceof NetError) return 'stop'
  if (!(error instanceof ApiError)) throw error
  const { status, code } = error
  if (status === 404 && code === 'err.entryMissing' && isRecent(video)) return 'wait'
  const outcome = outcomeOf(status, code)
  if (outcome === 'stop') return 'stop'
  return outcome === 'drop' && code ? 'drop' : 'wait'
}

// ---- One video ----

/** How much of a video the service has. */
type Progress = { ready: boolean; received: number }

/** Ends well once the service has all of it. */
async function sendVideo(video: MomentVideo, bytes: Blob, work: FamilyWork) {
  const path = `/moment-videos/${encodeURIComponent(video.id)}`
  const { momentId, kind, sec } = video
  const announcement = JSON.stringify({ momentId, kind, bytes: bytes.size, sec })
  const type = 'application/json'
  let now = progressIn(await work.step(() => videoRequest('POST', path, new Blob([announcement], { type }))))
  let setbacks = 0
  while (!now.ready) {
    const at = now.received
    const next = await work.step(() => sendPart(path, at, bytes))
    if (next.received < at) setbacks++
    const isStuck = next.received === at || next.received > bytes.size || setbacks > SETBACKS_MAX
    if (isStuck && !next.ready) throw unreadableAnswer()
    now = next
  }
}

async function sendPart(path: string, at: number, bytes: Blob): Promise<Progress> {
  const part = bytes.slice(at, at + MOMENT_VIDEO_PART, 'application/octet-stream')
  try {
    return progressIn(await videoRequest('PUT', `${path}/part?at=${at}`, part))
  } catch (error) {
    // It has more than this phone knows of, or less.
    const received = error instanceof ApiError && error.status === 409 ? error.detail?.received : undefined
    if (!isOffset(received) || received === at) throw error
    return { ready: false, received }
  }
}

function progressIn(answer: unknown): Progress {
  const { ready, received } = recordOf(answer)
  if (ready === true) return { ready, received: 0 }
  if (!isOffset(received)) throw unreadableAnswer()
  return { ready: false, received }
}

const isOffset = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0

async function videoRequest(method: string, path: string, body: Blob): Promise<unknown> {
  const { headers, credentials } = signedAs(getToken())
  const answer = await fetchRetry(apiUrl(path), {
    method,
    body,
    headers: { 'Content-Type': body.type, 'X-Client': clientId(), ...headers },
    credentials,
    signal: AbortSignal.timeout(Math.ceil(limitFor(body.size))),
  })
  return parseResponse(answer)
}

connectFamilyEngine({ hasVideos })
onOutboxDone((item) => {
  if (methodOf(item) === 'POST' && pathOf(item.path) === '/moments') void uploadMomentVideos()
})
watchNetwork(uploadMomentVideos)
void uploadMomentVideos()
