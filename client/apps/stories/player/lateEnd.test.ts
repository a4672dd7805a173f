/*
 * Plays playback reports into a real store on a fake clock and reads back endedUnheardAt, which
 * noticeLateEnd writes there. Sleep is a clock that jumps while no timer runs; a long wait awake
 * is time in which the timers do run. That difference alone decides whether an end counts as late.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { HOUR_MS, SECOND_MS } from '../../../core/platform/spans'
import { createStore } from '../../../core/platform/store'
import { DEFAULT_CASTING } from './casting'
import { IDLE } from './engine/track'
import { noticeLateEnd } from './lateEnd'
import { change, NOWHERE, type PlayerState } from './state'

const LENGTH = 240

function open() {
  const state = createStore<PlayerState>({
    casting: DEFAULT_CASTING,
    isMissing: false,
    span: NOWHERE,
    isPartial: false,
    speed: 1,
  })
  const stop = noticeLateEnd(state)
  const hear = (at: number, playing = at < LENGTH) =>
    change(state, { playback: { ...IDLE, at, len: LENGTH, playing, ended: at >= LENGTH } })
  return { hear, stop, endedUnheardAt: () => state.get().endedUnheardAt }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it.each([
  ['reads on', true, LENGTH - 1],
  ['rests, and is started on the locked screen', false, 0],
])('knows when a story ended that %s while the page slept', (_how, playing, leftSeconds) => {
  const { hear, stop, endedUnheardAt } = open()
  hear(1, playing)
  // A voice at second 239 of 240 that is started at 1 is due 239 seconds on; a resting one is due
  // at once.
  const due = Date.now() + leftSeconds * SECOND_MS
  vi.setSystemTime(Date.now() + HOUR_MS)
  // All that was missed comes at once.
  for (const at of [2, 120, LENGTH]) hear(at)
  expect(endedUnheardAt()).toBe(due)
  // The same end, heard again an hour later, must not move the time already noted.
  vi.advanceTimersByTime(HOUR_MS)
  hear(LENGTH)
  expect(endedUnheardAt()).toBe(due)
  hear(0)
  expect(endedUnheardAt()).toBeUndefined()
  stop()
})

it('takes no end for a late one after a long pause, or a jump', () => {
  const { hear, stop, endedUnheardAt } = open()
  hear(LENGTH - 1, false)
  vi.advanceTimersByTime(HOUR_MS)
  // Heard while awake, this sets the due time anew, to one second from now.
  hear(LENGTH - 1)
  hear(LENGTH)
  expect(endedUnheardAt()).toBeUndefined()
  stop()
})
