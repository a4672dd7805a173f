/*
 * Sends survey answers to a service in the same process that can be told to fail, and checks which
 * of them wait in storage for another try. After each failure the fault is lifted and the waiting
 * answer is sent again. The module is imported only after the globals are replaced.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createService } from '../../../../service/service'
import type { PollAnswer } from '../../../../shared/stories/poll'
import { TestStorage } from '../../../../tests/phone/nodeShell'

const service = createService()
vi.stubEnv('VITE_API_HOSTS', 'http://service.test')
vi.stubGlobal('location', { search: '' })
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('fetch', (url: string, init?: RequestInit) => service.respond(new Request(url, init)))
const { sendPendingPoll, submitPollAnswer } = await import('./delivery')

/**
 * Each call has an id of its own, by which an answer is found again among those received.
 */
const answer = (): PollAnswer => ({
  id: crypto.randomUUID(),
  kind: 'like',
  why: 'settings',
  first: ['art'],
  missing: ['older'],
  job: 'sleep',
  english: null,
  other: '',
  note: '',
  version: '1',
  platform: 'web',
})
const path = '/stories/feedback'
const isWaiting = () => localStorage.getItem('st.poll.pending') !== null

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  service.faults.reset()
  service.received.surveys.length = 0
  localStorage.removeItem('st.poll.pending')
})

it('keeps an answer until the service has it, and gives up only what it will never take', async () => {
  // A lost connection, a busy service, too many requests and a missing permission may all pass, so
  // the answer waits. A 400 would come again for the same answer, so it is dropped.
  for (const [fault, waits] of [
    [{ kind: 'drop' }, true],
    [{ kind: 'json503' }, true],
    [{ kind: 'refuse', status: 429 }, true],
    [{ kind: 'refuse', status: 401 }, true],
    [{ kind: 'refuse', status: 400 }, false],
  ] as const) {
    service.faults.set({ ...fault, path })
    const sent = answer()
    await submitPollAnswer(sent)
    expect(isWaiting(), JSON.stringify(fault)).toBe(waits)
    service.faults.reset()
    await sendPendingPoll()
    // What waited has now arrived; what was dropped never does. Either way nothing is left
    // waiting.
    expect(service.received.surveys.some(({ id }) => id === sent.id)).toBe(waits)
    expect(isWaiting()).toBe(false)
  }
})

it('leaves a newer answer alone when an older one arrives late', async () => {
  service.faults.set({ kind: 'slow', ms: 100, times: 1, path })
  const late = submitPollAnswer(answer())
  // The list is empty once the first request has used up its fault. Only then may the next one be
  // set, or it could hit the wrong request.
  await vi.waitFor(() => expect(service.faults.list()).toEqual([]))
  service.faults.set({ kind: 'refuse', status: 429, times: 1, path })
  await submitPollAnswer(answer())
  await late
  // The older answer got through in the end, but what waits by then is the newer one, and that
  // success must not clear it.
  expect(isWaiting()).toBe(true)
  await sendPendingPoll()
  expect(service.received.surveys).toHaveLength(2)
})
