/*
 * Checks the two estimates shown while a story is made: the writing step, worked out from elapsed
 * time, and the state of cover, scenes and voice, worked out from the story.
 */
import { describe, expect, it } from 'vitest'
import type { OwnStory } from '../../../../shared/stories/records'
import { madeState, waitStep } from './making'

it('tells from the clock how far the writing is', () => {
  // Five minutes of story are expected to take 20 + 7 × 5 = 55 s. So 4.4 s is a share of 0.08,
  // where step 1 begins, and 77 s is exactly 1.4, not yet late.
  const at = (seconds: number) => waitStep(seconds, 5)
  expect([0, 4.3, 4.4, 16.5, 46.75].map((seconds) => at(seconds).step)).toEqual([0, 0, 1, 2, 3])
  expect([at(77).isLate, at(77.5).isLate]).toEqual([false, true])
})

describe('a story that is being made', () => {
  const story: Pick<OwnStory, 'segments' | 'minutes'> = { segments: [], minutes: 5 }

  it.each<[string, Partial<OwnStory>, 'queued' | 'ready' | undefined, object]>([
    ['gets its cover first', { drawing: true }, 'queued', { cover: 'now', scenes: 'wait', voice: 'now' }],
    ['then its scenes', { drawing: true, art: 'a' }, 'ready', { cover: 'done', scenes: 'now', total: 3 }],
    [
      'is read with fewer pictures',
      { art: 'a', scenes: [{ at: 0 }] },
      'ready',
      { scenes: 'done', isSettled: true },
    ],
    [
      'has failed without a voice',
      { art: 'a' },
      undefined,
      { voice: 'fail', scenes: 'fail', isSettled: true },
    ],
    ['is waited for while it is read in', { art: 'a' }, 'queued', { isSettled: false }],
  ])('%s', (_what, more, voice, state) => {
    expect(madeState({ ...story, ...more }, voice)).toMatchObject(state)
  })
})
