/*
 * Holds the growth reminders and the clothing-size forecast to known dates and sizes. The first
 * group turns local times into instants, asks for the checks due and compares them as local text.
 * The second makes measurements from chosen deviations with `heightAtZ` and gives them to
 * `sizeForecast` at one fixed moment.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { DAY_MS } from '../../../core/platform/spans'
import { SIZE_CHARTS } from '../../rules/sizes'
import { type CareItem, dueGrowthChecks, growthCheckDates, nextMonthBirthday } from './checks'
import { heightAtZ } from './percentiles'
import { growthSpread, sizeForecast } from './sizeForecast'

const zone = process.env.TZ
beforeAll(() => {
  // The expected times are those of this zone, whose clocks go forward on 29 March 2026.
  process.env.TZ = 'Europe/Berlin'
})
afterAll(() => {
  process.env.TZ = zone
})

/**
 * A text with a time is read on the local clock, a bare date as midnight UTC, which here is still
 * the same day.
 */
const local = (text: string) => new Date(text).getTime()
const shown = (at: number) => new Date(at).toLocaleString('sv-SE').slice(0, 16)

describe('a check of growth', () => {
  const weigh = (lastWeightAt: string, now: string) =>
    growthCheckDates(
      { birthDate: '2026-03-01', lastWeightAt: new Date(lastWeightAt).toISOString() },
      { weight: { early: 14, later: 30 } },
      local(now),
    ).map(({ at }) => shown(at))

  it('comes at ten in the morning, on both sides of a change of the clocks', () => {
    // 20 March is 19 days after birth, under the limit of 60, so 14 days are added; 5 May is 65
    // days after, so 30 are. A check due at exactly `now` is left out.
    expect(weigh('2026-03-20T18:40', '2026-03-21T12:00')).toEqual(['2026-04-03 10:00'])
    expect(weigh('2026-05-05T18:40', '2026-05-06T12:00')).toEqual(['2026-06-04 10:00'])
    expect(weigh('2026-03-20T18:40', '2026-04-03T10:00')).toEqual([])
  })

  // Three days' lead plans 7 June. Noted at 09:00 on the 8th, an item is told at ten that day;
  // noted at noon on the 9th, at ten on the 10th. By then a shot, cut to its bare date, is already
  // due, while the visit at 14:00 local time is still ahead.
  it.each<[kind: CareItem['kind'], at: string, createdAt: string, reminder: string[]]>([
    ['shot', '2026-06-10T12:00:00.000Z', '2026-06-01T12:00', ['2026-06-07 10:00']],
    ['shot', '2026-06-10T12:00:00.000Z', '2026-06-08T09:00', ['2026-06-08 10:00']],
    ['shot', '2026-06-10T12:00:00.000Z', '2026-06-09T12:00', []],
    ['visit', '2026-06-10T12:00:00.000Z', '2026-06-09T12:00', ['2026-06-10 10:00']],
  ])('reminds of a %s at %s that was noted at %s: %s', (kind, at, createdAt, reminder) => {
    const nextCare = { kind, at, label: '', createdAt: new Date(createdAt).toISOString() }
    const due = dueGrowthChecks(
      { baby: { birthDate: '2026-03-01' }, nextCare },
      { careLeadDays: 3 },
      local('2026-06-01T12:00'),
    )
    expect(due.map((check) => shown(check.at))).toEqual(reminder)
  })

  it('celebrates each month on its last day when it has no other', () => {
    const birthdayAfter = (now: string) => nextMonthBirthday('2025-01-31', local(now))
    const days = ['2025-02-01', '2025-03-01', '2027-01-30'].map((now) => birthdayAfter(now))
    expect(days.map((day) => day && [shown(day.at), day.n])).toEqual([
      ['2025-02-28 11:00', 1],
      ['2025-03-31 11:00', 2],
      ['2027-01-31 11:00', 24],
    ])
    expect(birthdayAfter('2027-02-01')).toBeUndefined()
  })
})

describe('the next clothing size', () => {
  const now = Date.parse('2026-06-01T10:00:00Z')
  const child = { sex: 'm' as const, birthDate: '2025-12-01' }
  const measured = (daysAgo: number, z: number) => {
    const at = now - daysAgo * DAY_MS
    // Counts from local midnight of the birth date, in months of 30.4375 days.
    const month = (at - Date.parse('2025-11-30T23:00:00Z')) / 2_629_800_000
    return { at: new Date(at).toISOString(), heightMm: heightAtZ('m', month, z) }
  }
  const forecast = (outfit = {}, rows = [measured(1, 0)]) =>
    sizeForecast({ ...child, outfit }, rows, SIZE_CHARTS.cm, now)

  it('is foreseen from the median, or better from what was measured', () => {
    const guess = forecast({}, [])
    const known = forecast()
    expect([guess?.basis, known?.basis, known?.steps[0]?.label]).toEqual(['median', 'measure', '68'])
    const [, next] = known?.steps ?? []
    expect(next?.label).toBe('74')
    const times = [next?.early, next?.from, next?.late].map((date) => date?.getTime() ?? 0)
    expect(times).toEqual([...times].sort((a, b) => a - b))
    // A guess is less sure of the day.
    expect(guess?.steps[1]?.late?.getTime()).toBeGreaterThan(times[2] ?? 0)
  })

  it('follows the tallest sound measurement, and what the child already wears', () => {
    const tall = forecast({}, [measured(20, 0.2), measured(10, 0.5), measured(1, 0.9)])
    const usual = forecast({}, [measured(20, 0.2), measured(10, 0.8), measured(1, 0.5)])
    expect(tall?.heightMm).toBeGreaterThan(usual?.heightMm ?? 0)
    const worn = forecast({ sizeMinMm: 740, sizeMinAt: new Date(now).toISOString() })
    expect([worn?.sizeOverride, worn?.steps[0]?.label]).toEqual([true, '74'])
    const larger = forecast({ sizeOffset: 1 })
    expect([larger?.sizeOffset, larger?.baseLabel, larger?.steps[0]?.label]).toEqual([1, '68', '74'])
  })

  it('doesn’t come sooner as a child born early turns two', () => {
    const early = { ...child, birthDate: '2024-06-02', pretermWeeks: 12 }
    const rows = [{ at: '2026-05-01T10:00:00Z', heightMm: 835 }]
    // These moments lie a day before and a day after the second birthday. Twelve weeks more or
    // less in the counted age would shift the forecast by months, so the height may differ by less
    // than 2 mm and the next size must keep its day.
    const [before, after] = [0, 2].map((days) =>
      sizeForecast(early, rows, SIZE_CHARTS.cm, now + days * 86_400_000),
    )
    expect(Math.abs((after?.heightMm ?? 0) - (before?.heightMm ?? 0))).toBeLessThan(2)
    expect(after?.steps[1]?.from).toEqual(before?.steps[1]?.from)
  })

  it('is less sure the longer ahead it lies', () => {
    // The first two months add 6 each, the next half month only 0.5; from 6 to 24 months the time
    // quadruples but the spread just doubles.
    const spreads = [0, 1, 2, 2.5, 6, 24].map((months) => growthSpread(0, months))
    expect(spreads).toEqual([0, 6, 12, 12.5, 17, 34])
  })
})
