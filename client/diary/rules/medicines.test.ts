/*
 * Checks how plans of medicines are tidied and joined, when they are due, and how recorded doses
 * fill their times. Most plans pass through `normMedPlans` first, and what it returns goes on to
 * `doseSlots`, `todayMeds` or `nextDose` together with plain records. Results that hang on the
 * current time mostly get it handed in. Plan times carry no offset but are compared with records
 * in UTC, so the cases count on clock times being read as UTC.
 */
import { describe, expect, test } from 'vitest'
import { parseDay } from '../../core/platform/days'
import { doseTimes, medDueOn, normMedPlans, type PlannedMedicine, planEnded } from './medicinePlans'
import { activeCourses, courseMeds, doseSlots, nextDose, todayMeds } from './medicines'
import type { HealthEntry } from './records'

/**
 * A bare date has ten characters and means 10:00 UTC; a longer text is taken as the whole time.
 * `fields` come last, so they can replace the name too.
 */
const dose = (at: string, fields: Partial<HealthEntry> = {}): HealthEntry => ({
  kind: 'med',
  medName: 'Iron',
  at: at.length > 10 ? at : `${at}T10:00:00Z`,
  ...fields,
})
const temperature = (day: string): HealthEntry => ({ kind: 'temp', at: `${day}T20:00:00Z` })
const march = (...days: number[]) => days.map((day) => `2026-03-${String(day).padStart(2, '0')}`)
const NOW = Date.parse('2026-03-20T12:00:00Z')

// The 1st to the 14th are 14 days with both ends counted, just within `COURSE_DAYS`; up to the
// 15th is one too many. In the row with an offset, 01:00+03:00 is 22:00 UTC on the 8th, so the
// dose at 23:30 UTC is the newest, and its end decides.
test.each<[why: string, entries: HealthEntry[], isCourse: boolean]>([
  ['a day without a temperature is among four', march(1, 2, 3, 11).map((day) => dose(day)), true],
  ['four doses are 13 days apart', march(1, 5, 9, 14).map((day) => dose(day)), true],
  ['four doses are 14 days apart', march(1, 5, 9, 15).map((day) => dose(day)), false],
  ['all are around days with a temperature', march(1, 2, 3).map((day) => dose(day)), false],
  ['it is given daily', [dose('2026-03-01', { everyHours: 24 })], true],
  ['it has ended', [dose('2026-03-01', { everyHours: 24, untilAt: '2026-03-02T00:00Z' })], false],
  [
    'the newest record ended it, though its text sorts first',
    [
      dose('2026-03-09T01:00:00+03:00', { everyHours: 24 }),
      dose('2026-03-08T23:30:00Z', { everyHours: 24, untilAt: '2026-03-09T00:00:00Z' }),
    ],
    false,
  ],
  ['nobody can read the times', [dose('yesterday', { everyHours: 24 }), { kind: 'med', at: null }], false],
])('a course of medicine: %s', (_, entries, isCourse) => {
  // These two days cover 28 February to 3 March, as the day before and after each count too. Doses
  // on the 1st to 3rd all fall within; one more on the 11th makes all four count.
  const fever = march(1, 2).map(temperature)
  for (const rows of [entries, entries.toReversed()]) {
    expect([...activeCourses([...rows, ...fever], NOW)]).toEqual(isCourse ? ['iron'] : [])
  }
})

