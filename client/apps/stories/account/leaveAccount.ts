import { quietly } from '../../../core/platform/jobs'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { api } from '../../../core/request/api'
import { ApiError, NetError } from '../../../core/request/errors'
import { stopPush } from '../../../core/session/ending'
import { holdingDiaries } from '../../../core/session/moveLock'
import type { Auth } from '../../../core/session/profile'
import { getToken, isSameAccount, tokenIssuedAt } from '../../../core/session/token'
// Without a network a browser couldn't load any more what clears these away.
import '../../../core/storage/diary'
import '../../../core/sync/outbox'
import '../../../diary/family/forget'
import { forgetFamily, sendBelongings } from './belongings'
import { type Loss, WouldLose } from './losses'
import { SIGN_OUT } from './notes'

type Session = Pick<Auth, 'reload' | 'forgetMe'>
type Leaving = {
  deletes?: boolean
  /** The family has been told what only this device has, and gives it up. */
  discard?: boolean
}

/**
 * Logs out, or deletes the account, and leaves nothing of the family on this device. Rejects with the error to show,
 * or with `WouldLose`.
 */
export const leaveAccount = (auth: Session, { deletes = false, discard = false }: Leaving): Promise<void> =>
  holdingDiaries(async (isMoving) => {
    const sending = deletes ? undefined : sendBelongings()
    if (sending && !discard) {
      const losses = [...(await sending), ...(isMoving ? [DIARY_ON_ITS_WAY] : [])]
      if (losses.length > 0) throw new WouldLose(losses)
    }
    // Whoever has been told what waits needn't wait for both.
    await Promise.all([sending, stopPush()])
    if (deletes) await deleteAccount()
    else await quietly(() => api('/auth/logout', { method: 'POST' }, { quick: true }))
    // An app that ends meanwhile goes on at its next start.
    safeSet(SIGN_OUT, String(tokenIssuedAt()))
    await clearAway(auth)
  })

const DIARY_ON_ITS_WAY: Loss = { what: 'changes', isWaiting: true }

/** Goes on where an earlier run ended. A session that has begun since stays open. */
export async function finishLeaving(auth: Session): Promise<void> {
  const isLeft = !getToken() || safeGet(SIGN_OUT) === String(tokenIssuedAt())
  await clearAway(auth, isLeft)
}

async function clearAway(auth: Session, endsSession = true) {
  try {
    await forgetFamily({ endsSession })
  } finally {
    safeRemove(SIGN_OUT)
    auth.forgetMe()
    // A line that hangs must not hold up whoever has left already.
    void quietly(() => auth.reload())
  }
}

/** The session whose account the service may have deleted without our hearing of it. */
let unheard: string | null = null

async function deleteAccount() {
  try {
    // Each try has to be seen here, to know what an answer means.
    await api('/me', { method: 'DELETE' }, { once: true })
  } catch (error) {
    if (isGone(error)) return
    if (error instanceof NetError && error.sent) unheard = getToken()
    void quietly(async () => (await import('../../../core/session/push')).startPush())
    throw error
  }
}

/** Only after a try without an answer does the service's refusal of the session mean that the account is deleted. */
const isGone = (error: unknown) =>
  error instanceof ApiError && error.status === 401 && !error.generic && isSameAccount(unheard, getToken())
