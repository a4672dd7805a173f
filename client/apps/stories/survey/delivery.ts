import type { PollAnswer } from '../../../../shared/stories/poll'
import { isRecord, parseJson } from '../../../core/platform/outside'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { ApiError } from '../../../core/request/errors'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { sendStoryFeedback } from '../content/writes'

const PENDING = 'st.poll.pending'

/** Sends an answer; it waits on this device until the service has it. */
export function submitPollAnswer(answer: PollAnswer): Promise<void> {
  const text = JSON.stringify(answer)
  safeSet(PENDING, text)
  return deliver(answer, text)
}

/** Sends the answer that could not be sent the last time, if there is one. */
export async function sendPendingPoll(): Promise<void> {
  const text = safeGet(PENDING)
  const answer = parseJson(text)
  if (text && isAnswer(answer)) await deliver(answer, text)
}

async function deliver(answer: PollAnswer, text: string) {
  try {
    await ensureDeviceAccount()
    await sendStoryFeedback(answer)
  } catch (error) {
    if (!isFinal(error)) {
      console.error('Опрос не ушёл, попробуем при следующем запуске:', error)
      return
    }
  }
  // A newer answer may have taken its place meanwhile, and is on its own way.
  if (safeGet(PENDING) === text) safeRemove(PENDING)
}

const isAnswer = (value: unknown): value is PollAnswer => isRecord(value) && typeof value.id === 'string'

/** Not signed in, a diary on the move, too many at once: these pass. */
const PASSING = [401, 423, 429]

/** The service will never take this answer. */
const isFinal = (error: unknown) =>
  error instanceof ApiError && error.status >= 400 && error.status < 500 && !PASSING.includes(error.status)
