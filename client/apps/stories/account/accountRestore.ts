import { useState } from 'preact/hooks'
import { api } from '../../../core/request/api'
import { setCloudUnlessLocal } from '../../../core/session/modes'
import { useAuth } from '../../../core/session/profile'
import { getToken, setToken, tokenIn } from '../../../core/session/token'
import { translate } from '../../../core/text/catalogue'
import { useDeviceRestore } from './deviceAccounts'

/** Offers a phone that starts without a session the accounts it had before. */
export function useAccountRestore(onRestored: () => Promise<unknown>) {
  const { reload } = useAuth()
  const [isNew] = useState(() => getToken() === null)
  const [restore, dismiss] = useDeviceRestore(isNew)
  const [busy, setBusy] = useState(false)
  const [error, setError] = useState<string>()

  async function restoreDeviceAccount(userId: string) {
    setBusy(true)
    setError(undefined)
    try {
      const answer = await api('/auth/device/restore', {
        method: 'POST',
        body: JSON.stringify({ userId }),
        headers: { Authorization: '' },
      })
      const token = tokenIn(answer)
      setToken(token)
      setCloudUnlessLocal(token)
      if (!(await reload())) throw new Error(translate('err.server'))
      dismiss()
      await onRestored()
    } catch (failure) {
      setError((failure instanceof Error && failure.message) || translate('err.server'))
    } finally {
      setBusy(false)
    }
  }

  return { restore, busy, error, dismiss, restoreDeviceAccount }
}
