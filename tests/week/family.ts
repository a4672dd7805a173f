/** A week of a family with three children: what both parents write down, and what they tap outside the app. */

import { addDays } from '../../client/diary/rules/calendar'
import type { Phone } from '../phone/phone'

export type Write = [method: string, path: string, body: object]
export type Moment = {
  /** On the family's own clock. */
  at: string
  what: string
  /** From now on these settings hold. */
  settings?: Record<string, string>
  writes?: Write[]
  /** What the other parent has written on another phone by then. */
  others?: Write[]
  isPaused?: boolean
  /** What happens on the phone while the app is closed. */
  taps?: (phone: Phone) => void
  /** The app is killed, as phones do with apps that were put aside. */
  isKilled?: boolean
  /** The line is there, and nobody answers on it. The phone is put away soon. */
  isSilent?: boolean
  /** Whose diary is open when the family comes back to the app; nobody comes back without it. */
  opens?: string
  leaves?: boolean
}

/** In the night to its fourth day the clocks may change. */
export type Week = { zone: string; from: string }

const id = (kind: string, number: number) =>
  `${kind.padEnd(8, '0')}-0000-4000-8000-${String(number).padStart(12, '0')}`

export const MIA = id('a1', 1)
export const LEO = id('a1', 2)
export const NOA = id('a1', 3)

