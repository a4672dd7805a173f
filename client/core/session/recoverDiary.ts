import { singleFlight } from '../platform/jobs'
import { recordOf } from '../platform/outside'
import { api } from '../request/api'
import { unreadableAnswer } from '../request/errors'
import { localSide } from '../request/localSide'
import { drainRunning, hasPending } from '../sync/outbox'
import { waitForDrain } from '../sync/writes'
import { translate } from '../text/catalogue'
import { getMode, mergingToken, setShared } from './modes'

const DRAIN_LIMIT_MS = 15_000

/** Opens the diary that a message of the support brings back, and takes the current one along into it. */
export async function recoverDiary(messageId: string): Promise<void> {
  if (getMode() === 'cloud') await refuseWhileNeeded()
  if (!localSide.moveDiary) throw new Error(translate('err.diaryTransfer'))
  await localSide.moveDiary(async () => {
    // An earlier try may have spent the message's code already.
    const token = mergingToken()
    return token ? { token } : recoveryCode(messageId)
  })
}

async function recoveryCode(messageId: string): Promise<string> {
  const path = `/messages/${encodeURIComponent(messageId)}/recovery`
  const { code } = recordOf(await api(path, { method: 'POST' }, { chat: true }))
  if (typeof code !== 'string' || !code) throw unreadableAnswer()
  return code
}

/**
 * A diary that others write too, or that still has something to send, must not be left behind. A second tap would take
 * what the first one sends for that.
 */
const refuseWhileNeeded = singleFlight(async () => {
  const me = await api<{ shared?: boolean; role?: string }>('/me', {}, { fresh: true })
  setShared(me.shared === true)
  if (me.shared || me.role !== 'owner') throw new Error(translate('chat.recoveryBlocked'))
  await waitForDrain(DRAIN_LIMIT_MS)
  if (hasPending() || drainRunning()) throw new Error(translate('err.failed'))
})
