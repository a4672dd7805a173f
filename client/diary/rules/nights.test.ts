/*
 * Checks which sleeps make up a night, how a night is cut out of longer spans, and how the usual
 * bedtime and the wakes are found. The table of cases is run on every clock in `CLOCKS`, whose
 * helpers turn plain hours into times and back. The last test works on raw records instead, many
 * of them broken.
 */
import { describe, expect, it } from 'vitest'
import { CLOCKS, liveBy } from './fakeClocks'
import { isNightSleep, nightSessions, nightSpans, usualBedMinute, wakeCount } from './nights'
import type { Sleep } from './records'

/**
 * Hours run on past midnight: 21 to 30 is from 21:00 to 06:00 the next morning, and -3.5 is 20:30
 * the evening before. Without `to` the child is still asleep.
 */
type Hours = [from: number, to?: number, kind?: Sleep['kind']]
type Case = { name: string; sleeps: Hours[]; night: Hours[]; now?: number; bed?: number }

/**
 * In minutes from midnight, negative for the evening before it: 210 minutes back is 20:30.
 */
const HALF_PAST_EIGHT = -210
/**
 * Similar rows differ in one thing. After a sleep from 19:00 to 20:45, half an hour awake keeps it
 * in the night, but more than two hours make it a nap. Asleep at 19:30 counts only with a usual
 * bedtime of 20:30. A sleep at 07:00 after an early start counts only when it was noted as night.
 */
const NIGHTS: Case[] = [
  { name: 'slept through', sleeps: [[21, 30]], night: [[21, 30]] },
  {
    name: 'woken once',
    sleeps: [
      [21, 25],
      [25.5, 30.5],
    ],
    night: [
      [21, 25],
      [25.5, 30.5],
    ],
  },
  { name: 'a nap', sleeps: [[14, 15.5]], night: [] },
  { name: 'a nap that was called a night', sleeps: [[13, 15, 'night']], night: [] },
  {
    name: 'a late morning that was called night',
    sleeps: [
      [21, 30],
      [34, 35, 'night'],
    ],
    night: [
      [21, 30],
      [34, 35],
    ],
  },
  { name: 'an early nap before the usual bedtime', sleeps: [[17.5, 18.25]], night: [], bed: HALF_PAST_EIGHT },
  {
    name: 'asleep since shortly before the usual bedtime',
    sleeps: [[19.5]],
    night: [[19.5, 19.75]],
    now: 19.75,
    bed: HALF_PAST_EIGHT,
  },
  { name: 'asleep at half past seven, without a usual bedtime', sleeps: [[19.5]], night: [], now: 19.75 },
  {
    name: 'an early start, and soon asleep again',
    sleeps: [
      [19, 20.75],
      [21.25, 30],
    ],
    night: [
      [19, 20.75],
      [21.25, 30],
    ],
  },
  {
    name: 'an evening nap, and awake for long',
    sleeps: [
      [19, 20.75],
      [23, 30],
    ],
    night: [[23, 30]],
  },
  {
    name: 'a nap after eight, and awake for long',
    sleeps: [
      [20.5, 21],
      [22.5, 30],
    ],
    night: [[22.5, 30]],
  },
  {
    name: 'up early, with a nap at seven',
    sleeps: [
      [21, 29.5],
      [31, 32],
    ],
    night: [[21, 29.5]],
  },
  {
    name: 'up early, and the parent says that it was still the night',
    sleeps: [
      [21, 29.5],
      [31, 32, 'night'],
    ],
    night: [
      [21, 29.5],
      [31, 32],
    ],
  },
  {
    name: 'awake for long before the morning',
    sleeps: [
      [21, 25.25],
      [28.5, 31],
    ],
    night: [
      [21, 25.25],
      [28.5, 31],
    ],
  },
]

