import { safeGet, safeSet } from '../platform/storage'
import { clearMigratingToken, getMode, migratingToken } from './modes'
import { identityStore, persistIdentity } from './record'
import { getToken } from './token'

const CHAT_TOKEN_KEY = 'nuvika.chat.token'
const UNREAD_KEY = 'nuvika.chat.unread'

/** The token the support chat speaks with: the session's, or its own while the diary lives on the device. */
export const chatToken = (): string | null => (getMode() === 'cloud' ? getToken() : storedChatToken())

export const hasChatToken = () => chatToken() !== null

/** The chat's own token, whatever the mode. */
export const storedChatToken = () => identityStore.getItem(CHAT_TOKEN_KEY)

export function keepChatToken(token: string) {
  identityStore.setItem(CHAT_TOKEN_KEY, token)
  persistIdentity()
}

/** Forgets a token that the service no longer knows. */
export function dropChatToken(token: string | null) {
  if (!token) return
  if (storedChatToken() === token) clearChatToken()
  if (migratingToken() === token) clearMigratingToken()
}

export function clearChatToken() {
  identityStore.removeItem(CHAT_TOKEN_KEY)
  identityStore.removeItem(UNREAD_KEY)
  persistIdentity()
}

export const setChatUnread = (count: number) => safeSet(UNREAD_KEY, String(count))
export const chatUnread = (): number => Number(safeGet(UNREAD_KEY)) || 0
