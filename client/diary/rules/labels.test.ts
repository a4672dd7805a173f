/*
 * Checks the small rules that turn diary values into labels: what a child wears, what a diaper
 * held, and numbers and sizes from outside. The expected labels are English, so the English texts
 * are loaded once before the tests run.
 */
import { beforeAll, expect, test } from 'vitest'
import { loadDiaryTexts } from '../texts'
import { diaperLabel, stoolColorCounts, stoolText } from './diapers'
import { healthDays, temperatureText } from './health'
import { isTileSize } from './profile'
import { activeWear, openWear, wearForm, wearMarkLabel } from './wear'

// Returning the promise makes the runner wait; the label functions answer at once and need their
// texts by then.
beforeAll(() => loadDiaryTexts('en'))

test('what a child wears all day has breaks, the rest has hours', () => {
  const own = { item: 'Splint', form: 'all' as const, until: null }
  // 'constructor' is a name that every plain object inherits, so a careless table lookup would
  // find something for it.
  expect(['patch', 'helmet', 'Splint', 'constructor'].map((item) => wearForm(item, null))).toEqual([
    'hours',
    'all',
    'hours',
    'hours',
  ])
  expect([wearMarkLabel('en', 'Splint', [own]), wearMarkLabel('en', 'patch', null)]).toEqual([
    'Splint · break',
    'Eye patch · worn',
  ])
  expect(activeWear([own, { ...own, item: 'helmet', until: '2026-03-01T00:00:00Z' }])).toEqual([own])
  const mark = (at: string, durationMs: number | null) => ({ name: 'patch', at, durationMs })
  // Read as text, the first looks later, but 01:00+03:00 is 22:00Z on the 8th, before 23:30Z. Only
  // comparing instants finds the right one.
  const [early, late] = [mark('2026-03-09T01:00:00+03:00', null), mark('2026-03-08T23:30:00Z', null)]
  expect(openWear([early, late], 'patch')).toBe(late)
  // The newest mark decides: once it has a length, an older one without a length does not count as
  // open.
  expect(openWear([early, { ...late, durationMs: 5 }], 'patch')).toBeUndefined()
})

test('a diaper says what was in it', () => {
  const diaper = { kind: 'both', color: 'green', texture: 'mushy' } as const
  expect([
    diaperLabel('en', diaper),
    diaperLabel('en', { ...diaper, potty: true }),
    diaperLabel('en', { ...diaper, bare: true }),
    stoolText('en', diaper),
    stoolText('en', { ...diaper, kind: 'wet' }),
  ]).toEqual([
    'Pee and poop',
    'Pee and poop in the potty',
    'Pee and poop without a diaper',
    'green, mushy',
    '',
  ])
  expect(stoolColorCounts([diaper, diaper, { ...diaper, kind: 'wet' }, { color: 'blue' }])).toEqual({
    green: 2,
  })
})

test('numbers from outside stay within their bounds', () => {
  // 0 falls back to the usual 30 like an unreadable value, whereas -3 is a number and is raised to
  // 1.
  expect([undefined, 'x', 0, 7.9, -3, 90].map(healthDays)).toEqual([30, 30, 30, 7, 1, 61])
  expect(['6x6', '7x1', '0x2', '2x3 '].map(isTileSize)).toEqual([true, false, false, false])
  expect([temperatureText(375, 'en'), temperatureText(370, 'de')]).toEqual(['37.5', '37,0'])
})
