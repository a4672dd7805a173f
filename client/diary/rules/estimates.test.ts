/*
 * Pins down in whole hours what is expected of a baby's sleep and time awake, from the weighted
 * estimate up to the forecasts for a running sleep and for bedtime. Moments are counted from one
 * fixed midnight and handed in as arguments, and past days are built by repeating one sleep
 * backwards from it. Results are turned back into hours or compared with multiples of an hour, so
 * that each expectation can be checked by hand.
 */
import { describe, expect, it } from 'vitest'
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../core/platform/spans'
import { intervalEstimate } from './estimates'
import type { Sleep } from './records'
import { sleepEndGuess, wakeWindowForecast } from './sleepForecasts'
import { bedtimeBridge, wakeWindow } from './sleepModels'

const MIDNIGHT = Date.parse('2026-03-09T00:00:00Z')
const BORN = '2026-01-20'

/** In hours since midnight. */
const at = (hour: number) => MIDNIGHT + hour * HOUR_MS
/**
 * Without a second hour the sleep is still running, which the null end says.
 */
const sleep = (from: number, to?: number): Sleep => ({
  startedAt: new Date(at(from)).toISOString(),
  endedAt: to === undefined ? null : new Date(at(to)).toISOString(),
})
/**
 * The first copy lies a day back, so none falls on the day under test at the same hour. An end
 * past 24 runs into the next morning: 18 to 26 is a night until two.
 */
const everyDay = (days: number, from: number, to: number) =>
  Array.from({ length: days }, (_, day) => sleep(from - 24 * (day + 1), to - 24 * (day + 1)))

describe('an estimate', () => {
  const samples = (...hours: number[]) => hours.map((ms) => ({ at: MIDNIGHT, ms: ms * HOUR_MS }))
  const hoursOf = (found: ReturnType<typeof intervalEstimate>) =>
    found && [found.lo, found.ms, found.hi].map((ms) => ms / HOUR_MS)

  // Samples of the same moment weigh alike. Of a total of 3, the shares 0.15, 0.5 and 0.85 are
  // reached at the first, second and third length.
  it('needs three samples, or something usual', () => {
    expect(hoursOf(intervalEstimate(samples(4, 2, 3), MIDNIGHT))).toEqual([2, 3, 4])
    expect(intervalEstimate(samples(4, 2), MIDNIGHT)).toBeNull()
    expect(hoursOf(intervalEstimate([], MIDNIGHT, { prior: 1.5 * HOUR_MS }))).toEqual([1.5, 1.5, 1.5])
  })

  it('knows what can’t be any more', () => {
    const elapsed = 2 * HOUR_MS
    // A length equal to the elapsed time is ruled out too, so 2 goes along with 1.
    expect(hoursOf(intervalEstimate(samples(1, 2, 3, 4, 5), MIDNIGHT, { elapsed }))).toEqual([3, 4, 5])
    expect(intervalEstimate([], MIDNIGHT, { elapsed, prior: elapsed })).toBeNull()
    // Fifteen days is more than the fourteen that a sample may lie back, so the lengths of one
    // hour drop out.
    const old = samples(1, 1, 1).map((sample) => ({ ...sample, at: MIDNIGHT - 15 * DAY_MS }))
    expect(hoursOf(intervalEstimate([...old, ...samples(2, 3, 4)], MIDNIGHT))).toEqual([2, 3, 4])
  })

  it('prefers the same time of day, on both sides of midnight', () => {
    const daily = (hour: number, length: number) =>
      [1, 2, 3].map((day) => ({ at: at(hour) - day * DAY_MS, ms: length * HOUR_MS }))
    const past = [...daily(12, 1), ...daily(23, 5), ...daily(1, 7)]
    // 23 and 1 o'clock are both an hour from midnight, and noon is twelve away and weighs next to
    // nothing. The sleeps at 23 are 22 hours more recent than their counterparts at 1, which lifts
    // their share to about 0.53 and makes 5 the median.
    expect(hoursOf(intervalEstimate(past, MIDNIGHT, { origin: MIDNIGHT }))).toEqual([5, 5, 7])
    expect(hoursOf(intervalEstimate(past, at(12), { origin: MIDNIGHT, tz: 'Asia/Kathmandu' }))).toEqual([
      1, 1, 1,
    ])
  })
})

