import { parseJson, recordOf } from '../platform/outside'
import { translate } from '../text/catalogue'
import { ApiError } from './errors'

let isReader = false

/** A guest whose time to write is over only reads. */
export function setReadOnly(readsOnly: boolean): void {
  isReader = readsOnly
}

export const isReadOnly = () => isReader

const READING_METHODS = ['GET', 'HEAD', 'OPTIONS']

let isAnothersPage = () => false

/** Refuses to send what a page shows of a family for as long as another page of the app has another one open, or none. */
export function holdWritesWhile(isAnothers: () => boolean): void {
  isAnothersPage = isAnothers
}

/** Signing in and out is possible all the same; a new account for what is shown is not. */
const isHeld = (method: string, path: string) =>
  !READING_METHODS.includes(method) &&
  (path === '/auth/device' || !path.startsWith('/auth/')) &&
  isAnothersPage()

/** What a guest may change all the same: their own account, the support chat, and the stories. */
const READ_ONLY_ALLOWED = [
  /^\/api\/auth\/./,
  /^\/api\/(voice\/links|alice\/link|alexa\/link)$/,
  /^\/api\/mcp\/connections(\/|$)/,
  /^\/api\/(space\/leave|invites\/redeem)$/,
  /^\/api\/me\/(push|push\/token|push\/live|lang|units|home|home-wide|home-auto|prefs|shelf|profile|sound|scene|menu-off|review-shown)$/,
  /^\/api\/me\/email\/./,
  /^\/api\/(feedback|ads\/attach|fault|diagnostics|ota\/test)$/,
  /^\/api\/(messages|funnel)\/./,
  /^\/api\/monitor\/(inbox|answer|off|cry|slept|offer)$/,
  /^\/api\/(notes|stories)(\/|$)/,
]

/** Whether someone who may only read can send this; the path begins with `/api`. */
export function mayWriteReadOnly(method: string, path: string): boolean {
  if (/^\/api\/webhook(\/|$)/.test(path)) return false
  if (READING_METHODS.includes(method)) return true
  if (path === '/api/me') return method === 'DELETE'
  return READ_ONLY_ALLOWED.some((allowed) => allowed.test(path))
}

/** Refuses a write that a guest may not make. A child's cry always gets through. */
export function readOnlyGate(method: string, path: string, body?: unknown): void {
  if (isHeld(method, path)) throw new ApiError(423, translate('err.session'))
  const tellsOfCry = recordOf(typeof body === 'string' ? parseJson(body) : body).cry === true
  if (!isReader || mayWriteReadOnly(method, `/api${path.split('?')[0]}`) || tellsOfCry) return
  throw new ApiError(403, translate('err.readOnly'), false, 'readOnly')
}

type Guest = { role?: string; writeUntil?: string | null }

/** A member with an end to their writing, who doesn't own the diary, is a guest. */
export const withGuestRole = <Profile extends Guest>(profile: Profile): Profile =>
  profile.writeUntil && profile.role !== 'owner' ? { ...profile, role: 'guest' } : profile

export const guestWriteOpen = ({ role, writeUntil }: Guest) =>
  role === 'guest' && !!writeUntil && Date.parse(writeUntil) > Date.now()

/** Whether the diary follows the child's own pace, and no table. */
export const ownPaceOn = (features: { ownPace?: unknown } | null | undefined) => features?.ownPace === true
