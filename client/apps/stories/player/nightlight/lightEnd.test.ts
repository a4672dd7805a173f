/*
 * Checks when the light goes out by replaying whole evenings on an invented clock. `evening` feeds
 * a list of story states through `momentsAfter`, `lightEnd` and `gainOf`, in the order the
 * dialog's fade uses, and answers with the light at a chosen minute. Times count from 0, so no
 * real clock is involved. Further tests cover how often a fade is looked at and the text on the
 * panel.
 */
import { beforeAll, expect, test } from 'vitest'
import { loadCatalogue, translate } from '../../../../core/text/catalogue'
import { gainOf, stepOf } from '../../light/lasting'
import { lightEnd, momentsAfter, NO_MOMENTS, type Playing, timeText } from './lightEnd'
import type { LightTail } from './settings'

const MINUTE = 60_000
const PLAYS: Playing = { playing: true, ended: false, isNextPending: false, noise: null }
const PAUSED: Playing = { ...PLAYS, playing: false }
const OVER: Playing = { ...PAUSED, ended: true }

type Change = [minute: number, story: Playing]

/** Lets an evening pass, with a look at the light every quarter of a minute. */
function evening(changes: Change[], tail: LightTail, chosenAt: number | null = null) {
  // Each call starts again from minute 0, because the moments build on those of the look before
  // and can't be worked out for a single minute.
  return (minute: number) => {
    let moments = NO_MOMENTS
    for (let now = 0; now <= minute * MINUTE; now += MINUTE / 4) {
      // Takes the last change that has begun, so changes must be listed in rising order; before
      // the first one the story plays.
      const story = changes.findLast(([from]) => from * MINUTE <= now)?.[1] ?? PLAYS
      moments = momentsAfter(moments, story, now)
      const end = lightEnd(moments, story, tail, chosenAt)
      if (now === minute * MINUTE) return { end, gain: gainOf(end, now), now }
    }
    // Reached when the minute isn't on the grid: 17.6 falls between the looks at 17.5 and 17.75.
    throw new Error('Look at whole quarters of a minute.')
  }
}

const noiseUntil = (minute: number): Playing => ({ ...OVER, noise: minute * MINUTE })
const next: Playing = { ...OVER, isNextPending: true }

// The last column maps minutes to the expected gain, which is the square of the fade's remaining
// share. Ended at 5 with tail '15', the light fades from 15 to 20: at 17.5 half is left, so 0.25.
// In a long pause, 3 of 10 minutes left give 0.09.
test.each<[name: string, changes: Change[], tail: LightTail, gains: Record<number, number>]>([
  ['a story plays all night', [], '15', { 600: 1 }],
  ['15 minutes', [[5, OVER]], '15', { 5: 1, 15: 1, 17.5: 0.25, 20: 0 }],
  ['30 minutes', [[0, OVER]], '30', { 20: 1, 25: 0.25, 30: 0 }],
  ['no light', [[1, OVER]], '0', { 1: 1, 1.25: 0.25, 1.5: 0 }],
  ['until the white noise ends', [[0, noiseUntil(20)]], '30', { 10: 1, 15: 0.25, 20: 0 }],
  [
    'out with the noise, it stays out',
    [
      [0, noiseUntil(20)],
      [20, OVER],
    ],
    '30',
    { 20: 0, 21: 0 },
  ],
  [
    'the noise is stopped early',
    [
      [0, noiseUntil(20)],
      [5, OVER],
    ],
    '30',
    { 15: 1, 25: 0.25, 30: 0 },
  ],
  ['a long pause', [[10, PAUSED]], '15', { 120: 1, 125: 0.25, 130: 0 }],
  [
    'a pause that ends',
    [
      [10, PAUSED],
      [128, PLAYS],
      [129, PAUSED],
    ],
    '15',
    { 127: 0.09, 128: 1, 200: 1 },
  ],
  [
    'the next story is due',
    [
      [0, next],
      [30, OVER],
    ],
    '15',
    { 30: 1, 42.5: 0.25, 45: 0 },
  ],
  [
    'the story is heard again',
    [
      [0, OVER],
      [14, PLAYS],
      [20, OVER],
    ],
    '15',
    { 13.5: 0.09, 14: 1, 30: 1, 35: 0 },
  ],
])('the light after the story: %s', (_, changes, tail, gains) => {
  const lightAt = evening(changes, tail)
  for (const [minute, gain] of Object.entries(gains)) {
    expect(lightAt(Number(minute)).gain, `minute ${minute}`).toBeCloseTo(gain, 5)
  }
})

test.each([
  [10_000, 30_000],
  [40_000, 45_000],
])('"no light", chosen %d ms after the end, takes until %d ms', (chosenAt, out) => {
  // Before 25 s the choice changes nothing and the end stays at 30 s; at 40 s it gives 40 + 5 = 45
  // s.
  expect(evening([[0, OVER]], '0', chosenAt)(1).end?.at).toBe(out)
})

test('a fade is looked at often enough to be smooth', () => {
  const lightAt = evening([[0, OVER]], '15')
  const stepAt = (minute: number) => stepOf(lightAt(minute).end, lightAt(minute).now)
  // The fade runs from minute 10 to 15; minute 9.75 is exactly 15 s before it.
  expect([stepAt(1), stepAt(9.75), stepAt(12)]).toEqual([15_000, 15_000, 1_500])
  // One second before the fade begins, the step shrinks to that second, so the next look meets its
  // start.
  expect(stepOf({ at: 0, fadeMs: 300_000 }, -301_000)).toBe(1_000)
})

beforeAll(() => loadCatalogue('en'))

test('the panel tells where the voice is, and later how long the light lasts', () => {
  const end = { at: 15 * MINUTE, fadeMs: 5 * MINUTE }
  const over = { ended: true, at: 270, len: 270 }
  const left = (n: number) => translate('dur.min', { n })
  expect(timeText({ ended: false, at: 59.9, len: 270 }, null, 0)).toBe('0:59 / 4:30')
  expect(timeText({ ended: false, at: 59.9, len: 0 }, null, 0)).toBe('0:59')
  expect(timeText(over, end, 0)).toBe(translate('snd.lightSoon', { t: left(10) }))
  // Minutes are rounded up: 61 s left read as 2, and 30 s as 1.
  expect(timeText(over, end, end.at - 61_000)).toBe(translate('snd.lightDim', { t: left(2) }))
  expect(timeText(over, end, end.at - 30_000)).toBe(translate('snd.lightDim', { t: left(1) }))
})