/** Made anew each time: the clock of whoever asks has to be the family's. */
export function familyWeek({ from }: Week): Moment[] {
  const dayKey = (day: number) => addDays(from, day)
  const on = (day: number, time: string) => `${dayKey(day)}T${time}`
  const iso = (day: number, time: string) => new Date(on(day, time)).toISOString()

  const child = (babyId: string, name: string, sex: string, days: number, more = {}): Write => [
    'POST',
    '/babies',
    { id: babyId, name, sex, birthDate: dayKey(-days), ...more },
  ]
  const bottle = (number: number, day: number, time: string): Write => [
    'POST',
    `/feedings?baby=${MIA}`,
    { id: id('b1', number), kind: 'bottle', amountMl: 120, milk: 'formula', at: iso(day, time) },
  ]
  const asleep = (babyId: string, number: number, day: number, time: string): Write => [
    'POST',
    `/sleeps?baby=${babyId}`,
    { id: id('c1', number), startedAt: iso(day, time) },
  ]
  const awake = (babyId: string, number: number, day: number, time: string): Write => [
    'PATCH',
    `/sleeps/${id('c1', number)}?baby=${babyId}`,
    { endedAt: iso(day, time), wake: true },
  ]

  let doses = 0
  const dose = (babyId: string, medicine: object, day: number, time: string, slot?: string): Write => [
    'POST',
    `/health/events?baby=${babyId}`,
    { id: id('d1', ++doses), kind: 'med', at: iso(day, time), ...medicine, ...(slot && { slot }) },
  ]
  const vitamin = { medName: 'Vitamin D', doseText: '1 drop', everyHours: 24 }
  const antibiotic = { medName: 'Amoxicillin', doseText: '5 ml' }
  const syrup = { medName: 'Syrup', doseText: '2 ml', everyHours: 8, untilAt: iso(2, '12:00') }

  const todos = Array.from({ length: 20 }, (_, index): Write => {
    return [
      'POST',
      '/todos',
      { id: id('e1', index), text: `Errand ${index + 1}`, due: dayKey(3 + (index % 4)) },
    ]
  })
  const meals = (babyId: string): Write => {
    const items = Array.from({ length: 8 }, (_, index) => ({
      time: `${String(7 + index).padStart(2, '0')}:30`,
      name: `Meal ${index + 1}`,
    }))
    return ['PUT', `/meal-plans/${babyId}`, { items }]
  }
  const goatMilk = {
    ...{ id: id('f1', 1), name: 'Goat milk', from: dayKey(2), to: null },
    ...{ sw: 'half', days: 3, verdict: null, reasons: [], ok: [] },
  }

  return [
    {
      at: on(0, '08:00'),
      what: 'Three children, and their reminders',
      settings: {
        'notify.feedLead': '0',
        'notify.bed': '10',
        'notify.diaper': '240',
        'notify.month': 'on',
      },
      writes: [
        child(MIA, 'Mia', 'f', 87, { feedOwnMin: 180 }),
        child(LEO, 'Leo', 'm', 660),
        child(NOA, 'נועה', 'f', 1_140),
        ['PATCH', '/me/profile', { kin: 'dad' }],
        bottle(1, 0, '05:00'),
        bottle(2, 0, '07:45'),
        ['POST', `/diapers?baby=${MIA}`, { id: id('ab', 1), kind: 'wet', at: iso(0, '07:50') }],
      ],
      opens: MIA,
    },
    {
      at: on(0, '12:30'),
      what: 'Leo and Mia fall asleep',
      writes: [asleep(LEO, 1, 0, '12:10'), asleep(MIA, 2, 0, '12:30')],
      opens: MIA,
    },
    {
      at: on(0, '14:05'),
      what: 'The app was killed. Mia wakes up: somebody taps that on the lock screen',
      isKilled: true,
      taps: (phone) => phone.widget.wakeUp({ sleepId: id('c1', 2), wokeAt: iso(0, '14:05'), baby: MIA }),
    },
    { at: on(0, '14:40'), what: 'The family opens the app', opens: MIA },
    {
      at: on(0, '16:30'),
      what: 'The app was killed, and the other parent has noted that Leo is awake',
      isKilled: true,
      others: [awake(LEO, 1, 0, '16:00')],
      opens: MIA,
    },
    {
      at: on(0, '16:45'),
      what: 'A fresh diaper',
      writes: [['POST', `/diapers?baby=${LEO}`, { id: id('ab', 2), kind: 'wet', at: iso(0, '16:45') }]],
    },
    {
      at: on(0, '17:00'),
      what: 'A bottle on a line that is silent; then the phone is put away',
      isSilent: true,
      writes: [bottle(3, 0, '17:00')],
      opens: MIA,
    },
    {
      at: on(1, '08:05'),
      what: 'Three medicines. Both parents have ticked off the same dose of one',
      isKilled: true,
      settings: {
        'notify.dose': JSON.stringify([
          { baby: MIA, med: 'vitamin d', name: 'Vitamin D', mode: 'daily', at: 8 * 60 },
          { baby: LEO, med: 'amoxicillin', name: 'Amoxicillin', mode: 'plan' },
          { baby: NOA, med: 'syrup', name: 'Syrup', mode: 'every', hours: 8 },
        ]),
      },
      others: [dose(LEO, antibiotic, 1, '08:01', '08:00')],
      writes: [
        [
          'PUT',
          `/med-plans/${LEO}`,
          { items: [{ name: 'Amoxicillin', times: ['00:00', '08:00', '16:00'] }] },
        ],
        dose(MIA, vitamin, 1, '08:00'),
        dose(LEO, antibiotic, 1, '08:01', '08:00'),
        dose(NOA, syrup, 1, '08:05'),
      ],
      opens: MIA,
    },
    {
      at: on(1, '23:50'),
      what: 'The dose of midnight, ten minutes early, on a line that is silent',
      isSilent: true,
      writes: [dose(LEO, antibiotic, 1, '23:50', '00:00')],
      opens: LEO,
    },
    {
      at: on(2, '07:50'),
      what: 'The app was killed. Mia gets her vitamin, ten minutes early',
      isKilled: true,
      writes: [dose(MIA, vitamin, 2, '07:50')],
      opens: MIA,
    },
    {
      at: on(2, '09:00'),
      what: 'Twenty errands, eight meals for each child and a new formula',
      settings: {
        mealRemind: JSON.stringify([MIA, LEO, NOA]),
        'notify.formula': JSON.stringify({ baby: MIA }),
      },
      writes: [
        ...todos,
        ...[MIA, LEO, NOA].map(meals),
        ['PUT', `/formula-plans/${MIA}`, { items: [goatMilk] }],
      ],
      opens: MIA,
    },
    { at: on(2, '23:00'), what: 'The last look before the night in which the clocks may change', opens: NOA },
    { at: on(3, '08:01'), what: 'The morning after', opens: MIA },
    { at: on(4, '10:00'), what: 'The family wants to hear nothing for a while', isPaused: true },
    { at: on(5, '10:00'), what: 'And again', isPaused: false },
    { at: on(6, '20:00'), what: 'The family signs out', leaves: true },
  ]
}