// Zinc was last given more than seven days before the 20th begins, so it drops out. The dose of
// Vitamin D names a slot, so it once had a plan: with none now, `todayMeds` leaves it out, while
// `courseMeds` still lists it. Iron names no slot and stays.
test('today’s medicines are those of the week, but for what a plan leaves out today', () => {
  const entries = [
    dose('2026-03-20T08:00:00Z', { everyHours: 24, doseText: '5 drops' }),
    dose('2026-03-19', { everyHours: 24, medName: ' Vitamin D ', slot: '09:00' }),
    dose('2026-03-12', { everyHours: 24, medName: 'Zinc' }),
  ]
  const today = parseDay('2026-03-20')
  const iron = { name: 'Iron', dose: '5 drops', everyHours: 24, untilAt: null, today: '2026-03-20T08:00:00Z' }
  const vitamin = { name: 'Vitamin D', dose: null, everyHours: 24, untilAt: null, today: null }
  expect(courseMeds(entries, today, NOW)).toEqual([iron, vitamin])
  expect(todayMeds(entries, [], today, NOW)).toEqual([iron])
  const plan = (sched: PlannedMedicine['sched']) =>
    normMedPlans([{ name: 'vitamin d', times: ['09:00'], sched }])
  expect(todayMeds(entries, plan({ kind: 'daily' }), today, NOW)).toEqual([iron, vitamin])
  // The 20th is a Friday.
  expect(todayMeds(entries, plan({ kind: 'week', days: [1] }), today, NOW)).toEqual([iron])
})

test('the next dose counts from the newest one, and not beyond the end', () => {
  const entries = [
    dose('2026-03-20T06:00:00Z', { everyHours: 8 }),
    dose('2026-03-20T11:00:00Z', { everyHours: 8, medName: 'IRON' }),
    dose('2026-03-20T11:00:00Z', { everyHours: 24, medName: 'Zinc' }),
    dose('2026-03-20T09:00:00Z', { everyHours: 6, medName: 'Syrup', untilAt: '2026-03-20T14:00:00Z' }),
  ]
  // Both spellings are one medicine: its newest dose at 11:00 plus 8 hours gives 19:00. Zinc is
  // left out for its 24 hours, and Syrup because 15:00 lies after its end at 14:00, so those two
  // alone give nothing.
  expect(nextDose(entries, NOW)).toEqual({ med: 'IRON', at: Date.parse('2026-03-20T19:00:00Z') })
  expect(nextDose(entries.slice(2), NOW)).toBeUndefined()
  // Noted by a phone whose clock ran a week ahead.
  const ahead = [...entries, dose('2026-03-27T11:00:00Z', { everyHours: 8 })]
  expect(nextDose(ahead, NOW)?.at).toBe(Date.parse('2026-03-20T19:00:00Z'))
  // A plan knows better when it is due.
  const plan = normMedPlans([{ name: 'Iron', times: ['06:00', '11:00', '18:00'] }], '2026-03-20')
  // The doses at 06:00 and 11:00 fill the first two times, which leaves 18:00, an hour before the
  // interval would be over.
  expect(nextDose(ahead, NOW, plan)?.at).toBe(Date.parse('2026-03-20T18:00:00Z'))
})

// Hours past midnight wrap round before sorting: every 6 hours from 21:00 gives 21, 27, 33 and 39,
// so 03:00 comes first. Of 5 hours only four whole intervals fit into a day, which leaves nine
// hours between 13:00 and 22:00.
test.each<[sched: PlannedMedicine['sched'], times: string[]]>([
  [{ kind: 'hours', every: 8, first: '07:00' }, ['07:00', '15:00', '23:00']],
  [{ kind: 'hours', every: 6, first: '21:00' }, ['03:00', '09:00', '15:00', '21:00']],
  [{ kind: 'hours', every: 5, first: '22:00' }, ['03:00', '08:00', '13:00', '22:00']],
  [{ kind: 'prn', max: 3 }, []],
  [undefined, ['08:00', '20:00']],
])('%o is given at its times', (sched, times) => {
  expect(doseTimes(sched, ['20:00', '08:00', '20:00', '24:00'])).toEqual(times)
})

// Every third day from the 1st is the 1st, 4th, 7th and 10th. On the day of `ended` nothing is
// given any more, so the 7th drops out, whereas the day of `until` still belongs to the plan.
test('a plan is due on its days', () => {
  const third = { sched: { kind: 'days' as const, every: 3 }, from: '2026-03-01', ended: '2026-03-07' }
  const due = march(1, 2, 4, 7, 10).filter((day) => medDueOn(third, day))
  expect([due, planEnded(third, '2026-03-07'), planEnded({ until: '2026-03-07' }, '2026-03-07')]).toEqual([
    march(1, 4),
    true,
    false,
  ])
})

