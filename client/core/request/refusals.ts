import { recordOf } from '../platform/outside'
import { translate } from '../text/catalogue'
import { ApiError, NetError } from './errors'
import { errorBody } from './transport'

/** Refusals that the diary on this device gives exactly as the service would. */
const REFUSAL_CODES = ['err.sleeping', 'err.feedingOpen', 'err.babyLimit', 'err.sleepOrder']

/** The error of a 409 that no later try can change; the answer stays readable. */
export async function refusalOf(answer: Response | undefined): Promise<ApiError | undefined> {
  if (answer?.status !== 409) return undefined
  const body = await errorBody(answer.clone())
  const { code, message } = body
  if (typeof code !== 'string' || !REFUSAL_CODES.includes(code)) return undefined
  return new ApiError(409, typeof message === 'string' ? message : translate('err.server'), false, code, body)
}

/** The service took the write, but its answer could not be read. */
export const successError = (error: unknown) => error instanceof ApiError && error.status < 300

/** The answer is a page of something that stands before the service, which never gave its verdict. */
export const isStrangersAnswer = (error: unknown): error is ApiError =>
  error instanceof ApiError && error.generic && !error.detail

/** Whether a write that failed may have arrived all the same. */
export const maybeDelivered = (error: unknown) =>
  error instanceof NetError && (error.sent || navigator.onLine !== false)

export type OpenEntry = { id: string; startedAt: string; by?: string }

/** The sleep or feeding that is still open, as a refusal names it. */
export function openEntryOf(detail: Record<string, unknown> | undefined): OpenEntry | undefined {
  const { id, startedAt, by } = recordOf(detail?.open)
  if (typeof id !== 'string' || typeof startedAt !== 'string' || Number.isNaN(Date.parse(startedAt)))
    return undefined
  return { id, startedAt, ...(typeof by === 'string' && { by }) }
}

export const sleepClashOf = (error: unknown): OpenEntry | undefined =>
  error instanceof ApiError && error.status === 409 && error.code === 'err.sleeping'
    ? openEntryOf(error.detail)
    : undefined
