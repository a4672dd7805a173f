/*
 * Feeds reportListening a written row of playback reports and looks at the last progress it sends.
 * The clock is set by hand before each report, so the seconds must come from the voice's position
 * and not from ticks. The closing report of each row is silent, which makes the listener send its
 * final sum.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Story } from '../../../../shared/stories/records'
import { createStore } from '../../../core/platform/store'
import { DEFAULT_CASTING } from './casting'
import { reportListening } from './listeningReport'
import { NOWHERE, type PlayerState } from './state'

vi.mock('../../../core/reports/usage', () => ({ firstActionEvent() {} }))

const story: Story = { id: 'owl', title: 'Owl', minutes: 4, age: 4, lang: 'en', segments: [] }

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

/** Each report of the player: seconds since the last one, where the voice is, and `!` when it is silent. */
test.each([
  ['a pause', '0:0 5:5! 60:5 10:15!', 1, 15],
  ['a jump', '0:0 5:5 0.2:200 5:205!', 1, 10],
  ['a quick voice', '0:0 10:13!', 1.3, 10],
  ['a phone that slept until long after the end', '0:0 1:1 3600:240!', 1, 240],
])('the seconds that were heard count, with %s', (_, reports, speed, heardSec) => {
  const state = createStore<PlayerState>({
    story,
    isMissing: false,
    casting: DEFAULT_CASTING,
    span: NOWHERE,
    isPartial: false,
    speed,
  })
  const progress = vi.fn()
  const stop = reportListening(state, { progress, loaded() {}, fail() {}, finish() {}, close() {} })
  // For the jump: 5 s are heard, then 195 s of story in 0.2 s of clock count as 0.2, then 5 more;
  // 10.2 rounds to 10. For the quick voice, 13 s of story at 1.3 are 10 s of listening.
  for (const [, afterSec, at, silence] of reports.matchAll(/([\d.]+):(\d+)(!?)/g)) {
    // A sleeping page runs no timers, so the clock moves without them.
    vi.setSystemTime(Date.now() + Number(afterSec) * 1000)
    const playback = { playing: !silence, at: Number(at), len: 240, ended: false, wait: false, noise: null }
    state.set({ ...state.get(), playback })
  }
  stop()
  expect(progress.mock.lastCall).toEqual([expect.objectContaining({ mode: 'audio', listenedSec: heardSec })])
})
