/*
 * Makes up random medicine plans and doses around days on which clocks change, and checks that the
 * reminders and the day's list agree on what is still open. What to expect is worked out apart
 * from the code under test: `watchClock` finds when a wall clock shows each planned time, and
 * `tickOff` matches the doses to those moments. `planDoses` must then ring for the open ones, and
 * `doseSlots` must show when today's were given.
 */
import { afterAll, expect, it, vi } from 'vitest'
import { chanceOf } from '../../../../tests/queue/chance'
import { parseDay } from '../../../core/platform/days'
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../core/platform/spans'
import { addDays, dayNumber, timeOfDay } from '../../rules/calendar'
import { moveTo } from '../../rules/fakeClocks'
import { normMedPlans } from '../../rules/medicinePlans'
import { doseSlots } from '../../rules/medicines'
import { planDoses } from './doses'

const DAY_MINUTES = 1_440

afterAll(async () => {
  await moveTo('UTC')
  vi.restoreAllMocks()
})

type Moment = { day: string; time: string; at: number }
type Dose = { at: number; slot?: string }

/** Watches a clock on the wall for a week and a half, and says when it showed a time. */
function watchClock(zone: string, firstDay: string) {
  // The Swedish format gives '2026-03-29 02:30', which serves as a key as it is, and whose first
  // ten characters are the day.
  const wall = new Intl.DateTimeFormat('sv', { timeZone: zone, dateStyle: 'short', timeStyle: 'short' })
  const seen = new Map<string, number>()
  for (
    let at = Date.parse(firstDay) - DAY_MS;
    at < Date.parse(firstDay) + 11 * DAY_MS;
    at += 15 * MINUTE_MS
  ) {
    // When clocks go back, a time such as 02:30 shows twice. The first showing counts.
    if (!seen.has(wall.format(at))) seen.set(wall.format(at), at)
  }
  const dayOf = (at: number) => wall.format(at).slice(0, 10)
  // Minutes are counted on the wall clock from midnight of the first day, not in elapsed time:
  // 1500 is 01:00 on the second day, however long the first one was. In Berlin, 02:30 on 29 March
  // doesn't exist, so that moment gets the instant of 03:30 but keeps 02:30 as its time.
  const momentOf = (minute: number): Moment => {
    const [day, time] = [addDays(firstDay, Math.floor(minute / DAY_MINUTES)), timeOfDay(minute)]
    // What the clock skips comes an hour later.
    const at = seen.get(`${day} ${time}`) ?? seen.get(`${day} ${timeOfDay(minute + 60)}`) ?? Number.NaN
    return { day, time, at }
  }
  return { dayOf, momentOf }
}

/** Goes through the doses one by one, and ticks off for each the planned moment that it is nearest to. */
function tickOff(moments: Moment[], doses: Dose[], dayOf: (at: number) => string): Map<Moment, number> {
  const given = new Map<Moment, number>()
  const nearest = ({ at }: Dose, among: Moment[]) =>
    among.toSorted((one, other) => Math.abs(one.at - at) - Math.abs(other.at - at))[0]
  const inTime = doses.toSorted((one, other) => one.at - other.at)
  // Doses that name their time go first, so that one without a time can't take a moment that
  // another dose was meant for.
  for (const dose of [...inTime.filter(({ slot }) => slot), ...inTime.filter(({ slot }) => !slot)]) {
    // A dose can count for its own day or an earlier one, or for a later day's moment at most six
    // hours ahead, such as midnight's dose given at 23:50.
    const possible = moments.filter(
      ({ day, time, at }) =>
        (!dose.slot || dose.slot === time) && (day <= dayOf(dose.at) || at - dose.at <= 6 * HOUR_MS),
    )
    const meant = nearest(dose, possible)
    // The nearest moment settles the day. A dose without a time then takes the nearest open moment
    // of that day, and none of another day if all are filled.
    const free = moments.filter((moment) => moment.day === meant?.day && !given.has(moment))
    const filled = dose.slot ? meant : nearest(dose, free)
    // A second dose for the same named time changes nothing: the earlier one stays.
    if (filled && !given.has(filled)) given.set(filled, dose.at)
  }
  return given
}

