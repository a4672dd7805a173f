/** A week of a family with three children: what it writes down, and what it taps outside the app. */

import type { Phone } from '../phone/phone'

export type Write = [method: string, path: string, body: object]
export type Moment = {
  /** On the family's own clock, in Berlin. */
  at: string
  what: string
  /** From now on these settings hold. */
  settings?: Record<string, string>
  writes?: Write[]
  /** What happens on the phone while the app is closed. */
  taps?: (phone: Phone) => void
  /** The app is killed, as phones do with apps that were put aside. */
  isKilled?: boolean
  /** Whose diary is open when the family comes back to the app; nobody comes back without it. */
  opens?: string
  leaves?: boolean
}

const id = (kind: string, number: number) =>
  `${kind.padEnd(8, '0')}-0000-4000-8000-${String(number).padStart(12, '0')}`
const iso = (local: string) => new Date(local).toISOString()

export const MIA = id('a1', 1)
export const LEO = id('a1', 2)
export const NOA = id('a1', 3)

const child = (babyId: string, name: string, sex: string, birthDate: string, more = {}): Write => [
  'POST',
  '/babies',
  { id: babyId, name, sex, birthDate, ...more },
]
const bottle = (number: number, at: string): Write => [
  'POST',
  `/feedings?baby=${MIA}`,
  { id: id('b1', number), amountMl: 120, milk: 'formula', at: iso(at) },
]
const asleep = (babyId: string, number: number, at: string): Write => [
  'POST',
  `/sleeps?baby=${babyId}`,
  { id: id('c1', number), startedAt: iso(at) },
]

const dose = (babyId: string, number: number, at: string, medicine: object): Write => [
  'POST',
  `/health/events?baby=${babyId}`,
  { id: id('d1', number), kind: 'med', at: iso(at), ...medicine },
]
const VITAMIN = { medName: 'Vitamin D', doseText: '1 drop', everyHours: 24 }
const ANTIBIOTIC = { medName: 'Amoxicillin', doseText: '5 ml', everyHours: 8 }

const todos = Array.from({ length: 20 }, (_, index): Write => {
  const due = `2027-03-${String(28 + (index % 4)).padStart(2, '0')}`
  return ['POST', '/todos', { id: id('e1', index), text: `Errand ${index + 1}`, due }]
})
const meals = (babyId: string): Write => {
  const items = Array.from({ length: 8 }, (_, index) => ({
    time: `${String(7 + index).padStart(2, '0')}:30`,
    name: `Meal ${index + 1}`,
  }))
  return ['PUT', `/meal-plans/${babyId}`, { items }]
}

/** Made anew each time: the clock of whoever asks has to be the family's. */
export const familyWeek = (): Moment[] => [
  {
    at: '2027-03-25T08:00',
    what: 'Three children, and their reminders',
    settings: {
      'notify.feedLead': '0',
      'notify.bed': '10',
      'notify.diaper': '240',
      'notify.month': 'on',
    },
    writes: [
      child(MIA, 'Mia', 'f', '2026-12-28', { feedOwnMin: 180 }),
      child(LEO, 'Leo', 'm', '2025-06-01'),
      child(NOA, 'נועה', 'f', '2024-02-10'),
      ['PATCH', '/me/profile', { kin: 'dad' }],
      bottle(1, '2027-03-25T05:00'),
      bottle(2, '2027-03-25T07:45'),
      ['POST', `/diapers?baby=${MIA}`, { id: id('ab', 1), kind: 'wet', at: iso('2027-03-25T07:50') }],
    ],
    opens: MIA,
  },
  {
    at: '2027-03-25T12:30',
    what: 'Leo and Mia fall asleep',
    writes: [asleep(LEO, 1, '2027-03-25T12:10'), asleep(MIA, 2, '2027-03-25T12:30')],
    opens: MIA,
  },
  {
    at: '2027-03-25T14:05',
    what: 'The app was killed. Mia wakes up: somebody taps that on the lock screen',
    isKilled: true,
    taps: (phone) =>
      phone.widget.wakeUp({ sleepId: id('c1', 2), wokeAt: iso('2027-03-25T14:05'), baby: MIA }),
  },
  { at: '2027-03-25T14:40', what: 'The family opens the app', opens: MIA },
  {
    at: '2027-03-26T08:05',
    what: 'Two medicines: a vitamin each morning, and an antibiotic every eight hours',
    settings: {
      'notify.dose': JSON.stringify([
        { baby: MIA, med: 'vitamin d', name: 'Vitamin D', mode: 'daily', at: 8 * 60 },
        { baby: LEO, med: 'amoxicillin', name: 'Amoxicillin', mode: 'every', hours: 8 },
      ]),
    },
    writes: [
      ['PATCH', `/sleeps/${id('c1', 1)}?baby=${LEO}`, { endedAt: iso('2027-03-25T16:30') }],
      dose(MIA, 1, '2027-03-26T08:00', VITAMIN),
      dose(LEO, 2, '2027-03-26T08:05', ANTIBIOTIC),
    ],
    opens: MIA,
  },
  {
    at: '2027-03-27T09:00',
    what: 'Twenty errands, eight meals for each child and a new formula',
    settings: {
      mealRemind: JSON.stringify([MIA, LEO, NOA]),
      'notify.formula': JSON.stringify({ baby: MIA }),
    },
    writes: [
      ...todos,
      ...[MIA, LEO, NOA].map(meals),
      [
        'PUT',
        `/formula-plans/${MIA}`,
        {
          items: [
            {
              ...{ id: id('f1', 1), name: 'Goat milk', from: '2027-03-27', to: null },
              ...{ sw: 'half', days: 3, verdict: null, reasons: [], ok: [] },
            },
          ],
        },
      ],
      dose(MIA, 3, '2027-03-27T08:10', VITAMIN),
      dose(LEO, 4, '2027-03-27T08:30', ANTIBIOTIC),
    ],
    opens: MIA,
  },
  { at: '2027-03-27T23:00', what: 'The last look before the night in which an hour is missing', opens: LEO },
  { at: '2027-03-28T08:01', what: 'The morning after', opens: MIA },
  {
    at: '2027-03-29T10:00',
    what: 'The family wants to hear nothing for a while',
    writes: [['PATCH', '/space/pause', { on: true }]],
    opens: MIA,
  },
  {
    at: '2027-03-30T10:00',
    what: 'And again',
    writes: [['PATCH', '/space/pause', { on: false }]],
    opens: MIA,
  },
  { at: '2027-03-31T20:00', what: 'The family signs out', leaves: true },
]
