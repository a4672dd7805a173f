import { quietly, singleFlight } from '../platform/jobs'
import { api } from '../request/api'
import { translate } from '../text/catalogue'
import { getMode, setCloudUnlessLocal } from './modes'
import { awaitIdentity, getToken, takeOwnToken, tokenIn } from './token'

const createAccount = singleFlight(async () => {
  const token = tokenIn(await api('/auth/device', { method: 'POST' }))
  // Someone may have signed in while the answer was on its way; their session stays.
  if (!getToken()) {
    takeOwnToken(token)
    setCloudUnlessLocal(token)
  }
  await quietly(awaitIdentity)
})

/** Gives a device that nobody signed in on an account of its own, before the first thing it wants to keep. */
export async function ensureDeviceAccount(): Promise<void> {
  if (!getToken()) await createAccount()
}

const DRAIN_LIMIT_MS = 15_000

/** Opens, in the place of the current diary, the one that a message of the support brings back. */
export async function recoverDiary(_messageId: string): Promise<void> {
  if (getMode() === 'cloud') await refuseWhileNeeded()
  // The message's code opens the old diary once, and moving a diary is still to come: it isn't spent yet.
  throw new Error(translate('err.diaryTransfer'))
}

/** A diary that others write too, or that still has something to send, must not be left behind. */
async function refuseWhileNeeded() {
  const me = await api<{ shared?: boolean; role?: string }>('/me', {}, { fresh: true })
  if (me.shared || me.role !== 'owner') throw new Error(translate('chat.recoveryBlocked'))
  const [{ waitForDrain }, { drainRunning, hasPending }] = await Promise.all([
    import('../sync/writes'),
    import('../sync/outbox'),
  ])
  await waitForDrain(DRAIN_LIMIT_MS)
  if (hasPending() || drainRunning()) throw new Error(translate('err.failed'))
}