// Berlin goes forward and then back, Chatham back and then forward, at an offset that isn't a
// whole hour. Kolkata never changes its clocks in these days.
it.each([
  ['Europe/Berlin', '2026-03-29'],
  ['Europe/Berlin', '2026-10-25'],
  ['Asia/Kolkata', '2026-03-29'],
  ['Pacific/Chatham', '2026-04-05'],
  ['Pacific/Chatham', '2026-09-27'],
])('in %s around %s, each dose is called for until it was given', async (zone, today) => {
  await moveTo(zone)
  // Today is thus day 4 of the count, which is why `now` starts from `4 * DAY_MINUTES`.
  const firstDay = addDays(today, -4)
  const { dayOf, momentOf } = watchClock(zone, firstDay)
  const textOf = (at: number) => new Date(at).toISOString()

  for (let seed = 0; seed < 30; seed++) {
    const { below, is, pick } = chanceOf(seed)
    // From one of the days on: round the clock, or at up to three times of each day, or of every other.
    const [start, end, first] = [below(5), 4 + below(4), 15 * below(96)]
    const [every, step, count] = [pick([4, 6, 8, 12, 24]), 1 + below(2), 1 + below(3)]
    // Times may pass midnight and so lose their order: 20:00 gives 01:00 and 07:00 as the others.
    const times = [first, first + 5 * 60, first + 11 * 60].slice(0, count).map((time) => time % DAY_MINUTES)
    const isHourly = is(0.5)
    // Sixty steps of the shortest interval, four hours, make ten days, enough to reach the last
    // possible day.
    const minutes = Array.from({ length: isHourly ? 60 : 9 }, (_, index) =>
      isHourly
        ? start * DAY_MINUTES + first + index * every * 60
        : times.map((time) => (start + index * step) * DAY_MINUTES + time),
    ).flat()
    // The last day counts in full, so the cut is at the midnight after it.
    const moments = minutes.filter((minute) => minute < (end + 1) * DAY_MINUTES).map(momentOf)
    const sched = isHourly ? { kind: 'hours', every, first: timeOfDay(first) } : { kind: 'days', every: step }
    const [from, until] = [addDays(firstDay, start), addDays(firstDay, end)]
    const plan = normMedPlans([{ name: 'Iron', times: times.map(timeOfDay), sched, from, until }], today)

    // No dose is as far from one moment as from another.
    const now = momentOf(4 * DAY_MINUTES + 15 * below(96)).at + 5 * MINUTE_MS
    // Planned times lie on quarter hours, doses four minutes after one and `now` five, so no two
    // of them fall together. Doses more than an hour ahead of `now` stay in the rows, as if noted
    // by a wrong clock. They must count for nothing, so `tickOff` isn't given them.
    const doses = Array.from({ length: below(10) }, () => ({
      at: momentOf(3 * DAY_MINUTES + 15 * below(2.5 * 96)).at + 4 * MINUTE_MS,
      slot: is(0.5) ? pick(plan[0]?.times ?? []) : undefined,
    })).filter(({ at }) => at < now || at > now + HOUR_MS)
    const rows = doses.map(({ at, slot }) => ({
      kind: 'med' as const,
      medName: 'iron',
      at: textOf(at),
      slot,
    }))

    const given = tickOff(
      moments,
      doses.filter(({ at }) => at < now),
      dayOf,
    )
    // Reminders are expected for today and the two days after it.
    const open = moments.filter(
      (moment) => moment.at > now && dayNumber(moment.day) <= dayNumber(today) + 2 && !given.has(moment),
    )
    const reminder = { baby: 'mia', med: 'iron', name: 'Iron', mode: 'plan' as const }
    const rings = planDoses([reminder], new Map(), now, new Map([['mia', { items: plan, rows }]]))
    const shown = doseSlots(plan, rows, parseDay(today), now).map(({ time, at }) => `${time} ${at}`)
    const expected = moments
      .filter(({ day }) => day === today)
      .map((moment) => `${moment.time} ${given.has(moment) ? textOf(given.get(moment) ?? 0) : null}`)
    // Neither result is sorted here, so both functions must give theirs in order of time. The
    // message holds all that is needed to repeat a failing case.
    expect([rings.map(({ at }) => at), shown], JSON.stringify({ plan, now: textOf(now), rows })).toEqual([
      open.map(({ at }) => at).sort((one, other) => one - other),
      expected.sort(),
    ])
  }
})
