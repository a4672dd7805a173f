/*
 * Checks the three day orders against one set of sleeps, then the cut at midnight and the usual
 * figures, under each clock in `CLOCKS`. Times are written as hours that run on past 24 into the
 * next day, so 25.5 is half past one at night. Results are turned back into such hours, which lets
 * one list of expectations serve every clock.
 */
import { describe, expect, it } from 'vitest'
import { HOUR_MS } from '../../core/platform/spans'
import { CLOCKS, liveBy } from './fakeClocks'
import { calDays, calendarDays, todaySleepView, upDays, wakeDays } from './sleepDays'
import { dayAverages, nightAverages } from './usualFigures'

describe.each(CLOCKS)('days of sleep $name', (clock) => {
  const { at, hourOf, hoursOf, sleep } = liveBy(clock)

  it('are shown in the order that the family chose', () => {
    // The last sleep has no end and runs until `now`, so it appears below as 45 to 46.5.
    const sleeps = [
      sleep(20.25, 23.5),
      { ...sleep(25.5, 30), nightWakes: 3 },
      sleep(33, 34),
      sleep(36, 38),
      sleep(45),
    ]
    const options = { now: at(46.5), days: 2, bed: -180 }
    const night = [
      [20.25, 23.5],
      [25.5, 30],
    ]
    const naps = [
      [33, 34],
      [36, 38],
    ]
    const [, wake] = wakeDays(sleeps, options)
    // The night ended at 30 and the next began at 45: 15 hours less 3 of naps leave 12 awake.
    expect(wake).toMatchObject({
      count: 2,
      nightWakes: 3,
      awakeMs: 12 * HOUR_MS,
      nightMs: wake?.night?.sleepMs,
    })
    expect(hoursOf(wake?.naps ?? [])).toEqual(naps)
    expect(hoursOf(wake?.spans ?? [])).toEqual([...night, ...naps, [45, 46.5]])
    expect([hourOf(wake?.origin ?? 0), hourOf(wake?.end ?? 0)]).toEqual([20, 46.5])

    const [yesterday, up] = upDays(sleeps, options)
    expect(hoursOf(yesterday?.spans ?? [])).toEqual(night)
    expect(hoursOf(up?.spans ?? [])).toEqual([...naps, [45, 46.5]])
    // From waking at 30 until now is 16.5 hours; 3 of naps and 1.5 of the new night make 4.5
    // asleep.
    expect(up).toMatchObject({ count: 2, awakeMs: 12 * HOUR_MS, sleepMs: 4.5 * HOUR_MS, up: true })
    expect(up?.rows.map(({ id }) => id)).toEqual(['45', '36', '33'])

    const [before, cal] = calDays(sleeps, options)
    expect(hoursOf(before?.nights ?? [])).toEqual([[20.25, 23.5]])
    expect(hoursOf(cal?.nights ?? [])).toEqual([
      [25.5, 30],
      [45, 46.5],
    ])
    expect(hoursOf(cal?.naps ?? [])).toEqual(naps)
    // A wake belongs to the evening that it began on; what a parent noted beyond it, to the morning.
    expect([before?.nightWakes, cal?.nightWakes]).toEqual([1, 2])

    for (const order of ['wake', 'up', 'cal']) {
      const view = todaySleepView(order, sleeps, options)
      expect(todaySleepView(order, sleeps.toReversed(), options)).toEqual(view)
    }
  })

  it('leave today out while the baby still sleeps, when they begin with its waking up', () => {
    const sleeps = [sleep(-3, 6), sleep(21)]
    // At 29 the night from 21 still goes on, so the day after it is dropped and the last one shown
    // ends now.
    expect(upDays(sleeps, { now: at(29), days: 2 }).map(({ end }) => hourOf(end))).toEqual([6, 29])
    expect(upDays([sleep(21, 29)], { now: at(30), days: 1 }).map(({ origin }) => hourOf(origin))).toEqual([
      29,
    ])
  })

  it('are cut at midnight', () => {
    const [evening, morning] = calendarDays([sleep(22, 30)], { now: at(40), days: 2 })
    const length = at(30) - at(22)
    // The evening gets the whole length as its longest sleep, though its own sleep stops at
    // midnight.
    expect(evening).toMatchObject({ count: 1, longest: length })
    expect(morning).toMatchObject({ count: 0, longest: 0, awakeMs: at(40) - at(30) })
    expect((evening?.sleepMs ?? 0) + (morning?.sleepMs ?? 0)).toBe(length)
  })
})

describe.each(CLOCKS)('usual figures $name', (clock) => {
  const { at, sleep } = liveBy(clock)
  const bottle = (hour: number) => ({ at: new Date(at(hour)).toISOString(), amountMl: 100 })
  const diaper = (hour: number, potty = false) => ({ at: new Date(at(hour)).toISOString(), potty })

  it('are those of the last days up to the same time', () => {
    // Up to ten o'clock, one earlier day has bottles at 8 and 9, the other only at -20, which is
    // four in the morning: 200 and 100 ml average 150.
    const data = {
      feedings: [bottle(24 + 8), bottle(24 + 12), bottle(8), bottle(9), bottle(15), bottle(23), bottle(-20)],
      sleeps: [sleep(21, 30), sleep(-3, 6), sleep(9, 10)],
      diapers: [diaper(8), diaper(9, true), diaper(-15)],
    }
    const today = at(24)
    expect(dayAverages(data, today, at(24 + 10))).toMatchObject({
      days: 2,
      feedings: 2,
      ml: 150,
      diapers: 1,
    })
    expect(nightAverages(data, today, at(24 + 10))).toMatchObject({ feedings: 1 })
    const lastDay = { ...data, feedings: [bottle(8)], sleeps: [], diapers: [] }
    expect(dayAverages(lastDay, today, at(24 + 10))).toBeNull()
    expect(nightAverages(lastDay, today, at(24 + 10))).toBeNull()
  })

  it('count the nights of a family ten hours away as theirs', () => {
    // Each night runs from 7 to 16 on the diary's clock, so hours fixed to that clock would take
    // it for day sleep.
    const nights = [-48, -24, 0].map((day) => sleep(day + 31, day + 40))
    const hours = { sleepMs: 9 * HOUR_MS, wakeups: 0, feedings: 0 }
    const usual = nightAverages({ feedings: [], sleeps: nights }, at(58), at(60), { nights: 2 })
    expect(usual).toEqual(hours)
  })
})
