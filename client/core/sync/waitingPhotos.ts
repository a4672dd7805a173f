/** Which photos wait for their upload, and which ones the service will never take. */

import { isUuid } from '../platform/app'
import { parseJson, stringsOf } from '../platform/outside'
import { durableState } from '../storage/durable'

const WAITING = 'nuvika:photos.out'
const DROPPED = 'nuvika:photos.dropped'

const idsIn = (key: string) => stringsOf(parseJson(durableState.getItem(key)))

/** In the order in which they were saved. */
export const queuedPhotos = () => idsIn(WAITING)
export const hasQueuedPhotos = () => queuedPhotos().length > 0
export const isPhotoQueued = (id: string) => queuedPhotos().includes(id)

export const droppedPhotos = () => idsIn(DROPPED)
export const isPhotoDropped = (id: string) => droppedPhotos().includes(id)

export function writeQueuedPhotos(ids: readonly string[]): void {
  durableState.setItem(WAITING, JSON.stringify(ids))
  window.dispatchEvent(new Event('nuvika:photos'))
}

export const writeDroppedPhotos = (ids: readonly string[]) =>
  void durableState.setItem(DROPPED, JSON.stringify(ids))

/** What a write has to wait for, or to do without; nothing for any other text. */
export function photoState(text: string): 'waiting' | 'dropped' | undefined {
  if (!isUuid(text)) return undefined
  if (isPhotoQueued(text)) return 'waiting'
  return isPhotoDropped(text) ? 'dropped' : undefined
}
