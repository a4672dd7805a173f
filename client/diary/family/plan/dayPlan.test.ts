/*
 * Checks the day plan and the patterns it can be compared with, on an invented child whose days in
 * January 2026 are all alike. Small helpers turn a day and a wall-clock time into records, and
 * clock turns results back into short text, so both sides of a comparison read as local time. Most
 * plan cases start from the same week at 15:00 on the 18th and override only what they are about.
 * The later cases call the wake, feeding and sleep calculations directly, with numbers small
 * enough to work out by hand.
 */
import { afterAll, describe, expect, it } from 'vitest'
import { HOUR_MS } from '../../../core/platform/spans'
import { type DayPlanInput, dayPlan, wakeSpans } from './dayPlan'
import { type Fed, feedDays } from './feedDays'
import { feedPattern, medianRounded, minuteOn, quartilesOf, weekSleepPattern } from './patterns'

const zone = process.env.TZ
// Must come before the records below are built: their times have no offset and are read in this
// zone.
process.env.TZ = 'Europe/Berlin'
afterAll(() => {
  process.env.TZ = zone
})

/** A time of January, on the family's clock. */
const on = (day: number, time: string) => new Date(`2026-01-${String(day).padStart(2, '0')}T${time}`)
const iso = (day: number, time: string) => on(day, time).toISOString()
/**
 * The Swedish locale prints 2026-01-18 07:00:00, of which characters 8 to 15 leave 18 07:00.
 */
const clock = (at: number) => new Date(at).toLocaleString('sv-SE').slice(8, 16)

let ids = 0
/**
 * A night needs until, the day on which it ends; null for to makes a sleep that is still running.
 */
const sleep = (day: number, from: string, to: string | null, until = day) => ({
  id: `s${++ids}`,
  startedAt: iso(day, from),
  endedAt: to && iso(until, to),
})
const bottle = (day: number, time: string, more: Partial<Fed> = {}): Fed => ({
  kind: 'bottle',
  amountMl: 100,
  at: iso(day, time),
  ...more,
})

/** Eight days of a steady child: to bed at nine, up at seven, a nap at noon, five bottles. */
const days = [11, 12, 13, 14, 15, 16, 17, 18]
/**
 * Each night begins on the day before, so the first one starts on the 10th. The 18th has no
 * feedings after 14:00, because now is 15:00 in the plans below.
 */
const week = {
  sleeps: days.flatMap((day) => [sleep(day - 1, '21:00', '07:00', day), sleep(day, '12:00', '13:30')]),
  feedings: days.flatMap((day) =>
    (day === 18 ? ['07:30', '11:00', '14:00'] : ['07:30', '11:00', '14:00', '17:00', '20:30']).map((time) =>
      bottle(day, time),
    ),
  ),
}

const plan = (more: Partial<DayPlanInput>) =>
  dayPlan({
    day: '2026-01-18',
    now: on(18, '15:00').getTime(),
    birthDate: '2025-01-01',
    forecast: true,
    ...week,
    ...more,
  })

describe('the day plan', () => {
  it('shows what was, and then what is to come', () => {
    const { sleeps, wakes, feeds } = plan({})
    // The last night is still to come, so only its hour is held to the twenties; the other two are
    // records and must match exactly.
    expect(sleeps.map(({ from, night }) => [clock(from), night])).toEqual([
      ['17 21:00', true],
      ['18 12:00', false],
      [expect.stringMatching(/^18 2\d:/), true],
    ])
    expect(wakes.slice(0, 2).map(({ from, to }) => [clock(from), clock(to)])).toEqual([
      ['18 07:00', '18 12:00'],
      ['18 13:30', expect.any(String)],
    ])
    expect(feeds.slice(0, 3).map(({ at }) => clock(at))).toEqual(['18 07:30', '18 11:00', '18 14:00'])
    expect(feeds.length).toBeGreaterThan(3)
    expect(plan({ forecast: false }).feeds).toHaveLength(3)
  })

  it('follows the family’s own rhythm and plan', () => {
    // One feeding at 06:10 and a rhythm of three hours give 09:10, 12:10 and 15:10.
    const own = plan({
      feedings: [bottle(18, '06:10')],
      now: on(18, '08:00').getTime(),
      ownFeedMs: 3 * HOUR_MS,
    })
    expect(own.feeds.slice(0, 4).map(({ at }) => clock(at).slice(3))).toEqual([
      '06:10',
      '09:10',
      '12:10',
      '15:10',
    ])
    const feedPlan = {
      slots: [
        { t: '14:30', ml: 90 },
        { t: '18:00', ml: 90 },
      ],
      tz: 'Europe/Berlin',
    }
    // The slot at 14:30 lies before now and doesn't appear; the one at 18:00 follows the three
    // recorded feedings.
    expect(plan({ feedPlan }).feeds.map(({ at }) => clock(at).slice(3))).toEqual([
      '07:30',
      '11:00',
      '14:00',
      '18:00',
    ])
  })

  it('draws a running sleep to its expected end, and only then the time awake', () => {
    // The last entry of the week is the noon nap of the 18th; a nap running since 14:30 takes its
    // place. Without a forecast it is drawn up to now, 15:00. With one it ends at 16:00, an hour
    // and a half long like the naps of the week.
    const sleeps = [...week.sleeps.slice(0, -1), sleep(18, '14:30', null)]
    const now = on(18, '15:00').getTime()
    const seen = plan({ sleeps, now, forecast: false })
    expect([clock(seen.sleeps.at(-1)?.to ?? 0), clock(seen.wakes.at(-1)?.to ?? 0)]).toEqual([
      '18 15:00',
      '18 14:30',
    ])
    const foreseen = plan({ sleeps, now }).sleeps.find(({ from }) => clock(from) === '18 14:30')
    expect(clock(foreseen?.to ?? 0)).toBe('18 16:00')
  })

  it('takes tomorrow from the last week, and from nothing else', () => {
    const tomorrow = plan({ day: '2026-01-19' })
    expect(tomorrow.sleeps.map(({ from, to, night }) => [clock(from), clock(to), night])).toEqual([
      ['18 21:00', '19 07:00', true],
      ['19 12:00', '19 13:30', false],
      ['19 21:00', '20 07:00', true],
    ])
    expect(tomorrow.feeds.map(({ at }) => clock(at))[0]).toBe('19 07:30')
    // With no records to learn from, tomorrow stays empty instead of being filled with assumed
    // times.
    expect(plan({ day: '2026-01-19', sleeps: [], feedings: [] })).toEqual({
      sleeps: [],
      wakes: [],
      feeds: [],
    })
  })
})

