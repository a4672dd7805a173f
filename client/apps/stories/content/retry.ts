import { pause } from '../../../core/platform/jobs'
import { ApiError, NetError } from '../../../core/request/errors'

const DEADLINE_MS = 30_000
const ATTEMPT_MS = 15_000
const FIRST_WAIT_MS = 1_000
const LONGEST_WAIT_MS = 5_000
const MOST_ATTEMPTS = 6

/**
 * Tries a read again while the network or the service fails, for half a minute at most.
 * The attempt gets the time it may take.
 */
export async function withRetry<Answer>(
  attempt: (timeoutMs: number) => Promise<Answer>,
  signal?: AbortSignal,
): Promise<Answer> {
  const deadline = Date.now() + DEADLINE_MS
  for (let tried = 0; ; tried++) {
    signal?.throwIfAborted()
    try {
      return await attempt(Math.min(ATTEMPT_MS, deadline - Date.now()))
    } catch (error) {
      signal?.throwIfAborted()
      const wait = Math.min(FIRST_WAIT_MS * 2 ** tried, LONGEST_WAIT_MS)
      const isLast = tried + 1 >= MOST_ATTEMPTS || Date.now() + wait >= deadline
      if (isLast || !isWorthRetrying(error)) throw error
      await pause(wait, signal)
    }
  }
}

function isWorthRetrying(error: unknown) {
  if (error instanceof ApiError) {
    return error.status >= 500 || (error.status === 200 && Boolean(error.generic))
  }
  // The platform's own network failure is a TypeError.
  return error instanceof NetError || error instanceof TypeError
}
