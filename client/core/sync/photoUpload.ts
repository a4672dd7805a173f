/** Brings a photo to the service. */

import { clientId } from '../platform/app'
import { downscaleImage } from '../platform/images'
import { quietly } from '../platform/jobs'
import { isRecord } from '../platform/outside'
import { limitFor } from '../request/api'
import { ApiError, NetError } from '../request/errors'
import { apiUrl, nextHostUrl } from '../request/hosts'
import { localSide } from '../request/localSide'
import { fetchRetry } from '../request/transport'
import { getMode } from '../session/modes'
import { getToken } from '../session/token'
import { signedAs } from '../storage/photos'
import { translate } from '../text/catalogue'

const GATEWAY_STATUSES = [502, 503, 504]
const TOO_LARGE = 413

/** Nothing got through to the service, or it is tired: later it may be different. */
export const isOutOfReach = (error: unknown) =>
  error instanceof NetError || (error instanceof ApiError && GATEWAY_STATUSES.includes(error.status))

/** Posts a photo to a path of the service, or to the diary that lives on this device alone. */
export async function postPhoto(path: string, photo: Blob, token?: string): Promise<unknown> {
  if (getMode() === 'local' && !token && localSide.storePhoto) return localSide.storePhoto(path, photo)
  try {
    return await sendAnywhere(path, photo, token)
  } catch (error) {
    if (!(error instanceof ApiError) || error.status !== TOO_LARGE) throw error
    const smaller = await quietly(() => downscaleImage(photo))
    if (!smaller || smaller.size >= photo.size) throw error
    return sendAnywhere(path, smaller, token)
  }
}

async function sendAnywhere(path: string, photo: Blob, given?: string): Promise<unknown> {
  const address = apiUrl(path)
  const token = given ?? getToken()
  try {
    return await sendPhoto(address, photo, token)
  } catch (error) {
    const isSameSession = token === (given ?? getToken())
    // Under its own id a photo may arrive twice; anywhere else it would be two.
    if (!isOutOfReach(error) || !isSameSession || !/^\/photos\/[^/]+$/.test(path)) throw error
    return sendPhoto(nextHostUrl(address) ?? address, photo, token)
  }
}

/** One try, with the time that a slow line needs for so many bytes. */
export async function sendPhoto(address: string, photo: Blob, token: string | null): Promise<unknown> {
  const { headers, credentials } = signedAs(token)
  const limit = new AbortController()
  const timer = setTimeout(() => limit.abort(), limitFor(photo.size))
  try {
    const answer = await fetchRetry(address, {
      method: 'POST',
      body: photo,
      headers: { 'Content-Type': 'image/jpeg', 'X-Client': clientId(), ...headers },
      credentials,
      signal: limit.signal,
    })
    return await contentOf(answer)
  } finally {
    clearTimeout(timer)
  }
}

/** Only the service itself can say that a photo has arrived, or never will. */
async function contentOf(answer: Response): Promise<unknown> {
  const { status, ok } = answer
  if (status === 204) return {}
  const body: unknown = await quietly(() => answer.json())
  if (ok && body !== undefined) return body
  if (!ok && isRecord(body)) {
    const { message, code } = body
    const text = typeof message === 'string' && message ? message : translate('err.photoUpload')
    throw new ApiError(status, text, false, typeof code === 'string' ? code : undefined)
  }
  if (GATEWAY_STATUSES.includes(status)) throw new ApiError(status, translate('err.photoUpload'))
  if (status === TOO_LARGE) throw new ApiError(status, translate('err.photoUpload'), false, 'size')
  throw new NetError(true)
}