describe('a plan that names one medicine twice', () => {
  const first = { name: 'Ibuprofen', dose: '5 ml', times: ['09:00'] }
  const next = { ...first, times: ['12:00'], from: '2026-04-01' }
  // Entries for the same days unite their times, and a time that both name keeps the first one's
  // dose: 09:00 stays at 5 ml. A `from` on the 19th is past on the 20th and counts as none. For
  // different days one entry wins: one that isn't over, then the earlier start, then the later
  // end, where no end beats any date. A winner that comes later takes the first one's place in the
  // list, hence Ibuprofen before Zinc.
  test.each<[why: string, sent: Parameters<typeof normMedPlans>[0], kept: Partial<PlannedMedicine>[]]>([
    [
      'keeps the dose of each time',
      [first, { name: ' ibuprofen ', dose: '2.5 ml', times: ['21:00', '09:00'] }],
      [{ ...first, times: ['09:00', '21:00'], doses: { '21:00': '2.5 ml' } }],
    ],
    [
      'gives no dose to a time that came without one',
      [first, { name: 'ibuprofen', times: ['21:00'] }],
      [{ ...first, dose: null, times: ['09:00', '21:00'], doses: { '09:00': '5 ml' } }],
    ],
    [
      'goes on with the one that wasn’t stopped',
      [
        { ...first, ended: '2026-03-01' },
        { name: 'Zinc', times: ['08:00'] },
        { ...first, times: ['12:00'] },
      ],
      [
        { ...first, times: ['12:00'] },
        { name: 'Zinc', dose: null, times: ['08:00'] },
      ],
    ],
    ['goes on with a new course when the first is over', [{ ...first, until: '2026-03-05' }, next], [next]],
    [
      'keeps to the running course, and gives nothing of the next one yet',
      [{ ...first, until: '2026-03-25' }, next],
      [{ ...first, until: '2026-03-25' }],
    ],
    ['does so in any order', [next, { ...first, until: '2026-03-25' }], [{ ...first, until: '2026-03-25' }]],
    ['also when that one has no end', [next, first], [first]],
    [
      'goes on with the one that goes on longer',
      [
        { ...first, until: '2026-03-25' },
        { ...first, times: ['21:00'] },
      ],
      [{ ...first, times: ['21:00'] }],
    ],
    [
      'takes both times when both are given by now',
      [first, { ...first, times: ['21:00'], from: '2026-03-19' }],
      [{ ...first, times: ['09:00', '21:00'] }],
    ],
    [
      'keeps the first when the other has days of its own',
      [first, { ...first, times: ['21:00'], sched: { kind: 'week', days: [1] } }],
      [first],
    ],
  ])('%s', (_, sent, kept) => expect(normMedPlans(sent, '2026-03-20')).toEqual(kept))
})

test('only what is valid stays in a plan', () => {
  const sent = {
    name: ' Syrup ',
    dose: ' ',
    times: ['9:00', '20:00'],
    doses: { '20:00': ' 3 ml ', '08:00': '1 ml' },
    spec: { n: -1, unit: 'ml', route: 'foot', food: 'with' },
    sched: { kind: 'week', days: [7, 1, 7, 9] },
    from: '2026-03-05',
    until: '2026-03-01',
    ended: 'soon',
  }
  // The dose for 08:00 goes because that time isn't in the plan. An `until` before `from` is
  // dropped alone, and `from` stays. A blank name, or no valid time, drops the whole medicine.
  expect(normMedPlans([sent, { name: ' ', times: ['08:00'] }, { name: 'None', times: [] }])).toEqual([
    {
      name: 'Syrup',
      dose: null,
      times: ['20:00'],
      doses: { '20:00': '3 ml' },
      spec: { n: null, unit: 'ml', route: null, food: 'with' },
      sched: { kind: 'week', days: [1, 7] },
      from: '2026-03-05',
    },
  ])
})