it('counts as awake what lasts from ten minutes to eight hours', () => {
  const minute = 60_000
  // The first sleep ends at 1 ms and the second starts that many minutes later, so the gap is
  // exact. Both limits belong to the range: 10 and 480 minutes count, 9 and 481 don't.
  const gap = (minutes: number) =>
    wakeSpans(
      [
        { from: 0, to: 1 },
        { from: 1 + minutes * minute, to: 2 + minutes * minute },
      ],
      0,
      0,
      0,
    ).length
  expect([9, 10, 480, 481].map(gap)).toEqual([0, 1, 1, 0])
})

describe('a usual day', () => {
  // Feedings on the hour from 08:00, which is where the expected gap of one hour comes from.
  const dayWith = (day: number, count: number) =>
    Array.from({ length: count }, (_, hour) => bottle(day, `${String(8 + hour).padStart(2, '0')}:00`))
  const patternOf = (...counts: number[]) => {
    const feedings = counts.flatMap((count, index) => dayWith(12 + index, count))
    return feedPattern(feedDays(feedings, { days: 7, now: on(18, '23:00').getTime() }))
  }

  it('has the feedings that at least half of the days had', () => {
    expect(patternOf(8, 8)).toBeNull()
    expect(patternOf(8, 8, 7, 9)).toMatchObject({
      feeds: 8,
      slots: { length: 8 },
      perMl: 100,
      gapMs: HOUR_MS,
    })
    // The middle of 2, 2, 9 and 9 is 5.5, rounded to 6. Two days alone, as in the first case, make
    // no pattern.
    expect(patternOf(2, 2, 9, 9)).toMatchObject({ feeds: 6, slots: { length: 6 } })
    expect(patternOf(1, 1, 1, 8)?.slots).toHaveLength(1)
  })

  it('finds the middle of bedtimes on both sides of midnight', () => {
    const beds = ['21:00', '22:00', '21:00', '22:00']
    const sleeps = beds.map((bed, index) => sleep(13 + index, bed, '07:00', 14 + index))
    // The middle of 21:00 and 22:00 is 21:30, or 21 * 60 + 30 = 1290 minutes; 07:00 is 420.
    expect(weekSleepPattern(sleeps, on(18, '12:00').getTime())).toMatchObject({
      bedMin: 1290,
      upMin: 420,
      bedSpread: null,
    })
    // A middle of 1.5 is rounded up to 2. The quartiles are right for unsorted values too, and two
    // values are too few for them.
    expect([medianRounded([1, 2]), quartilesOf([5, 1, 4, 2, 3]), quartilesOf([1, 2])]).toEqual([
      2,
      [2, 4],
      null,
    ])
  })

  it('tells a minute of the day on the wall clock, also in the night that is an hour shorter', () => {
    // In Berlin the clock jumps from 02:00 to 03:00 on this day. Minute 480 must still read 08:00,
    // where 480 minutes elapsed since midnight would read 09:00. Minutes below 0 or above 1440 run
    // into the neighbouring days.
    const at = minuteOn(new Date('2026-03-29T12:00').getTime())
    expect(
      [at(8 * 60), at(-60), at(1_500)].map((moment) => new Date(moment).toLocaleString('sv-SE').slice(5, 16)),
    ).toEqual(['03-29 08:00', '03-28 23:00', '03-30 01:00'])
  })
})

it('tells the feedings of the night, by the clock or by the night that was', () => {
  const feedings = [
    bottle(17, '21:30'),
    bottle(17, '12:00', { kind: 'breast', durationMs: 60_000 }),
    bottle(3, '12:00'),
  ]
  // Two days reach back to the 17th, so the bottle of the 3rd is left out of the count.
  const options = { days: 2, now: on(18, '12:00').getTime() }
  const [day] = feedDays(feedings, options)
  expect(day).toMatchObject({ date: '2026-01-17', count: 2, nightCount: 1, breastMs: 60_000 })
  // This night begins at 22:00, after the bottle of 21:30, which therefore no longer counts as a
  // night feeding; without given nights it did.
  const nights = [{ date: '2026-01-18', from: on(17, '22:00').getTime(), to: on(18, '06:00').getTime() }]
  expect(feedDays(feedings, { ...options, nights })[0]?.nightCount).toBe(0)
})
