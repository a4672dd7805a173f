/*
 * Checks dayMarks on one small diary of March 2026 and monthBirthdayOn on a table of dates. Diary
 * times are built in the local zone, and now is fixed at noon of 5 March, which is where the
 * running sleep is cut off. The marks are turned into short strings, with a question mark after
 * planned events.
 */
import { expect, it, test } from 'vitest'
import { dayMarks, EMPTY_DIARY, monthBirthdayOn } from './dayMarks'

const NOW = new Date(2026, 2, 5, 12).getTime()
const at = (day: number, hour: number) => new Date(2026, 2, day, hour).toISOString()

it('marks the days of a sleep, and what was special, but not each cough of an illness', () => {
  const marks = dayMarks(
    {
      ...EMPTY_DIARY,
      sleeps: [
        { startedAt: at(1, 22), endedAt: at(2, 7) },
        { startedAt: at(4, 22), endedAt: null },
      ],
      illnesses: [{ id: 'ill', at: at(2, 9), untilAt: at(3, 9) }],
      health: [
        { id: 'cough', kind: 'symptom', at: at(3, 10) },
        { id: 'fever', kind: 'temp', at: at(4, 10), photoId: 'photo' },
      ],
      vaccinations: [{ at: '2026-03-08T12:00:00.000Z', planned: true }],
      visits: [
        { at: at(4, 9), planned: true },
        { at: at(4, 10), planned: false },
      ],
    },
    NOW,
  )
  const told = [...marks].map(([day, { filled, events }]) =>
    [day.slice(-2), filled ? 'filled' : '', ...events.map((event) => event.kind + (event.planned ? '?' : ''))]
      .filter(Boolean)
      .join(' '),
  )
  // The cough comes an hour after the illness ended, but on its last day, so 3 March is filled
  // without an event. On the 4th the visit that took place outweighs the planned one; the planned
  // shot leaves the 8th unfilled.
  expect(told.sort()).toEqual([
    '01 filled',
    '02 filled',
    '03 filled',
    '04 filled visit health photo',
    '05 filled',
    '08 shot?',
  ])
})

// A birth on the 31st is celebrated on 30 April, not on the 29th; 13 months give null, since after
// the first year only full years count.
test.each<[birthDate: string, day: string, months: number | null]>([
  ['2026-01-31', '2026-02-28', 1],
  ['2026-01-31', '2026-04-30', 3],
  ['2026-01-31', '2026-04-29', null],
  ['2026-01-31', '2027-02-28', null],
  ['2026-01-31', '2028-01-31', 24],
  ['2026-01-31', '2026-01-31', 0],
  ['2026-01-15', '2026-01-14', null],
  ['2026-01-15', '2025-12-15', null],
])('a child born on %s is celebrated on %s: %s', (birthDate, day, months) => {
  expect(monthBirthdayOn(birthDate, day)).toBe(months)
})
