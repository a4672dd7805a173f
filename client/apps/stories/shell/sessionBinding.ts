import { inTurn, quietly } from '../../../core/platform/jobs'
import { askPhone } from '../../../core/platform/native/ask'
import { SecureStorage } from '../../../core/platform/native/secureStorage'
import { parseJson, recordOf } from '../../../core/platform/outside'
import { safeHas, safeRemove, safeSet } from '../../../core/platform/storage'
import { api } from '../../../core/request/api'
import { ApiError } from '../../../core/request/errors'
import { deviceId } from '../../../core/session/identity'
import { getToken, setToken, setTokenHook, tokenIssuedAt } from '../../../core/session/token'
import { openAnew } from '../updates/busy'

/** The session as the phone's secure storage keeps it and shares it between a person's devices. */
type SessionBinding = { token: string; at: number; dev?: string }

const ITEM = 'session'
const LOCAL = 'local'
/** Somebody signed out on this phone; what their other devices keep must not sign it in again. */
const SIGNED_OUT = 'nuvika.signedOut'
/** Older builds noted it where a sign-out clears everything away. */
const SIGNED_OUT_BEFORE = 'stories.signedOut'

/**
 * Keeps the session in secure storage, so that a new phone or a wiped page is signed in again.
 * For iPhones whose app has no identity store of its own.
 */
export async function bindSession(): Promise<void> {
  const writeInTurn = inTurn()
  const write = async (job: () => Promise<unknown>) => {
    // Every request waits until the session is kept.
    const isWritten = await askPhone(
      writeInTurn(job).then(() => true),
      false,
    )
    if (!isWritten) throw new Error('The secure storage does not answer')
  }
  let device: string | undefined
  setTokenHook(async (token, signedOut) => {
    if (token) {
      for (const mark of [SIGNED_OUT, SIGNED_OUT_BEFORE]) safeRemove(mark)
      await write(() => keep({ token, at: tokenIssuedAt(), dev: device }))
    } else if (signedOut) {
      safeSet(SIGNED_OUT, '1')
      await write(() => SecureStorage.removeItem(ITEM))
    }
  })
  const page = { token: getToken(), at: tokenIssuedAt() }
  const isUnchanged = () => getToken() === page.token && tokenIssuedAt() === page.at

  async function read() {
    device = await deviceId(true)
    await SecureStorage.setSynchronize(true)
    return { bound: readBinding(await SecureStorage.getItem(ITEM)) }
  }

  async function compare(bound: SessionBinding | undefined) {
    if (!isUnchanged() || safeHas(SIGNED_OUT) || safeHas(SIGNED_OUT_BEFORE)) return
    if (bound && adoptsAtOnce(page, bound, device)) {
      safeSet('nuvika.mode', 'cloud')
      return take(bound)
    }
    if (!page.token || page.token === LOCAL || bound?.token === page.token) return
    const winner = await winnerOf(page, bound, device)
    if (!isUnchanged()) return
    if (winner === 'page') await keep({ token: page.token, at: page.at, dev: device })
    if (winner === 'binding' && bound) take(bound)
  }

  const reading = read()
  try {
    const kept = await askPhone(reading, undefined)
    if (kept) return await compare(kept.bound)
  } catch (error) {
    console.error('связка не прочиталась:', error)
    throw error
  }
  // The app opens without it. A session that is found later has the page open anew, unless somebody has signed in.
  void quietly(async () => {
    const { bound } = await reading
    await compare(bound)
    if (bound && getToken() === bound.token && !isUnchanged()) await openAnew()
  })
}

type PageSession = { token: string | null; at: number }

/** A page without a session takes the kept one; a local diary only gives way to this very phone's newer one. */
function adoptsAtOnce(page: PageSession, bound: SessionBinding, device: string | undefined): boolean {
  if (!page.token) return true
  return page.token === LOCAL && bound.dev !== undefined && bound.dev === device && bound.at > page.at
}

async function winnerOf(
  page: PageSession,
  bound: SessionBinding | undefined,
  device: string | undefined,
): Promise<'page' | 'binding' | undefined> {
  if (!bound) return 'page'
  if (bound.dev !== undefined && bound.dev === device) {
    if (bound.at > page.at) return 'binding'
    if (bound.at && page.at) return 'page'
  }
  try {
    await api('/me', {}, { quick: true, fresh: true })
    return 'page'
  } catch (error) {
    const isRefused = error instanceof ApiError && (error.status === 401 || error.status === 403)
    return isRefused ? 'binding' : undefined
  }
}

const take = ({ token, at }: SessionBinding) => setToken(token, at || Date.now())

const keep = (binding: SessionBinding) => SecureStorage.setItem(ITEM, JSON.stringify(binding))

/** Older builds kept the bare token. */
function readBinding(text: string | null): SessionBinding | undefined {
  if (!text) return undefined
  const { token, at, dev } = recordOf(parseJson(text))
  if (typeof token !== 'string' || typeof at !== 'number') return { token: text, at: 0 }
  return typeof dev === 'string' ? { token, at, dev } : { token, at }
}
