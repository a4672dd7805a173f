import { pause, quietly } from '../platform/jobs'
import { isRecord, recordOf } from '../platform/outside'
import { translate } from '../text/catalogue'
import { ApiError, NetError } from './errors'
import { otherHostUrl, useHostOf } from './hosts'

const GATEWAY_STATUSES = [502, 503, 504]
const GATEWAY_RETRY_MS = 400

const isJson = (answer: Response) => answer.headers.get('content-type')?.includes('json') ?? false

/** The answer comes from something that stands before the service, not from the service. */
export const isBadGateway = (answer: Response) => GATEWAY_STATUSES.includes(answer.status) && !isJson(answer)

/** A 404 page in place of an answer: the way to the service was wrong. */
export const isStrayPage = (answer: Response) => answer.status === 404 && !isJson(answer)

/** Sends a request, and once more where that may help: through a tired gateway, or to the next host. */
export async function fetchRetry(url: string, init: RequestInit): Promise<Response> {
  const isGet = (init.method ?? 'GET') === 'GET'
  try {
    const answer = await fetch(url, init)
    return isGet && GATEWAY_STATUSES.includes(answer.status) ? await askAgain(url, init, answer) : answer
  } catch {
    if (init.signal?.aborted) throw new NetError(true)
    return sendElsewhere(url, init)
  }
}

/** Sends a request a single time, for work that must never be done twice; what follows goes to the next host. */
export async function fetchOnce(url: string, init: RequestInit): Promise<Response> {
  const hadNetwork = globalThis.navigator?.onLine !== false
  try {
    return await fetch(url, init)
  } catch {
    const isAborted = init.signal?.aborted === true
    if (!isAborted) otherHostUrl(url)
    // The connection may have broken after the request went through: nobody here can know.
    throw new NetError(isAborted || hadNetwork)
  }
}

async function askAgain(url: string, init: RequestInit, first: Response): Promise<Response> {
  await pause(GATEWAY_RETRY_MS)
  if (init.signal?.aborted) return first
  try {
    return await fetch(url, init)
  } catch {
    return first
  }
}

async function sendElsewhere(url: string, init: RequestInit): Promise<Response> {
  const next = otherHostUrl(url)
  if (!next) throw new NetError()
  try {
    const answer = await fetch(next, init)
    if (isBadGateway(answer)) useHostOf(url)
    return answer
  } catch {
    throw new NetError(init.signal?.aborted)
  }
}

/** The data of an answer; nothing for an empty one. */
export function parseResponse<Data>(answer: Response): Promise<Data>
export async function parseResponse(answer: Response): Promise<unknown> {
  if (!answer.ok) throw await refusal(answer)
  if (answer.status === 204) return undefined
  const text = await bodyOf(answer)
  try {
    return JSON.parse(text)
  } catch {
    throw new ApiError(answer.status, translate('err.server'), true)
  }
}

async function bodyOf(answer: Response): Promise<string> {
  try {
    return await answer.text()
  } catch {
    throw new NetError(true)
  }
}

/** The service's own words about why not. */
async function refusal(answer: Response): Promise<ApiError> {
  const data: unknown = await quietly(() => answer.json())
  const body = recordOf(data)
  const message = [body.message, body.error].find((text) => typeof text === 'string' && text !== '')
  return new ApiError(
    answer.status,
    typeof message === 'string' ? message : translate('err.server'),
    message === undefined,
    typeof body.code === 'string' ? body.code : undefined,
    isRecord(data) ? data : undefined,
  )
}

export const errorBody = async (answer: Response): Promise<Record<string, unknown>> =>
  recordOf(await quietly(() => answer.json()))
