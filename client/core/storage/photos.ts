/** Pictures, recordings and files that only the signed-in family may fetch, for the elements of a page. */

import { isNative } from '../platform/app'
import { quietly } from '../platform/jobs'
import { ApiError } from '../request/errors'
import { apiUrl } from '../request/hosts'
import { fetchRetry } from '../request/transport'
import { chatToken } from '../session/chatCredential'
import { getMode, isMigrating } from '../session/modes'
import { authorizationOf, getToken, sessionChanges } from '../session/token'
import { translate } from '../text/catalogue'
import { cachedPhotoUrl, cachePhotoCopy, localPhotoUrl } from './photoFiles'

const urls = new Map<string, Promise<string>>()

/** The address of a photo, or of what else lies under the path. It is fetched once, unless that failed. */
export function photoUrl(id: string, path = `/photos/${encodeURIComponent(id)}`): Promise<string> {
  const known = urls.get(id)
  if (known) return known
  const url = findUrl(id, path)
  urls.set(id, url)
  url.catch(() => {
    if (urls.get(id) === url) urls.delete(id)
  })
  return url
}

/** From now on it is somewhere else. */
export const forgetPhotoUrl = (id: string) => void urls.delete(id)

/** Gives back the memory of all that was fetched; its addresses lead nowhere from then on. */
export function forgetPhotoUrls(): void {
  for (const url of urls.values()) url.then(URL.revokeObjectURL, () => {})
  urls.clear()
}

sessionChanges.on(forgetPhotoUrls)

/** Whether new photos of the diary wait on this phone, and go to the service when they can. */
export const photoQueueActive = () => isNative() && getMode() === 'cloud' && !isMigrating()

/** What other people wrote or drew is only ever with the service; a photo of the diary may be on this phone. */
const isOfDiary = (path: string) => !/^\/(?:messages|catalog)\//.test(path)

async function findUrl(id: string, path: string): Promise<string> {
  const isAlwaysHere = getMode() === 'local'
  if (!isOfDiary(path) || !(isAlwaysHere || photoQueueActive())) return urlOf(await fetchFile(path))
  if (isAlwaysHere) return localPhotoUrl(id)
  const known = (await quietly(() => localPhotoUrl(id))) ?? (await quietly(() => cachedPhotoUrl(id)))
  if (known) return known
  const photo = await fetchFile(path)
  // A page of something on the way is no picture to keep.
  if (photo.type.startsWith('image/')) void quietly(() => cachePhotoCopy(id, photo))
  return urlOf(photo)
}

async function fetchFile(path: string): Promise<Blob> {
  const answer = await fetchRetry(apiUrl(path), signedAs(mediaToken(path)))
  if (!answer.ok) throw new ApiError(answer.status, translate('err.loadFailed'))
  return answer.blob()
}

const urlOf = (file: Blob) => URL.createObjectURL(new Blob([file], { type: harmlessType(file.type) }))

const mediaToken = (path: string) => (path.startsWith('/messages/') ? chatToken() : getToken())

/** How a request for a bare file says who asks; cookies go along only where there is no token. */
export function signedAs(token: string | null): RequestInit {
  const headers = authorizationOf(token)
  return headers ? { headers, credentials: 'omit' } : { credentials: 'include' }
}

const SHOWN = /^(?:image|video|audio)\/(?!svg)/

/** Whatever opens such an address opens it as a part of this page: nothing in it may run. */
const harmlessType = (type: string) => (SHOWN.test(type) ? type : 'application/octet-stream')
