import { api } from '../request/api'
import { drainRunning, hasPending } from '../sync/outbox'
import { waitForDrain } from '../sync/writes'
import { translate } from '../text/catalogue'
import { getMode } from './modes'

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
  await waitForDrain(DRAIN_LIMIT_MS)
  if (hasPending() || drainRunning()) throw new Error(translate('err.failed'))
}
