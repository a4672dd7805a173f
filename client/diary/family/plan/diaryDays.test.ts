/*
 * Runs one small diary through `dayMarks` with a fixed `now`, and a table of dates through
 * `monthBirthdayOn`. The marks of each day are flattened into a line of text, so a single
 * comparison covers which days appear, whether they are filled and the order of their events.
 */
import { expect, it } from 'vitest'
import { dayMarks, EMPTY_DIARY, monthBirthdayOn } from './diaryDays'

const now = new Date(2026, 2, 10, 12).getTime()

it('shows on each day what was new, and fills those on which anything was written down', () => {
  // The sleep without an end fills both 9 and 10 March, since it lasts until `now`. On 6 March a
  // planned and a given shot merge into one that is no longer planned.
  const marks = dayMarks(
    {
      ...EMPTY_DIARY,
      feedings: [{ at: '2026-03-02T08:00' }, { at: '2026-03-02T09:00', photoId: 'p' }],
      sleeps: [
        { startedAt: '2026-03-03T22:00', endedAt: '2026-03-04T07:00' },
        { startedAt: '2026-03-09T22:00', endedAt: null },
      ],
      vaccinations: [
        { at: '2026-03-05T12:00:00.000Z', planned: true },
        { at: '2026-03-06T12:00:00.000Z', planned: true },
        { at: '2026-03-06T12:00:00.000Z' },
      ],
      visits: [{ at: '2026-03-06T09:00' }],
      illnesses: [{ id: 'cold', at: '2026-03-07T10:00', untilAt: '2026-03-08T10:00' }],
      health: [
        { id: 'cold', kind: 'symptom', at: '2026-03-07T10:00' },
        { id: 'fever', kind: 'temp', at: '2026-03-08T18:00' },
        { id: 'rash', kind: 'symptom', at: '2026-03-12T10:00' },
      ],
    },
    now,
  )
  // A question mark stands for an event that is still only planned.
  const shown = [...marks].map(([date, { filled, events }]) => {
    const names = events.map(({ k, planned }) => k + (planned ? '?' : ''))
    return [date.slice(-2), filled ? 'filled' : 'empty', ...names].join(' ')
  })
  expect(shown.sort()).toEqual([
    '02 filled photo',
    '03 filled',
    '04 filled',
    '05 empty shot?',
    '06 filled visit shot',
    '07 filled',
    '08 filled',
    '09 filled',
    '10 filled',
    '12 filled health',
  ])
})

// February has no 31st, so its last day stands in. 28 February 2026 gives 13 months, neither in
// the first year nor a whole year, hence null.
it.each([
  ['2025-01-31', '2025-01-31', 0],
  ['2025-01-31', '2025-02-28', 1],
  ['2025-01-31', '2025-03-31', 2],
  ['2025-01-31', '2025-04-29', null],
  ['2025-01-31', '2026-02-28', null],
  ['2025-01-31', '2027-01-31', 24],
  ['2025-01-31', '2024-12-31', null],
])('celebrates a child of %s on %s: %s', (birthDate, date, months) => {
  expect(monthBirthdayOn(birthDate, date)).toBe(months)
})
