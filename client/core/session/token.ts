import { quietly } from '../platform/jobs'
import { recordOf } from '../platform/outside'
import { createNotifier } from '../platform/store'
import { unreadableAnswer } from '../request/errors'
import { durableAvailable } from '../storage/nativeStore'
import { ISSUED_KEY, identityStore, identityWritten, noteToken, persistIdentity, TOKEN_KEY } from './record'

export { diaryIdentity, setDiaryIdentity } from './diaryIdentity'
export { isSignedOut } from './record'

/** The token of a diary that lives only on this device. */
export const LOCAL_TOKEN = 'local'

/** The header that names who asks; none for a diary that lives only on this device. */
export const authorizationOf = (token: string | null) =>
  token && token !== LOCAL_TOKEN ? { Authorization: `Bearer ${token}` } : undefined

let cached: { token: string | null } | undefined

/** The token of the signed-in session. */
export const getToken = (): string | null => (cached ? cached.token : identityStore.getItem(TOKEN_KEY))

/** Keeps the token in memory, where the shell guards the identity and no other page can change it. */
export function cacheToken(): void {
  if (durableAvailable()) cached = { token: identityStore.getItem(TOKEN_KEY) }
}

/** When the session began, in ms; 0 when nobody knows. */
export const tokenIssuedAt = (): number => Number(identityStore.getItem(ISSUED_KEY)) || 0

/** Tells that somebody signed in or out: what was fetched for the family before is nobody's business any more. */
export const sessionChanges = createNotifier()

/** Signs in with a token, or forgets the one there is. Its safe keeping is waited for in `awaitIdentity`. */
export function setToken(token: string | null | undefined, at = Date.now()): void {
  const isOther = getToken() !== (token || null)
  keepToken(token, at, false)
  if (isOther) sessionChanges.notify()
}

/** Goes on with a token that the app got by itself: nobody has signed in. */
export const takeOwnToken = (token: string): void => keepToken(token, Date.now(), true)

function keepToken(token: string | null | undefined, at: number, isOwnDoing: boolean) {
  if (durableAvailable()) cached = { token: token || null }
  if (token) {
    identityStore.setItem(TOKEN_KEY, token)
    identityStore.setItem(ISSUED_KEY, String(at))
  } else {
    identityStore.removeItem(TOKEN_KEY)
    identityStore.removeItem(ISSUED_KEY)
  }
  if (token !== LOCAL_TOKEN) callHook(token || null)
  if (!token) return
  noteToken(isOwnDoing)
  persistIdentity()
}

/** Keeps every new token in a second place; called without one, and `signedOut`, at a sign-out. */
type TokenHook = (token: string | null, signedOut?: boolean) => Promise<void> | void

let hook: TokenHook = () => {}
let hookCall: Promise<void> = Promise.resolve()

export function setTokenHook(next: TokenHook): void {
  hook = next
  hookCall = Promise.resolve()
}

function callHook(token: string | null, signedOut = false) {
  hookCall = (async () => hook(token, signedOut))()
  // Who needs the outcome waits for it in `awaitIdentity`.
  void quietly(() => hookCall)
}

/** Ends when the session has been given into safe keeping; fails when its second place refused it. */
export async function awaitIdentity(): Promise<void> {
  await hookCall
  await identityWritten()
}

/**
 * Keeps the sign-out, so that a wiped page doesn't sign the family in again. Unless it is `final`, the service may
 * be asked for the accounts of this device.
 */
export async function signOutIdentity(isFinal = true): Promise<void> {
  callHook(null, true)
  persistIdentity(true, isFinal)
  await awaitIdentity()
}

/** Whether two tokens open the same account: a session may go on under a new one. */
export const isSameAccount = (one: unknown, other: string | null | undefined): boolean =>
  typeof one === 'string' &&
  !!one &&
  (one === other || (!!ownerOfToken(one) && ownerOfToken(one) === ownerOfToken(other)))

/** Whether the account of a session is still open, or still nobody's: a session may be exchanged for a newer one. */
export const isStillOpen = (session: string | null): boolean =>
  getToken() === session || isSameAccount(getToken(), session)

/** The session with which its account goes on: it may have been exchanged for a newer one. */
export function newestSession(session: string): string {
  const open = getToken()
  return open && isSameAccount(open, session) ? open : session
}

let shown: string | undefined

/** Notes for whose account this page shows a profile and its children; nobody's without a session. */
export const showFamilyOf = (token: string | null): void => {
  shown = ownerOfToken(token)
}

/**
 * Whether another page of the app has opened another account since, or ended the session: these children aren't its
 * own.
 */
export function isShownOtherFamily(): boolean {
  const token = getToken()
  if (!shown || !token) return shown !== undefined
  const owner = ownerOfToken(token)
  const isKnown = [shown, owner].every((each) => each?.startsWith('account:'))
  return isKnown && shown !== owner
}

/** The token in an answer that opens a session. */
export function tokenIn(answer: unknown): string {
  const { token } = recordOf(answer)
  if (typeof token !== 'string' || !token) throw unreadableAnswer()
  return token
}

/** Whose token this is, as far as it can be read. */
export function ownerOfToken(token: string | null | undefined): string | undefined {
  if (!token || token === LOCAL_TOKEN) return undefined
  const [first = ''] = token.split('.')
  try {
    const [user, ...rest] = atob(first.replaceAll('-', '+').replaceAll('_', '/')).split(':')
    return user && rest.length > 0 ? `account:${user}` : undefined
  } catch {
    return `credential:${token}`
  }
}
