/*
 * Checks what the widget is given: the answers it keeps from the diary, the day plan, the month
 * and the child's health. Requests go to one mock, whose replies and number of calls show when the
 * code asks again. Times are passed in as arguments, so the tests move through hours and days
 * without waiting. The kept answers live in the modules, so they are emptied before each test.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { DAY_MS, MINUTE_MS } from '../../../core/platform/spans'
import { liveBy } from '../../rules/fakeClocks'
import { normMedPlans } from '../../rules/medicinePlans'

const answer = vi.fn<(path: string) => Promise<unknown>>()
// Vitest moves this call to the top of the file; the inner function reads `answer` only when a
// request is made, after it has been set.
vi.mock('../../../core/request/api', () => ({ api: (path: string) => answer(path) }))
// Stands in for the page, so that a test can send visibilitychange itself.
vi.stubGlobal('document', new EventTarget())
const { countWrite } = await import('../../../core/request/writeRules')
const { cachedHealthGet, cachedList } = await import('../answers')
const { endFamilyWork } = await import('../familyWork')
const { EMPTY_DIARY } = await import('../plan/dayMarks')
const { loadDiaryTexts } = await import('../../texts')
const { calendarPayload } = await import('./calendarCard')
const { loadCalendarWindow } = await import('./calendarWindow')
const { planPayload } = await import('./dayPlanCard')
const { healthPayload } = await import('./healthCard')
await loadDiaryTexts('en')

const baby = { id: 'mia', birthDate: '2026-01-29', sex: 'f' as const }

beforeEach(() => {
  // Without this an answer kept by one test would be served in the next.
  endFamilyWork()
  answer.mockReset()
})

describe('answers of the diary', () => {
  const now = new Date(2026, 2, 10, 12).getTime()
  const refuse = () => Promise.reject(new Error('offline'))

  it('serve for half an hour of one day, until somebody writes; without a connection the last one stays', async () => {
    const load = async (at: number) => (await loadCalendarWindow('mia', 'en', at))?.visits.length
    answer.mockResolvedValue({ visits: [{}] })
    expect([await load(now), await load(now + 29 * MINUTE_MS)]).toEqual([1, 1])
    expect(answer).toHaveBeenCalledTimes(1)
    answer.mockImplementation(refuse)
    // A write makes the kept answer outdated although only a minute has passed. The request then
    // fails, and the one visit known before is returned.
    countWrite('/visits')
    expect(await load(now + MINUTE_MS)).toBe(1)
    answer.mockResolvedValue({ visits: [{}, {}] })
    // The failed request was forgotten, so this call asks again at once.
    expect(await load(now + MINUTE_MS)).toBe(2)
    // Thirteen hours after noon is the next day, which takes the fourth request.
    expect(await load(now + 13 * 60 * MINUTE_MS)).toBe(2)
    expect(answer).toHaveBeenCalledTimes(4)
  })

  it('are given to all who ask, and asked for again after a failure', async () => {
    answer.mockResolvedValue(['jacket'])
    // The length is that of the pair of answers. That both shared one request shows in the total
    // of four below.
    expect(await Promise.all([cachedList('/clothes', now), cachedList('/clothes', now)])).toHaveLength(2)
    answer.mockImplementation(refuse)
    expect(await cachedList('/clothes', now + DAY_MS)).toEqual(['jacket'])
    expect(await cachedList('/walk-feels', now)).toEqual([])
    // A reply that isn't a list gives an empty list, whereas a refused request gave the last good
    // one.
    answer.mockResolvedValue('a page of the hotel')
    expect(await cachedList('/clothes', now + DAY_MS)).toEqual([])
    expect(answer).toHaveBeenCalledTimes(4)
  })

  it('of a child’s health are asked for anew when the app is opened again', async () => {
    answer.mockResolvedValue([])
    await cachedHealthGet('/health/meds', now)
    // The time stays the same, so only this event can cause the second request.
    document.dispatchEvent(new Event('visibilitychange'))
    await cachedHealthGet('/health/meds', now)
    expect(answer).toHaveBeenCalledTimes(2)
  })

  it('that come after a sign-out are not kept for the next family', async () => {
    let arrive = (_: unknown) => {}
    answer.mockReturnValue(new Promise((done) => (arrive = done)))
    const late = loadCalendarWindow('mia', 'en', now)
    // Forgets the request while it is still open, so its answer no longer matches the one asked
    // for and isn't stored.
    endFamilyWork()
    arrive({ visits: [{}] })
    // The late answer must have been handled before the next call, or the check would prove
    // nothing.
    await late
    answer.mockImplementation(refuse)
    expect(await loadCalendarWindow('mia', 'en', now)).toBeUndefined()
  })
})

describe('on the night on which Berlin’s clocks change', () => {
  // Hours are counted by the clock from the start of 28 March: -3 is 21:00 the evening before, and
  // 32 is 08:00 on the 29th, although that night is an hour shorter.
  const { at, hourOf, sleep } = liveBy({ name: 'Berlin', zone: 'Europe/Berlin', evening: [2026, 2, 28] })
  const iso = (hour: number) => new Date(at(hour)).toISOString()

  it('tells of one night between two days, and of the visits of both', () => {
    const now = at(22.05)
    const dashboard = {
      baby: { ...baby, wakeOwnMin: 90 },
      since: {
        sleeps: [sleep(-3, 7), sleep(13, 15), sleep(21)],
        feedings: [{ id: 'a', kind: 'bottle' as const, at: iso(20) }],
        portions: [{ id: 'p', at: iso(12), food: 'Apple' }],
      },
    }
    // Two weeks of the same habit, a night from 21:00 to 07:00 and a nap from 13:00 to 15:00.
    const older = Array.from({ length: 14 }, (_, day) => [
      sleep(-24 * day - 3, -24 * day + 7),
      sleep(-24 * day - 11, -24 * day - 9),
    ]).flat()
    const calendar = {
      ...EMPTY_DIARY,
      sleeps: [...older, sleep(13, 14)],
      visits: [{ at: iso(58) }, { at: iso(33), whom: 'Dr. Best' }, { at: iso(8) }, { at: iso(-3) }],
    }
    const plan = planPayload(calendar, dashboard, 'en', {}, 'us', now)
    // What the dashboard tells holds over the calendar.
    const spans = plan?.sleeps.map(({ from, to, night, g }) => [hourOf(from), hourOf(to), night, g])
    expect(spans?.slice(0, 3)).toEqual([
      [-3, 7, true, undefined],
      [13, 15, false, undefined],
      [21, expect.any(Number), true, undefined],
    ])
    // The sleep that began at 21:00 has no end yet, so the plan supplies one, after 04:00.
    expect(plan?.sleeps[2]?.to).toBeGreaterThan(at(28))
    const morning = plan?.sleeps[2]?.to ?? 0
    // The first waking time after midnight starts exactly where that night ends, without a gap or
    // an overlap.
    expect(plan?.wakes.map(({ from }) => from).find((from) => from > at(24))).toBe(morning)
    expect(plan?.feeds.filter(({ g }) => !g).map((feed) => hourOf(feed.at))).toEqual([12, 20])
    expect(plan?.events.map((event) => `${hourOf(event.at)} ${event.label}`)).toEqual([
      '8 Doctor’s appointment',
      '33 Dr. Best',
    ])
    expect(plan?.h12).toBe(true)
    const off = planPayload(calendar, dashboard, 'en', { sleep: false, feeding: false }, 'us', now)
    expect([off?.sleeps, off?.feeds]).toEqual([[], []])
  })

  it('shows the month, and what comes next', () => {
    const calendar = {
      ...EMPTY_DIARY,
      visits: [
        { at: iso(-20), whom: 'Over' },
        { at: iso(32), whom: 'Dr. Best', planned: true },
      ],
      vaccinations: [{ at: '2026-03-29T12:00:00.000Z', name: 'Polio', planned: true }],
      weights: [{ at: iso(33) }],
    }
    const card = calendarPayload(calendar, { baby }, 'de', 'metric', at(12), true)
    // 1 March 2026 is a Sunday, so weeks from Monday start on 23 February and need six rows, 42
    // days.
    expect([card?.month, card?.weekStart, card?.grid[0], card?.grid.length]).toEqual([
      'März',
      1,
      '2026-02-23',
      42,
    ])
    // The visit, the vaccination and the weight make three marks: two are shown and one is
    // counted.
    expect(card?.days['2026-03-29']).toEqual({
      ev: [
        { k: 'visit', p: true },
        { k: 'shot', p: true },
      ],
      more: 1,
      leap: true,
      born: true,
    })
    // The day of birth lies before the window, which starts on 23 February.
    expect(card?.days['2026-01-29']).toBeUndefined()
    // The leap began six days ago but isn't over, so it comes first; the visit of the day before
    // is gone.
    expect(card?.next.map(({ day, k }) => `${day.slice(5)} ${k}`)).toEqual([
      '03-22 leap',
      '03-29 visit',
      '03-29 shot',
      '03-29 born',
    ])
    expect(card?.next[1]?.when).toContain('08:00')
    expect(card?.rel.slice(0, 2)).toEqual(['heute', 'morgen'])
    const calm = calendarPayload(calendar, { baby }, 'en', 'metric', at(12), false)
    expect(calm?.next.find(({ k }) => k === 'born')?.title).toBe('2 months')
    expect(calm?.next.some(({ k }) => k === 'leap')).toBe(false)
  })

  it('tells how the child is, and which medicine is still to be given today', () => {
    const vitamin = (hour: number, medName: string) => ({
      ...{ id: `${medName}${hour}`, kind: 'med' as const, at: iso(hour), medName, everyHours: 24 },
    })
    // The flu began later than the cold but has ended, so the cold is the illness told. 38.5 °C is
    // 101.3 °F. Iron was given today, Vitamin D only yesterday, so that one is still due.
    const events = [
      { id: 'cold', kind: 'symptom' as const, at: iso(-30), illRef: 'arvi' },
      { id: 'old', kind: 'symptom' as const, at: iso(-20), illRef: 'flu', untilAt: iso(-10) },
      { id: 't', kind: 'temp' as const, at: iso(9), tempTenths: 385 },
      ...[vitamin(8, 'Iron'), vitamin(-16, 'Iron'), vitamin(-15, 'Vitamin D')],
    ]
    const told = (hour: number, all = events) => healthPayload(all, 'en', 'us', at(hour), [])
    expect(told(12)).toMatchObject({
      ...{ illName: 'Common cold', illStartedAt: iso(-30), tempText: '101.3°' },
      ...{ dailyMed: 'Vitamin D', dailyGivenAt: null, dailyLastAt: iso(-15) },
    })
    // The name matches in spite of its small letters, so the dose at 10:00 counts for today.
    expect(told(12, [...events, vitamin(10, 'vitamin d')])).toMatchObject({ dailyGivenAt: iso(10) })
  })
})

it('offers the dose that the plan has now, not the one that was given last', () => {
  const at = (day: number, hour: number, minute = 0) => new Date(2027, 2, day, hour, minute)
  const given = (time: Date) => ({
    ...{ kind: 'med' as const, medName: 'Syrup', doseText: '10 ml', everyHours: 24 },
    at: time.toISOString(),
  })
  // Since yesterday evening the doctor wants less of it.
  const plan = normMedPlans([{ name: 'Syrup', dose: '5 ml', times: ['08:00'] }])
  const events = [given(at(8, 8)), given(at(9, 8))]
  // Ten minutes before the dose is due, yesterday's doesn't count as today's.
  const card = healthPayload(events, 'en', 'metric', at(10, 7, 50).getTime(), plan)
  expect(card).toMatchObject({ dailyMed: 'Syrup', dailyDose: '5 ml', dailyGivenAt: null })

  const midnight = normMedPlans([{ name: 'Syrup', dose: '5 ml', times: ['00:00'] }])
  // Given ten minutes early and on the day before, it still counts as the dose of midnight.
  const late = given(at(9, 23, 50))
  expect(healthPayload([late], 'en', 'metric', at(10, 0, 10).getTime(), midnight).dailyGivenAt).toBe(late.at)
})
