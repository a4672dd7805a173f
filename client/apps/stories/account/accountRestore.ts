import { useState } from 'preact/hooks'
import { api } from '../../../core/request/api'
import { useAuth } from '../../../core/session/profile'
import { getToken } from '../../../core/session/token'
import { useAttempts } from './attempts'
import { useDeviceRestore } from './deviceAccounts'

/** Offers a phone that starts without a session the accounts it had before. */
export function useAccountRestore(onRestored: () => Promise<unknown>) {
  const auth = useAuth()
  const [isNew] = useState(() => getToken() === null)
  const [restore, dismiss] = useDeviceRestore(isNew)
  const { busy, trouble, attempt } = useAttempts()

  const restoreDeviceAccount = (userId: string) =>
    attempt(async (options) => {
      const { takeSession } = await import('./takeSession')
      await takeSession(auth, () => restoreSession(userId), options)
      dismiss()
      await onRestored()
    })

  return { restore, busy, trouble, dismiss, restoreDeviceAccount }
}

/** A session of an account that was used on this device before, whoever is signed in now. */
export const restoreSession = (userId: string) =>
  api('/auth/device/restore', {
    method: 'POST',
    body: JSON.stringify({ userId }),
    headers: { Authorization: '' },
  })
