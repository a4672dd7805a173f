/*
 * Checks the due days of to-dos and the fixed id of the next one.
 */
import { expect, it } from 'vitest'
import { nextOccurrenceId, todoDates } from './todos'

it('repeats a to-do on the calendar', () => {
  // Months are counted from the first due day, so 31 March can follow 28 February. Daily steps
  // from 1990 end after 10,000, in 2017, before the range begins.
  const cases: [due: string | null, repeat: Parameters<typeof todoDates>[0]['repeat'], days: string[]][] = [
    ['2026-01-31', 'month', ['2026-03-31', '2026-04-30']],
    ['2026-03-09', 'fortnight', ['2026-03-23', '2026-04-06', '2026-04-20']],
    ['2026-03-20', null, ['2026-03-20']],
    ['2026-03-09', null, []],
    ['1990-01-01', 'day', []],
    [null, 'day', []],
    ['soon', 'month', []],
  ]
  for (const [due, repeat, days] of cases) {
    expect(todoDates({ due, repeat }, '2026-03-10', '2026-04-30'), `${due} ${repeat}`).toEqual(days)
  }
})

it('gives the next to-do the same id on every phone', () => {
  expect(nextOccurrenceId('abc')).toBe('7f91b946-03ee-4b5f-b71a-831365e50fa8')
})
