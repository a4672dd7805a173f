import { quietly } from '../../../core/platform/jobs'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { api } from '../../../core/request/api'
import { ApiError } from '../../../core/request/errors'
import { LogoutPending, stopPush } from '../../../core/session/ending'
import { holdingDiaries } from '../../../core/session/moveLock'
import type { Auth } from '../../../core/session/profile'
import { getToken, tokenIssuedAt } from '../../../core/session/token'
// Without a network a browser couldn't load any more what clears these away.
import '../../../core/storage/diary'
import '../../../core/sync/outbox'
import '../../../diary/family/forget'
import { forgetFamily, sendBelongings } from './belongings'
import { SIGN_OUT } from './notes'

type Session = Pick<Auth, 'reload' | 'forgetMe'>
type Leaving = {
  deletes?: boolean
  /** Leaves although something waits that only this device has. */
  discard?: boolean
}

/**
 * Logs out, or deletes the account, and leaves nothing of the family on this device. Rejects with the error to show:
 * `LogoutPending` while something waits to be sent.
 */
export const leaveAccount = (auth: Session, { deletes = false, discard = false }: Leaving): Promise<void> =>
  holdingDiaries(async (isMoving) => {
    const sending = deletes || sendBelongings()
    if (!discard && (!(await sending) || (isMoving && !deletes))) throw new LogoutPending()
    // Whoever has been told what waits needn't wait for both.
    await Promise.all([sending, stopPush()])
    if (deletes) await deleteAccount()
    else await quietly(() => api('/auth/logout', { method: 'POST' }, { quick: true }))
    // An app that ends meanwhile goes on at its next start, unless another session has begun by then.
    safeSet(SIGN_OUT, String(tokenIssuedAt()))
    await clearAway(auth)
  })

/** Goes on where an earlier run ended, unless somebody has signed in since. */
export async function finishLeaving(auth: Session): Promise<void> {
  const isLeft = !getToken() || safeGet(SIGN_OUT) === String(tokenIssuedAt())
  if (isLeft) await clearAway(auth)
  else safeRemove(SIGN_OUT)
}

async function clearAway(auth: Session) {
  try {
    await forgetFamily()
  } finally {
    safeRemove(SIGN_OUT)
    auth.forgetMe()
    // A line that hangs must not hold up whoever has left already.
    void quietly(() => auth.reload())
  }
}

async function deleteAccount() {
  try {
    await api('/me', { method: 'DELETE' })
  } catch (error) {
    // The answer to an earlier try was lost: the account is gone.
    if (error instanceof ApiError && error.status === 401) return
    void quietly(async () => (await import('../../../core/session/push')).startPush())
    throw error
  }
}
