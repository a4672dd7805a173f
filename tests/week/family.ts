/** A week of a family with three children: what it writes down, and what it taps outside the app. */

import type { Phone } from '../shell/phone'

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

const child = (babyId: string, name: string, sex: string, birthDate: string): Write => [
  'POST',
  '/babies',
  { id: babyId, name, sex, birthDate },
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
      child(MIA, 'Mia', 'f', '2026-12-28'),
      child(LEO, 'Leo', 'm', '2025-06-01'),
      child(NOA, 'נועה', 'f', '2024-02-10'),
      bottle(1, '2027-03-25T05:00'),
      bottle(2, '2027-03-25T07:45'),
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
    what: 'The app was killed. Mia woke up: somebody taps that on the lock screen',
    isKilled: true,
    taps: (phone) =>
      phone.widget.wakeUp({ sleepId: id('c1', 2), wokeAt: iso('2027-03-25T14:05'), baby: MIA }),
  },
  { at: '2027-03-25T14:40', what: 'The family opens the app', opens: MIA },
]
