import { singleFlight } from '../platform/jobs'
import { api } from '../request/api'
import { ApiError } from '../request/errors'
import { chatToken, keepChatToken } from './chatCredential'
import { ensureDeviceAccount } from './deviceAccount'
import { getMode, migratingToken } from './modes'
import { identityWritten } from './record'
import { getToken, tokenIn } from './token'

export { chatToken } from './chatCredential'

/** The chat's token; made on demand, so that someone who never signed in can write to us too. */
export const ensureChatToken = singleFlight(async (): Promise<string> => {
  const known = chatToken() ?? (getMode() === 'local' ? migratingToken() : null)
  if (known) {
    if (getMode() === 'local') keepChatToken(known)
    return known
  }
  if (getMode() === 'cloud') {
    await ensureDeviceAccount()
    return getToken() ?? ''
  }
  const token = tokenIn(await api('/auth/device', { method: 'POST' }, { chat: true }))
  keepChatToken(token)
  await identityWritten()
  return token
})

/** Deletes the account that this token belongs to; one that is gone already is fine. */
export async function deleteAccountByToken(token: string): Promise<void> {
  try {
    await api('/me', { method: 'DELETE', headers: { Authorization: `Bearer ${token}` } }, { chat: true })
  } catch (error) {
    if (!(error instanceof ApiError && error.status === 401)) throw error
  }
}
