import { useState } from 'preact/hooks'
import { api } from '../../../core/request/api'
import { useAuth } from '../../../core/session/profile'
import { getToken } from '../../../core/session/token'
import { storyErrorText } from '../content/errorText'
import { useDeviceRestore } from './deviceAccounts'

/** Offers a phone that starts without a session the accounts it had before. */
export function useAccountRestore(onRestored: () => Promise<unknown>) {
  const auth = useAuth()
  const [isNew] = useState(() => getToken() === null)
  const [restore, dismiss] = useDeviceRestore(isNew)
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string>()

  async function restoreDeviceAccount(userId: string) {
    setBusy(true)
    setError(undefined)
    try {
      const { takeSession } = await import('./takeSession')
      await takeSession(auth, () => restoreSession(userId))
      dismiss()
      await onRestored()
    } catch (failure) {
      setError(storyErrorText(failure))
    } finally {
      setBusy(false)
    }
  }

  return { restore, busy, error, dismiss, restoreDeviceAccount }
}

/** A session of an account that was used on this device before, whoever is signed in now. */
export const restoreSession = (userId: string) =>
  api('/auth/device/restore', {
    method: 'POST',
    body: JSON.stringify({ userId }),
    headers: { Authorization: '' },
  })
