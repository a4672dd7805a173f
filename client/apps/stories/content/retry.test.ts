/*
 * Runs `withRetry` on a fake clock, which also drives `Date.now`, to check which errors are tried
 * again, when attempts start and how leaving stops them. Each outcome is caught at once, so that a
 * rejection while the clock advances doesn't count as unhandled.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ApiError, NetError } from '../../../core/request/errors'
import { withRetry } from './retry'

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

const SECOND = 1000

// Waits of 1, 2, 4, 5 and 5 seconds put the six attempts at 0, 1, 3, 7, 12 and 17.
test.each([
  ['a lost connection', new NetError(), [0, 1, 3, 7, 12, 17]],
  ['a service that is down', new ApiError(503, ''), [0, 1, 3, 7, 12, 17]],
  ['a success that can’t be read', new ApiError(200, '', true), [0, 1, 3, 7, 12, 17]],
  ['a story that is gone', new ApiError(404, ''), [0]],
  ['a refusal', new ApiError(403, ''), [0]],
])('%s is tried again when that may help', async (_, error, startsAfterSeconds) => {
  const start = Date.now()
  const starts: number[] = []
  const outcome = withRetry(async () => {
    starts.push((Date.now() - start) / SECOND)
    throw error
  }).catch((failure) => failure)
  await vi.advanceTimersByTimeAsync(60 * SECOND)
  expect(await outcome).toBe(error)
  expect(starts).toEqual(startsAfterSeconds)
})

test('slow attempts end after half a minute in all, and get no more time than is left', async () => {
  const budgets: number[] = []
  const outcome = withRetry(async (timeoutMs) => {
    budgets.push(timeoutMs)
    await new Promise((resolve) => setTimeout(resolve, timeoutMs))
    throw new NetError(true)
  }).catch((failure) => failure)
  await vi.advanceTimersByTimeAsync(60 * SECOND)
  expect(await outcome).toBeInstanceOf(NetError)
  // The first attempt uses 15 seconds and the wait 1, which leaves 14 of the 30.
  expect(budgets).toEqual([15_000, 14_000])
})

test.each([
  ['during the wait', 500, 0],
  ['during an attempt', 500, 800],
])('leaving %s ends everything', async (_, leaveAfterMs, attemptMs) => {
  const leaving = new AbortController()
  const attempt = vi.fn(async () => {
    await new Promise((resolve) => setTimeout(resolve, attemptMs))
    throw new NetError()
  })
  const outcome = withRetry(attempt, leaving.signal).catch((failure) => failure)
  setTimeout(() => leaving.abort(), leaveAfterMs)
  // A second attempt could start after 1000 ms at the earliest, so at 900 the outcome must come
  // from leaving.
  await vi.advanceTimersByTimeAsync(900)
  expect(await Promise.race([outcome, 'still waiting'])).toMatchObject({ name: 'AbortError' })
  await vi.advanceTimersByTimeAsync(60 * SECOND)
  expect(attempt).toHaveBeenCalledTimes(1)
})