describe('the time awake', () => {
  const now = at(10) + 50 * MINUTE_MS
  const last = sleep(9, 10)

  it('follows the age until the baby has its own', () => {
    expect(wakeWindow(BORN, [], MIDNIGHT, { now: MIDNIGHT })).toEqual({
      usualMs: HOUR_MS,
      range: [HOUR_MS, HOUR_MS],
      personal: false,
    })
    // Naps from 8 to 9 and from 11 to 12 leave two hours awake after nine, the moment asked about.
    const own = [...everyDay(5, 8, 9), ...everyDay(5, 11, 12)]
    const { usualMs, personal } = wakeWindow(BORN, own, at(9), { origin: MIDNIGHT, now })
    expect([usualMs, personal]).toEqual([2 * HOUR_MS, true])
  })

  it('is what the family set, and ends at bedtime', () => {
    const forecast = (bedtime?: number) =>
      wakeWindowForecast(BORN, [last], last, { now, ownMs: 2 * HOUR_MS, bedtime })
    expect(forecast()).toEqual({
      usualMs: 2 * HOUR_MS,
      range: [2 * HOUR_MS, 2 * HOUR_MS],
      personal: true,
      bedWindow: [100 * MINUTE_MS, 140 * MINUTE_MS],
      sleepMs: null,
      sleepRange: null,
    })
    // From waking at 10 to a bedtime at 13 is three hours, and the window stretches to it. Five
    // hours, to 15, are too many, and the family's two hours stand.
    expect(forecast(at(13)).usualMs).toBe(3 * HOUR_MS)
    expect(forecast(at(15)).usualMs).toBe(2 * HOUR_MS)
  })

  it('begins when the running sleep ends', () => {
    const naps = everyDay(4, 9, 10.5)
    const running = sleep(9.25)
    // The nap has run for 15 minutes, and those before it took an hour and a half. There is no
    // window for bed yet, as nobody has woken up.
    const forecast = wakeWindowForecast(BORN, [...naps, running], running, { origin: MIDNIGHT, now: at(9.5) })
    expect(forecast).toMatchObject({ bedWindow: null, sleepMs: 1.5 * HOUR_MS })
    // It has lasted longer than any: all of them count again.
    expect(wakeWindowForecast(BORN, naps, running, { origin: MIDNIGHT, now: at(12) }).sleepMs).toBe(
      1.5 * HOUR_MS,
    )
    expect(wakeWindowForecast(BORN, [], null, { now })).toMatchObject({
      bedWindow: null,
      sleepMs: null,
    })
  })

  it('leads to the night only when the next sleep would be long, or late', () => {
    const bedtime = at(20)
    expect(bedtimeBridge([], { lastWake: at(14), nextSleep: at(17), bedtime })).toBeNull()
    expect(bedtimeBridge([], { lastWake: at(14), nextSleep: at(18), bedtime })).toBeNull()
    // The same moments gave null without a past. Three nights of eight hours from 18 make the
    // difference.
    expect(bedtimeBridge(everyDay(3, 18, 26), { lastWake: at(14), nextSleep: at(18), bedtime })).toBe(bedtime)
    // The next sleep would come after bedtime here. The answer, 20:30, is halfway between waking
    // at 19 and that sleep at 22.
    expect(bedtimeBridge([], { lastWake: at(19), nextSleep: at(22), bedtime })).toBe(at(20.5))
  })
})

it('asks whether a running sleep has ended when it lasts longer than such sleeps do', () => {
  // Gives two lengths in hours from the start of the sleep: when to ask, and when it probably
  // ended.
  const guess = (sleeps: Sleep[], from: number) => {
    const found = sleepEndGuess(sleeps, at(from), { origin: MIDNIGHT })
    return [found.at, found.guess].map((instant) => (instant - at(from)) / HOUR_MS)
  }
  expect(guess([], 21)).toEqual([13, 13 / 1.5])
  expect(guess([], 13)).toEqual([4, 4 / 1.5])
  expect(guess(everyDay(5, 20, 30), 21)).toEqual([14, 10])
  // Naps of one hour move the guess to 1, but the question still waits four hours, as it does
  // without any past.
  expect(guess(everyDay(5, 9, 10), 13)).toEqual([4, 1])
})
