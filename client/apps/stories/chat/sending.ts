/**
 * Sends what a family writes to the developers: it arrives once, or the family hears that it didn't, also when the app
 * was closed in between.
 */

import type { FeedbackMessage, FeedbackPost } from '../../../../shared/chat/records'
import { appVersion, isNative, newUuid } from '../../../core/platform/app'
import { blobToBase64 } from '../../../core/platform/images'
import { recordOf } from '../../../core/platform/outside'
import { savedStore } from '../../../core/platform/store'
import { api, limitFor } from '../../../core/request/api'
import { ApiError } from '../../../core/request/errors'
import { isStrangersAnswer } from '../../../core/request/refusals'
import { ensureChatToken } from '../../../core/session/chatToken'
import { sessionChanges } from '../../../core/session/token'
import { canWait, readQueue } from '../../../core/sync/outbox'
import { apiWrite } from '../../../core/sync/writes'
import { translate } from '../../../core/text/catalogue'
import type { ChatDraft, DraftStore } from './draft'
import { postedName } from './files'
import { uploadChatFile, uploadChatVideo } from './uploads'

const VERSION_MAX = 40

/** Posts the draft; answers the message as the thread shows it from now on. */
export async function sendChatMessage(draft: ChatDraft): Promise<FeedbackMessage> {
  await ensureChatToken()
  const { id, text, photos, video, file, replyTo } = draft
  const videos = video ? [await uploadChatVideo(video.blob)] : []
  const files = file ? [{ id: await uploadChatFile(file), name: postedName(file.name) }] : []
  const pictures: string[] = []
  for (const { blob } of photos) pictures.push(await blobToBase64(blob))
  await post({ ...origin(), id, text, photos: pictures, videos, files, replyTo: replyTo?.id })
  return {
    id,
    fromDev: false,
    text: text.trim(),
    at: new Date().toISOString(),
    previews: photos.map(({ url }) => url),
    videoPreview: video?.url,
    files,
    replyTo: replyTo?.id,
  }
}

/** Answers a message of the developers with one of the choices under it. */
export async function sendChoice({ id: replyTo }: FeedbackMessage, text: string): Promise<FeedbackMessage> {
  const id = newUuid()
  await ensureChatToken()
  await post({ ...origin(), id, text, photos: [], videos: [], replyTo })
  return { id, fromDev: false, text, at: new Date().toISOString(), replyTo }
}

const origin = () => ({
  version: appVersion().slice(0, VERSION_MAX),
  platform: isNative() ? ('app' as const) : ('web' as const),
})

function post(message: FeedbackPost): Promise<void> {
  if (!canWait(message)) return postNow(message)
  return apiWrite('/feedback', { body: message, key: `feedback:${message.id}`, chat: true })
}

/** Too much to wait on this device: the family stays until the service has it. */
async function postNow(message: FeedbackPost) {
  const body = JSON.stringify(message)
  try {
    await api('/feedback', { method: 'POST', body }, { chat: true, timeoutMs: limitFor(body.length) })
  } catch (error) {
    if (error instanceof ApiError && !isStrangersAnswer(error)) throw error
    throw new ApiError(0, translate('err.photoUpload'))
  }
}

// ---- While it is on its way ----

/** Goes on when the chat is closed, and whoever opens it again finds the message as it was. */
type Sending = { draft: DraftStore; sent: Promise<FeedbackMessage> }

let sending: Sending | undefined
sessionChanges.on(() => {
  sending = undefined
})

export const sendingNow = () => sending

export function startSending(draft: DraftStore): Sending {
  const { id, text, video, file, photos } = draft.get()
  const failed = video
    ? 'err.videoUpload'
    : file
      ? 'err.fileUpload'
      : photos.length > 0
        ? 'err.photoUpload'
        : 'err.server'
  unheard.set({ id, text, error: translate(failed) })
  sending = { draft, sent: sendChatMessage(draft.get()) }
  return sending
}

/** The family has seen what became of it. */
export function endSending(): void {
  sending = undefined
  unheard.remove()
}

/** The words of a message that nobody has told the family the fate of. */
export type Unheard = { id: string; text: string; error: string }

const unheard = savedStore<Unheard | undefined>(
  'stories.chat.sending',
  (stored) => {
    const { id, text, error } = recordOf(stored)
    const isSound = typeof id === 'string' && typeof text === 'string' && typeof error === 'string'
    return isSound ? { id, text, error } : undefined
  },
  undefined,
)

/** The message that the app was closed over, unless it has arrived or waits in the queue. */
export async function findLostMessage(
  thread: Promise<readonly FeedbackMessage[]>,
): Promise<Unheard | undefined> {
  const message = unheard.get()
  if (!message || sending) return undefined
  // Asked before the thread answers: what is sent in between would be in neither.
  const isWaiting = readQueue().some(({ body }) => body?.id === message.id)
  const hasArrived = (await thread).some(({ id }) => id === message.id)
  return hasArrived || isWaiting ? undefined : message
}

/** The family has been told of it, or there was nothing to tell. */
export function forgetLostMessage(): void {
  if (!sending) unheard.remove()
}
