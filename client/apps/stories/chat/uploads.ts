/** Brings a video or a file to the developers before the message that names it. */

import { limitFor } from '../../../core/request/api'
import { ApiError } from '../../../core/request/errors'
import { apiUrl } from '../../../core/request/hosts'
import { errorBody, fetchRetry } from '../../../core/request/transport'
import { chatToken, dropChatToken } from '../../../core/session/chatCredential'
import { isLocalMode } from '../../../core/session/modes'
import { signedAs } from '../../../core/storage/photos'
import { translate } from '../../../core/text/catalogue'

export const uploadChatVideo = (blob: Blob) => uploadChatMedia(blob, 'videos')
export const uploadChatFile = (blob: Blob) => uploadChatMedia(blob, 'files')

/** Answers the id that a message names it by. */
export async function uploadChatMedia(
  blob: Blob,
  kind: 'videos' | 'files',
  signal?: AbortSignal,
): Promise<string> {
  const failed = translate(kind === 'videos' ? 'err.videoUpload' : 'err.fileUpload')
  const token = chatToken()
  const stop = new AbortController()
  const abort = () => stop.abort()
  const timer = setTimeout(abort, limitFor(blob.size))
  signal?.addEventListener('abort', abort)
  try {
    signal?.throwIfAborted()
    const { headers, ...as } = signedAs(token)
    const answer = await fetchRetry(apiUrl(`/messages/${kind}`), {
      ...as,
      method: 'POST',
      headers: { ...headers, 'Content-Type': blob.type || 'application/octet-stream' },
      body: blob,
      signal: stop.signal,
    })
    const { id, message } = await errorBody(answer)
    if (answer.ok && typeof id === 'string' && id) return id
    if (answer.status === 401 && isLocalMode()) dropChatToken(token)
    throw new ApiError(answer.status, typeof message === 'string' && message ? message : failed)
  } catch (error) {
    signal?.throwIfAborted()
    throw error instanceof ApiError ? error : new ApiError(0, failed)
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', abort)
  }
}
