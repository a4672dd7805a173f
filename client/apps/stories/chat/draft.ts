/** The message that is being written, and what may be attached to it. */

import {
  CHAT_MEDIA_MAX_BYTES,
  CHAT_PHOTOS_MAX,
  CHAT_TEXT_MIN,
  type FeedbackMessage,
} from '../../../../shared/chat/records'
import { newUuid } from '../../../core/platform/app'
import { downscaleImage } from '../../../core/platform/images'
import { createStore, type Store } from '../../../core/platform/store'
import { translate } from '../../../core/text/catalogue'

/** Something to send, with the object URL that shows it here. */
export type Attached = { blob: Blob; url: string }

export type ChatDraft = {
  /** Stays the same until the message has arrived, so that it arrives once. */
  id: string
  text: string
  photos: Attached[]
  video?: Attached
  file?: File
  /** The message that is being answered. */
  replyTo?: FeedbackMessage
}

export type DraftStore = Store<ChatDraft>

export const emptyDraft = (): ChatDraft => ({ id: newUuid(), text: '', photos: [] })
export const newDraft = (): DraftStore => createStore(emptyDraft())

export const hasAttachment = ({ photos, video, file }: ChatDraft) =>
  photos.length > 0 || video !== undefined || file !== undefined

export const isSendable = (draft: ChatDraft) =>
  draft.text.trim().length >= CHAT_TEXT_MIN || hasAttachment(draft)

/** Whether something would be lost with it. */
export const isBegun = (draft: ChatDraft) => draft.text.trim() !== '' || hasAttachment(draft)

/** Takes what was picked into the draft. Answers what the last rule that refused something says, or nothing. */
export async function addAttachments(draft: DraftStore, picked: readonly File[]): Promise<string> {
  const ofKind = (kind: string) => picked.filter(({ type }) => type.startsWith(kind))
  const [video] = ofKind('video/')
  const [file, secondFile] = picked.filter(({ type }) => !/^(?:image|video)\//.test(type))

  let error = ''
  if (video && video.size > CHAT_MEDIA_MAX_BYTES) error = translate('err.videoTooBig')
  else if (video) setVideo(draft, attach(video))

  if (secondFile) return translate('err.fileCount')
  if (file?.size === 0) error = translate('err.invalid')
  else if (file && file.size > CHAT_MEDIA_MAX_BYTES) error = translate('err.fileTooBig')
  else if (file) draft.set({ ...draft.get(), file })

  try {
    const photos: Blob[] = []
    const room = CHAT_PHOTOS_MAX - draft.get().photos.length
    // One after the other: a phone hasn't the memory for several large pictures at once.
    for (const photo of ofKind('image/').slice(0, room)) photos.push(await downscaleImage(photo))
    const now = draft.get()
    if (photos.length > 0) draft.set({ ...now, photos: [...now.photos, ...photos.map(attach)] })
    return error
  } catch {
    return translate('err.photoProcess')
  }
}

const attach = (blob: Blob): Attached => ({ blob, url: URL.createObjectURL(blob) })

/** Another video in the place of the one there is, or none. */
export function setVideo(draft: DraftStore, video?: Attached): void {
  const now = draft.get()
  if (now.video) URL.revokeObjectURL(now.video.url)
  draft.set({ ...now, video })
}

export function dropPhoto(draft: DraftStore, photo: Attached): void {
  URL.revokeObjectURL(photo.url)
  const now = draft.get()
  draft.set({ ...now, photos: now.photos.filter((other) => other !== photo) })
}

/** The object URLs of all that is attached. */
export const urlsOf = ({ photos, video }: ChatDraft): string[] =>
  [...photos, ...(video ? [video] : [])].map(({ url }) => url)

export function releaseUrls(urls: readonly string[]): void {
  for (const url of urls) URL.revokeObjectURL(url)
}