describe('the plan of a day', () => {
  const today = parseDay('2026-03-09')
  const at = (time: string, slot?: string) => dose(`2026-03-09T${time}:00Z`, { slot })
  // `given` has one item for each planned time: when the dose that fills it was given, or null.
  // Without slots, 10:00 fills 08:00, 11:00 fills 20:00, and the third dose fills nothing. A
  // second note for the slot 08:00 doesn't spill over to 20:00.
  test.each<[why: string, times: string[], entries: HealthEntry[], given: (string | null)[]]>([
    ['a dose after midnight was for the evening before', ['08:00', '23:00'], [at('00:20')], [null, null]],
    ['so was one that names that evening', ['08:00', '23:00'], [at('00:20', '23:00')], [null, null]],
    [
      'each dose takes the nearest free time',
      ['08:00', '20:00'],
      [at('11:00'), at('10:00'), at('12:00')],
      ['10:00', '11:00'],
    ],
    ['a dose goes where its record says', ['08:00', '20:00'], [at('10:00', '20:00')], [null, '10:00']],
    [
      'a dose minutes before midnight is that of midnight',
      ['00:00', '08:00'],
      [dose('2026-03-08T23:50:00Z', { slot: '00:00' })],
      ['23:50', null],
    ],
    ['what comes in the evening was for that morning', ['08:00'], [at('20:30')], ['20:30']],
    [
      'and not for the next one',
      ['08:00'],
      [dose('2026-03-08T20:30:00Z'), dose('2026-03-08T20:30:00Z', { slot: '08:00' })],
      [null],
    ],
    [
      'two parents who note one dose leave the next one open',
      ['08:00', '20:00'],
      [at('08:01', '08:00'), at('08:03', '08:00')],
      ['08:01', null],
    ],
    ['nobody has given what lies ahead', ['08:00', '20:00'], [at('23:00')], [null, null]],
  ])('%s', (_, times, entries, given) => {
    const now = Date.parse('2026-03-09T22:00:00Z')
    const slots = doseSlots(normMedPlans([{ name: 'iron', times }]), entries, today, now)
    expect(slots.map((slot) => slot.at?.slice(11, 16) ?? null)).toEqual(given)
  })

  // The plan begins at 21:00 on the 9th, so that day's 03:00, 09:00 and 15:00 come too early to be
  // due.
  test('a medicine round the clock begins with its first dose', () => {
    const sched = { kind: 'hours', every: 6, first: '21:00' }
    const plan = normMedPlans([{ name: 'Iron', from: '2026-03-09', sched }])
    const timesOf = (day: string) => doseSlots(plan, [], parseDay(day)).map(({ time }) => time)
    expect([timesOf('2026-03-09'), timesOf('2026-03-10')]).toEqual([
      ['21:00'],
      ['03:00', '09:00', '15:00', '21:00'],
    ])
  })

  test('a time is done when all its medicines were given', () => {
    const plans = normMedPlans([
      { name: 'Iron', dose: '1 ml', times: ['09:00'], doses: { '09:00': '2 ml' } },
      { name: 'Zinc', times: ['09:00'] },
    ])
    // Both medicines share the one slot. `done` needs a dose of each, while `at` is set as soon as
    // one was given.
    const [slot] = doseSlots(plans, [at('09:05')], today)
    expect(slot).toEqual({
      time: '09:00',
      meds: [
        { name: 'Iron', dose: '2 ml', key: 'iron', at: '2026-03-09T09:05:00Z' },
        { name: 'Zinc', dose: null, key: 'zinc', at: null },
      ],
      done: false,
      at: '2026-03-09T09:05:00Z',
    })
  })
})