describe.each(CLOCKS)('nights $name', (clock) => {
  const { at, hoursOf, hourOf, sleep } = liveBy(clock)

  it.each(NIGHTS)('know $name', ({ sleeps, night, now = 40, bed }) => {
    const rows = sleeps.map((hours) => sleep(...hours))
    const found = nightSessions(rows, at(now), bed ?? null)
    expect(found.flatMap(({ spans }) => hoursOf(spans))).toEqual(night)
    // The order of the records must not change anything, so the reversed list has to give the same
    // nights.
    expect(nightSessions(rows.toReversed(), at(now), bed ?? null)).toEqual(found)
  })

  it('begin at eight in the evening and end at eight in the morning', () => {
    // A sleep from 07:00 to 21:00 touches two nights and gives two pieces, an hour each. A noted
    // kind outweighs the clock: `day` gives nothing, and `night` keeps even 13:00 to 15:00 whole.
    const spansOf = (...[from, to = from, kind]: Hours) => hoursOf(nightSpans(at(from), at(to), kind))
    expect(spansOf(19, 33)).toEqual([[20, 32]])
    expect(spansOf(31, 45)).toEqual([
      [31, 32],
      [44, 45],
    ])
    expect(spansOf(21, 30, 'day')).toEqual([])
    expect(spansOf(13, 15, 'night')).toEqual([[13, 15]])
    const kinds = [isNightSleep(at(18), at(22)), isNightSleep(at(13), at(15)), isNightSleep(at(13), at(13))]
    expect(kinds).toEqual([true, false, true])
  })

  it('tell the usual bedtime once there are three, and count the wakes that a parent noted', () => {
    const nights = [
      sleep(-28, -17), // 20:00
      sleep(-3.5, 6), // 20:30
      { ...sleep(21.25, 30), nightWakes: 3 },
    ]
    // Of 20:00, 20:30 and 21:15 the middle one is the usual bedtime. At 07:00, an hour before the
    // last night is over, there is none yet, although that sleep has already ended.
    expect(usualBedMinute(nights, at(33))).toBe(HALF_PAST_EIGHT)
    expect(usualBedMinute(nights, at(31))).toBeNull()
    const last = nightSessions(nights, at(33)).at(-1)
    expect(last && [wakeCount(last), hourOf(last.from)]).toEqual([3, 21.25])
  })
})

it('reads a diary with broken rows, in any order, and leaves it as it is', () => {
  const rows: Sleep[] = [
    { id: 'offset', startedAt: '2026-03-08T23:00:00+02:00', endedAt: '2026-03-09T05:00:00Z', kind: null },
    { id: 'nap', startedAt: '2026-03-09T12:00:00Z', endedAt: '2026-03-09T13:00:00Z' },
    { id: 'forgotten', startedAt: '2026-02-05T21:00:00Z', endedAt: null },
    { id: 'no time', endedAt: '2026-03-09T05:00:00Z' },
    { id: 'null', startedAt: null, endedAt: null },
    { id: 'unreadable', startedAt: 'yesterday', endedAt: '2026-03-09T05:00:00Z' },
    { id: 'unreadable end', startedAt: '2026-03-08T22:00:00Z', endedAt: '24:00' },
    { id: 'backwards', startedAt: '2026-03-09T05:00:00Z', endedAt: '2026-03-08T22:00:00Z' },
  ]
  const before = structuredClone(rows)
  const now = Date.parse('2026-03-09T20:00:00Z')
  const found = nightSessions(rows, now)
  // The date is that of the morning after. The sleep with an offset began at 21:00 UTC on the 8th
  // and is filed under the 9th; the one that was never ended still counts as the night of its
  // start. Rows with a missing or unreadable time, or an end before their start, give no night.
  expect(found.map(({ date, rows }) => [date, rows.map(({ id }) => id)])).toEqual([
    ['2026-02-06', ['forgotten']],
    ['2026-03-09', ['offset']],
  ])
  expect(nightSessions(rows.toReversed(), now)).toEqual(found)
  // Sorting or mending the rows in place would show up here.
  expect(rows).toEqual(before)
})
