/** Files that travel with a message, and the names they travel under. */

import { CHAT_FILE_NAME_MAX, type ChatFile } from '../../../../shared/chat/records'
import { isNative } from '../../../core/platform/app'
import { ApiError } from '../../../core/request/errors'
import { apiUrl } from '../../../core/request/hosts'
import { fetchRetry } from '../../../core/request/transport'
import { chatToken } from '../../../core/session/chatCredential'
import { fileFromChunks } from '../../../core/storage/files'
import { photoUrl, signedAs } from '../../../core/storage/photos'
import { translate } from '../../../core/text/catalogue'
import { piecesOf } from '../media/fetchFile'
import { withoutOverrides } from './bubble/words'

/** No file system of a phone takes a longer name. */
const CACHED_NAME_BYTES = 255
const EXTENSION_MAX = 16

/**
 * Hands a file of a message to the family: through the share sheet, or as a download. To nobody once the signal is
 * aborted: the chat was left while the file was on its way.
 */
export async function openChatFile({ id, name }: ChatFile, signal: AbortSignal): Promise<void> {
  const path = `/messages/files/${id}`
  if (!isNative()) {
    const url = await photoUrl(id, path)
    return signal.aborted ? undefined : download(url, name)
  }
  const answer = await fetchRetry(apiUrl(path), signedAs(chatToken()))
  if (!answer.ok || !answer.body) throw new ApiError(answer.status, translate('err.loadFailed'))
  const file = await fileFromChunks(piecesOf(answer), cachedName(name), 'application/octet-stream')
  if (!signal.aborted) await file.share()
}

function download(url: string, name: string) {
  const link = document.createElement('a')
  link.href = url
  link.download = withoutOverrides(name)
  document.body.append(link)
  link.click()
  link.remove()
}

/** The name as the service takes it. */
export const postedName = (name: string) => shorten(name, (short) => short.length <= CHAT_FILE_NAME_MAX)

/** The name as a phone can keep it: one file in one folder, whatever the sender called it. */
export function cachedName(name: string): string {
  const plain = withoutOverrides(name).replace(/[\\/\p{Cc}]/gu, '_')
  const short = shorten(plain, (part) => new TextEncoder().encode(part).length <= CACHED_NAME_BYTES)
  return /^\.*$/.test(short) ? '_' : short
}

/** Cuts the name before its extension, by whole characters, until it fits. */
function shorten(name: string, fits: (name: string) => boolean): string {
  const dot = name.lastIndexOf('.')
  const extension = dot > 0 && name.length - dot <= EXTENSION_MAX ? name.slice(dot) : ''
  const stem = [...name.slice(0, name.length - extension.length).slice(0, CACHED_NAME_BYTES)]
  while (stem.length > 0 && !fits(stem.join('') + extension)) stem.pop()
  return stem.join('') + extension
}
