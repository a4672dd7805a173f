/*
 * Checks the way from a moment to a zone's wall clock and back, above all where a change of the
 * clocks skips or repeats a time.
 */
import { expect, it } from 'vitest'
import { sameTimeDaysBefore, zonedDayKey, zonedParts, zonedTime } from './zoneTime'

const BERLIN = 'Europe/Berlin'
const textOf = (instant: number) => new Date(instant).toISOString()

it('finds the moment of a time on the clocks of a zone', () => {
  const midnight = zonedParts(Date.parse('2026-03-08T23:00:00Z'), BERLIN)
  expect(midnight).toEqual({ year: 2026, month: 3, day: 9, hour: 0, minute: 0 })
  // For 02:30 in March the two offsets tried are two hours and one; the smaller gives 01:30Z,
  // which Berlin's clock shows as 03:30. In October, 01:30Z is the second 02:30.
  const moments: [minute: number, day: [number, number, number], zone: string, moment: string][] = [
    [9 * 60, [2026, 3, 9], BERLIN, '2026-03-09T08:00:00.000Z'],
    // The hour after two o'clock is missing in March, and comes twice in October.
    [2 * 60 + 30, [2026, 3, 29], BERLIN, '2026-03-29T01:30:00.000Z'],
    [2 * 60 + 30, [2026, 10, 25], BERLIN, '2026-10-25T01:30:00.000Z'],
    [0, [2026, 9, 6], 'America/Santiago', '2026-09-06T04:00:00.000Z'],
    [9 * 60, [2026, 3, 9], 'Asia/Kathmandu', '2026-03-09T03:15:00.000Z'],
    [9 * 60, [2026, 3, 9], 'Nowhere/Else', '2026-03-09T09:00:00.000Z'],
  ]
  for (const [minute, day, zone, moment] of moments) {
    expect(textOf(zonedTime(...day, minute, zone)), `${zone} ${day}`).toBe(moment)
  }
})

it('goes back whole days on the calendar', () => {
  const monday = Date.parse('2026-03-30T06:30:15Z')
  // It is 08:30:15 in Berlin on both days, yet only 47 hours lie between them, as the clocks went
  // forward on the 29th.
  expect(textOf(sameTimeDaysBefore(monday, 2, BERLIN))).toBe('2026-03-28T07:30:15.000Z')
  expect(textOf(sameTimeDaysBefore(monday, 2))).toBe('2026-03-28T06:30:15.000Z')
  const night = Date.parse('2026-03-08T23:30:00Z')
  // 23:30 in UTC is already 00:30 of the next day in Berlin.
  expect([zonedDayKey(night, BERLIN), zonedDayKey(night)]).toEqual(['2026-03-09', '2026-03-08'])
})
