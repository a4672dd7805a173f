/** Pictures, recordings and files that only the signed-in family may fetch, for the elements of a page. */

import { ApiError } from '../request/errors'
import { apiUrl } from '../request/hosts'
import { fetchRetry } from '../request/transport'
import { chatToken } from '../session/chatCredential'
import { authorizationOf, getToken, sessionChanges } from '../session/token'
import { translate } from '../text/catalogue'

const urls = new Map<string, Promise<string>>()

/** The address of a photo, or of what else lies under the path. It is fetched once, unless that failed. */
export function photoUrl(id: string, path = `/photos/${encodeURIComponent(id)}`): Promise<string> {
  const known = urls.get(id)
  if (known) return known
  const url = fetchUrl(path)
  urls.set(id, url)
  url.catch(() => {
    if (urls.get(id) === url) urls.delete(id)
  })
  return url
}

/** Gives back the memory of all that was fetched; its addresses lead nowhere from then on. */
export function forgetPhotoUrls(): void {
  for (const url of urls.values()) url.then(URL.revokeObjectURL, () => {})
  urls.clear()
}

sessionChanges.on(forgetPhotoUrls)

async function fetchUrl(path: string): Promise<string> {
  const answer = await fetchRetry(apiUrl(path), signedAs(mediaToken(path)))
  if (!answer.ok) throw new ApiError(answer.status, translate('err.loadFailed'))
  const file = await answer.blob()
  return URL.createObjectURL(new Blob([file], { type: harmlessType(file.type) }))
}

const mediaToken = (path: string) => (path.startsWith('/messages/') ? chatToken() : getToken())

/** How a request for a bare file says who asks; cookies go along only where there is no token. */
export function signedAs(token: string | null): RequestInit {
  const headers = authorizationOf(token)
  return headers ? { headers, credentials: 'omit' } : { credentials: 'include' }
}

const SHOWN = /^(?:image|video|audio)\/(?!svg)/

/** Whatever opens such an address opens it as a part of this page: nothing in it may run. */
const harmlessType = (type: string) => (SHOWN.test(type) ? type : 'application/octet-stream')
