/** A sign-in that another device approves: it scans a code that is shown here. */

import { APP_FLAVOUR, clientId } from '../../../../core/platform/app'
import { quietly } from '../../../../core/platform/jobs'
import { isRecord, recordOf, stringsOf } from '../../../../core/platform/outside'
import { ApiError, NetError, unreadableAnswer } from '../../../../core/request/errors'
import { apiUrl } from '../../../../core/request/hosts'
import { errorBody, fetchRetry } from '../../../../core/request/transport'
import { authorizationOf, awaitIdentity, getToken } from '../../../../core/session/token'
import { currentLang, hasTextKey, translate } from '../../../../core/text/catalogue'

const STEP_LIMIT_MS = 12_000

type QrStep = 'start' | 'poll' | 'claim' | 'complete' | 'close'

/** As the service gave it: every later step sends all of it back. */
export type QrSession = {
  id: string
  /** What both screens show, so that a parent can compare them. */
  verification: string
  expiresInMs: number
  [secret: string]: unknown
}

/** Whose login a code opens, when somebody has to say that it is theirs. */
export type Who = { name: string; family: string[] }

/** The family app opens at this address, and asks whether to let the other device in. */
export const qrLoginLink = ({ id }: QrSession) => `nuvika://qr-login/${encodeURIComponent(id)}`

export async function startQrSession(): Promise<QrSession> {
  const session = await qrStep('start')
  if (!isSession(session)) throw unreadableAnswer()
  return session
}

const isSession = (value: unknown): value is QrSession =>
  isRecord(value) &&
  typeof value.id === 'string' &&
  typeof value.verification === 'string' &&
  typeof value.expiresInMs === 'number'

export async function pollQrSession(session: QrSession): Promise<{ isApproved: boolean; who?: Who }> {
  const { status, who } = recordOf(await qrStep('poll', session))
  const { name, family } = recordOf(who)
  return {
    isApproved: status === 'approved',
    who: typeof name === 'string' && name ? { name, family: stringsOf(family) } : undefined,
  }
}

/** Takes one step. Ends in the answer, an `ApiError` or a `NetError`; the session stays out of every report. */
export async function qrStep(step: QrStep, body: object = {}): Promise<unknown> {
  await quietly(awaitIdentity)
  const limit = AbortSignal.timeout(STEP_LIMIT_MS)
  const answer = await fetchRetry(apiUrl(`/auth/qr/${step}`), {
    method: 'POST',
    body: JSON.stringify(body),
    credentials: 'same-origin',
    signal: limit,
    headers: {
      'Content-Type': 'application/json',
      'Accept-Language': currentLang,
      'X-Client': clientId(),
      'X-App': APP_FLAVOUR,
      ...authorizationOf(getToken()),
    },
  })
  const data = await errorBody(answer)
  if (limit.aborted) throw new NetError(true)
  if (!answer.ok) throw refusalOf(answer.status, data)
  return data
}

function refusalOf(status: number, { message }: Record<string, unknown>) {
  if (hasTextKey(message)) return new ApiError(status, translate(message))
  if (typeof message === 'string' && message) return new ApiError(status, message)
  return new ApiError(status, translate('err.server'), true)
}
