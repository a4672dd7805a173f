import { quietly } from '../platform/jobs'
import { steadyNow } from '../platform/steadyClock'
import { chatToken, dropChatToken } from '../session/chatCredential'
import { getMode, isMigrating, mirrorOn } from '../session/modes'
import { awaitIdentity, getToken, isStillOpen } from '../session/token'
import { durableState } from '../storage/durable'
import { reportStall } from '../storage/nativeStore'
import { translate } from '../text/catalogue'
import { readOnlyGate } from './access'
import {
  cacheAnswer,
  cachedAnswer,
  clearGetCache,
  isCachedPath,
  isDashboard,
  stampDashboard,
} from './answers'
import { withBaby } from './baby'
import { ApiError, NetError } from './errors'
import { apiHeaders } from './headers'
import { apiBase, apiUrl, raceHostsOnce } from './hosts'
import { localSide } from './localSide'
import { localWait, type WaitState } from './localWait'
import { noteServerDate } from './serverClock'
import { noteWrite } from './telling'
import { fetchOnce, fetchRetry, isBadGateway, isStrayPage, parseResponse } from './transport'
import { tellWidget } from './widgetHints'

export { guestWriteOpen, setReadOnly, withGuestRole } from './access'
export { clearGetCache } from './answers'
export { setCurrentBabyId, withBaby } from './baby'

const LIMIT_MS = 15_000
/** What even a slow line carries in a second. */
const SLOWEST_BYTES_PER_S = 32_000
const QUICK_LIMIT_MS = 4_000
const SLOW_LOCAL_MS = 2_000

/** How long a request may take that carries so many bytes. */
export const limitFor = (bytes: number) => LIMIT_MS + (1000 * bytes) / SLOWEST_BYTES_PER_S

export type ApiOptions = {
  /** Ask the service, not the diary on this device. */
  fresh?: boolean
  /** The same, and without the service there is no answer. */
  net?: boolean
  /** Give up after 4 seconds instead of 15. */
  quick?: boolean
  timeoutMs?: number
  /**
   * Never send a second time, to no host: for what would be made twice.
   * A `NetError` that is `sent` then means that it may have been made all the same.
   */
  once?: boolean
  /** Speak as the support chat does: always with the service, under the chat's own token. */
  chat?: boolean
  /** The diary on this device has this write already. */
  applied?: boolean
}

/** One request on its way: what it asks for, and how much patience it has left. */
type Call = {
  method: string
  /** As the caller gave it, and with the open child. */
  path: string
  fullPath: string
  init: RequestInit
  options: ApiOptions
  isRead: boolean
  /** The service answers, and not the diary that lives on this device alone. */
  isRemote: boolean
  /** The diary on this device has something to do with this path. */
  isCovered: boolean
  /** The answer is also kept in page storage. */
  isCached: boolean
  sentAt: number
  /** The same moment on the steady clock. */
  askedAt: number
  /** Whether the account that asks is still the one that is signed in. */
  isSameSession: () => boolean
  wait: WaitState
  /** Asks the service behind the caller's back. */
  revalidate: () => void
}

/** Asks the service. Ends in the answer's data, an `ApiError` or a `NetError`. */
export function api<Data>(path: string, init?: RequestInit, options?: ApiOptions): Promise<Data>
export async function api(path: string, init: RequestInit = {}, options: ApiOptions = {}): Promise<unknown> {
  const method = (init.method ?? 'GET').toUpperCase()
  const isRead = method === 'GET'
  // A phone that can't keep the session goes on serving its family.
  await quietly(awaitIdentity)
  if (!isRead) await durableState.tried?.()
  const session = getToken()
  const token = options.chat ? chatToken() : session
  if (!options.chat) {
    if (!isRead) refuseDuringMove(path, options)
    readOnlyGate(method, path, init.body)
  }

  const limit = new AbortController()
  const fullPath = withBaby(path)
  // Who asks under another name than the session's gets nothing of its diary, and leaves nothing in it.
  const isOwn = !new Headers(init.headers).has('Authorization')
  const call: Call = {
    method,
    path,
    fullPath,
    init: {
      ...init,
      method,
      signal: init.signal ?? limit.signal,
      credentials: apiBase() ? 'omit' : 'include',
      headers: apiHeaders(token, init),
    },
    options,
    isRead,
    isRemote: options.chat || getMode() !== 'local' || !localSide.respond,
    isCovered: isOwn && localSide.covers(fullPath),
    isCached: isOwn && isCachedPath(path),
    sentAt: Date.now(),
    askedAt: steadyNow(),
    isSameSession: () => isStillOpen(session),
    wait: { timedOut: false },
    revalidate: () => void quietly(() => api(path, init, { ...options, fresh: true })),
  }

  const known = await knownAnswer(call)
  if (known) return known.answer

  const giveUp = () => {
    limit.abort()
    // Another host may be quicker.
    if (call.isRemote && !init.signal) void raceHostsOnce()
  }
  const timer = setTimeout(giveUp, options.timeoutMs ?? (options.quick ? QUICK_LIMIT_MS : LIMIT_MS))
  const asking = ask(call)
  if (!isRead && session) noteWrite(asking, session)
  try {
    return await asking
  } finally {
    clearTimeout(timer)
  }
}

