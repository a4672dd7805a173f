/*
 * Checks which day a child's age counts from, and that leaps counted from such a day take turns
 * and keep to whole days. The last part runs once for each clock in `CLOCKS`, since midnight
 * depends on it.
 */
import { describe, expect, test } from 'vitest'
import { ageBaseDate, correctedBirthDate } from './ages'
import { CLOCKS, liveBy } from './fakeClocks'
import { currentLeap, leapRange } from './leaps'

test('a child born early is as old as if it had been born on time, for two years', () => {
  const child = (pretermWeeks?: number) => ({ birthDate: '2026-01-01', pretermWeeks })
  expect([6, 2, -2, undefined].map((weeks) => correctedBirthDate(child(weeks)))).toEqual([
    '2026-02-12',
    '2026-01-15',
    '2025-12-18',
    '2026-01-01',
  ])
  // Two weeks early is under the least of three, so the birthday stays; six weeks add 42 days,
  // until the child is past two years.
  const bases = [2, 6].map((weeks) => ageBaseDate(child(weeks), '2026-06-01'))
  expect([...bases, ageBaseDate(child(6), new Date('2028-01-02'))]).toEqual([
    '2026-01-01',
    '2026-02-12',
    '2026-01-01',
  ])
})

test('leaps follow each other', () => {
  const at = (day: string) => {
    const { current, next } = currentLeap('2026-01-01', new Date(`${day}T12:00Z`))
    return [current?.n, next?.n]
  }
  // A next leap is named only while none is running: on 5 February the first still runs, a day
  // later the second is ahead.
  expect([at('2026-02-05'), at('2026-02-06'), at('2029-01-01')]).toEqual([
    [1, undefined],
    [undefined, 2],
    [undefined, undefined],
  ])
})

describe.each(CLOCKS)('$name', (clock) => {
  const { hoursOf } = liveBy(clock)
  test('a leap begins and ends at midnight', () => {
    const [year, month, day] = clock.evening
    // A leap of a day that ends with the evening: its weeks lie before it.
    const base = new Date(Date.UTC(year, month, day - 7)).toISOString().slice(0, 10)
    const [span] = hoursOf([leapRange(base, { from: 1, to: 1 })])
    expect(span?.map((hour) => Math.round(hour * 1000) / 1000)).toEqual([0, 24])
  })
})
