import { recordOf } from '../platform/outside'
import { ApiError, NetError } from './errors'
import { errorBody } from './transport'

/** Refusals that the diary on this device gives exactly as the service would. */
const REFUSAL_CODES = ['err.sleeping', 'err.feedingOpen', 'err.babyLimit', 'err.sleepOrder']
/** Says nothing to a parent: the diary here may only lack something, such as a new child. */
const UNEXPLAINED = 'err.invalid'

/** The error of an answer that no later try can change; the answer stays readable. */
export async function refusalOf(answer: Response | undefined): Promise<ApiError | undefined> {
  if (answer?.status !== 409 && answer?.status !== 400) return undefined
  const body = await errorBody(answer.clone())
  const { code, message } = body
  if (typeof code !== 'string' || typeof message !== 'string') return undefined
  const isFinal = answer.status === 400 ? code !== UNEXPLAINED : REFUSAL_CODES.includes(code)
  return isFinal ? new ApiError(answer.status, message, false, code, body) : undefined
}

/** The service took the write, but its answer could not be read. */
export const successError = (error: unknown) => error instanceof ApiError && error.status < 300

/** The answer is a page of something that stands before the service, which never gave its verdict. */
export const isStrangersAnswer = (error: unknown): error is ApiError =>
  error instanceof ApiError && error.generic && !error.detail

/** Whether the phone may have a network; some never know that they have none. */
export const mayBeOnline = () => navigator.onLine !== false

/** Whether a write that failed may have arrived all the same: a connection often breaks before the answer. */
export const maybeDelivered = (error: unknown, wasOnline: boolean) =>
  error instanceof NetError && (error.sent || wasOnline || mayBeOnline())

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