const ALLOWED_DURING_MOVE = [
  '/import/merge',
  '/photos/',
  '/me/push/token',
  '/auth/transfer/claim',
  '/auth/social',
  '/auth/device/restore',
  '/auth/logout',
]

/** While a diary is moving, a write could land in the one that is left behind. */
function refuseDuringMove(path: string, { applied }: ApiOptions) {
  const isMoving = localSide.isMoving() || isMigrating()
  const isHeld = localSide.isMerging() || (isMoving && !applied)
  if (isHeld && !ALLOWED_DURING_MOVE.some((start) => path.startsWith(start))) {
    throw new ApiError(423, translate('err.server'))
  }
}

/** What this device can answer at once; the service is asked behind its back when that may be old. */
async function knownAnswer(call: Call): Promise<{ answer: unknown } | undefined> {
  const { path, fullPath, isRead, options } = call
  if (!isRead || options.fresh || options.net || !mirrorOn()) return undefined
  if (call.isCovered && path !== '/me' && !isMigrating()) {
    const isReady = await diaryReady(call.wait)
    const isPartial = ['/calendar', '/search'].includes(path.split('?')[0] ?? '')
    const kept = isReady || !isPartial ? await readDiary(call, call.wait) : undefined
    if (kept?.ok) {
      if (!isReady) call.revalidate()
      if (isDashboard(path)) stampDashboard(fullPath, true)
      return { answer: await parseResponse(kept) }
    }
  }
  const cached = call.isCached ? cachedAnswer(fullPath) : undefined
  if (cached) call.revalidate()
  return cached
}

const diaryReady = (wait: WaitState) => fromDiary(localSide.ready(), false, 'syncReady', wait)

const readDiary = (call: Call, wait: WaitState) =>
  fromDiary(localSide.read(call.fullPath), undefined, 'offlineGet', wait)

/** The diary on this device may be slow or broken: the request goes on without it. */
const fromDiary = <Value, Fallback>(
  work: Promise<Value>,
  fallback: Fallback,
  label: string,
  wait: WaitState,
) =>
  localWait(
    work.catch(() => fallback),
    fallback,
    label,
    wait,
  )

async function ask(call: Call): Promise<unknown> {
  let data: unknown
  let isFromDiary = false
  try {
    data = await parseAnswer(call, call.isRemote ? await askService(call) : await askDiary(call))
  } catch (error) {
    const kept = await fallBack(call, error)
    if (!kept) throw error
    data = await parseResponse(kept)
    isFromDiary = true
  }
  if (call.isRemote) tellWidget(call.method, call.path, call.init.body)
  await remember(call, data, isFromDiary)
  return data
}

async function askService({ fullPath, path, init, options, sentAt }: Call): Promise<Response> {
  const answer = await (options.once ? fetchOnce : fetchRetry)(apiUrl(fullPath), init)
  noteServerDate(answer.headers.get('Date'), sentAt)
  if (isBadGateway(answer)) throw new NetError(true)
  if (/^\/survey\/(request|response)(\?|$)/.test(path) && isStrayPage(answer)) throw new NetError()
  return answer
}

/** The diary on this device answers for the service. It can't be hurried, only watched. */
async function askDiary({ method, path, fullPath, init }: Call): Promise<Response> {
  const startedAt = Date.now()
  const answer = await localSide.respond?.(apiUrl(fullPath), init)
  if (Date.now() - startedAt > SLOW_LOCAL_MS) reportStall(`местный ${method} ${path.split('?')[0]}`)
  if (!answer || isBadGateway(answer)) throw new NetError(true)
  return answer
}

/** Without a connection, the diary on this device is better than nothing. */
async function fallBack(call: Call, error: unknown): Promise<Response | undefined> {
  const { isRead, isCovered, options, path } = call
  if (!(error instanceof NetError) || !isRead || !isCovered || options.net || !mirrorOn()) return undefined
  const wait: WaitState = { timedOut: false }
  if (options.fresh && (path.split('?')[0] === '/me' || !(await diaryReady(wait)))) return undefined
  return readDiary(call, wait)
}

async function parseAnswer({ options, init }: Call, answer: Response): Promise<unknown> {
  try {
    return await parseResponse(answer)
  } catch (error) {
    if (error instanceof ApiError && error.status === 401 && options.chat && getMode() === 'local') {
      dropChatToken(new Headers(init.headers).get('Authorization')?.replace('Bearer ', '') ?? null)
    }
    throw error
  }
}

/** Brings what this device keeps in line with the answer; another account's answers are nothing to keep. */
async function remember(call: Call, data: unknown, isFromDiary: boolean): Promise<void> {
  const { path, fullPath, init, options, isRead, isCovered, isSameSession, wait, askedAt } = call
  if (!isRead) {
    const isCopied = isCovered && !options.applied && mirrorOn() && !isMigrating() && isSameSession()
    if (isCopied) await fromDiary(localSide.write(fullPath, init), undefined, 'запись после ответа', wait)
    clearGetCache()
    return
  }
  if (!isSameSession()) return
  const isNews = mirrorOn() && !isFromDiary
  if (isDashboard(path)) stampDashboard(fullPath, isFromDiary)
  if (isNews && call.isCached) cacheAnswer(fullPath, data)
  if (isNews && isCovered)
    await fromDiary(localSide.keep(fullPath, data, askedAt), undefined, 'зеркало', wait)
}
