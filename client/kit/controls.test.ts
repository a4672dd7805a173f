/*
 * Checks the sums behind the calendar and the slider without drawing anything. Dates are compared
 * as local day keys, so the time zone of the machine doesn't matter.
 */
import { expect, test } from 'vitest'
import { localDayKey } from '../core/platform/localDay'
import { monthGrid, weekStartOf } from '../core/platform/months'
import { firstOfPage } from './MonthPick'
import { dotSpacing, labelSpacing, tickValues } from './ticks'

// Months count from 0, weekdays from Monday as 1 to Sunday as 7. February 2026 begins on a Sunday
// and fills four weeks exactly, so no days of its neighbours are added.
test.each<[year: number, month: number, firstWeekday: number, from: string, to: string]>([
  [2026, 1, 7, '2026-02-01', '2026-02-28'],
  [2026, 2, 1, '2026-02-23', '2026-04-05'],
  [2026, 11, 6, '2026-11-28', '2027-01-01'],
])('the weeks of %d, month %d, from weekday %d', (year, month, firstWeekday, from, to) => {
  const days = monthGrid(year, month, firstWeekday).map(localDayKey)
  expect([days[0], days.at(-1), days.length % 7]).toEqual([from, to, 0])
})

test('a week begins where the locale says, and on Monday where nobody knows', () => {
  expect([weekStartOf('he'), weekStartOf('ru'), weekStartOf('?')]).toEqual([7, 1, 1])
})

test('the page of years ends with the newest allowed one, or holds the year as its fifth', () => {
  expect(firstOfPage(2026, undefined, '2026-10-12')).toBe(2015)
  // Pages hold twelve years, counted back from the newest: 2015 to 2026, then 2003 to 2014.
  expect(firstOfPage(2014, undefined, '2026-10-12')).toBe(2003)
  expect(firstOfPage(2031, '2019-01-01')).toBe(2031)
  expect(firstOfPage(2026)).toBe(2022)
})

test('a slider shows as many dots and names as there is room for', () => {
  const labels = (width: number) => tickValues(0, 120, labelSpacing(120, 30, width, 3))
  expect(labels(200)).toEqual([0, 30, 60, 90, 120])
  expect(labels(120)).toEqual([0, 60, 120])
  expect(labels(5)).toEqual([0, 120])
  expect(dotSpacing(120, 5, 120 - 44)).toBe(20)
  // Ticks are multiples of the step, not counted from the minimum: 0.2 and 0.4, not 0.1, 0.3 and
  // 0.5.
  expect(tickValues(0.1, 0.5, 0.2)).toEqual([0.2, 0.4])
})
