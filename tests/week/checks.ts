/** What has to be true of the family's week, in any time zone and on either phone. */

import { addDays } from '../../client/diary/rules/calendar'
import type { Week } from './family'
import { type LivedWeek, timeOf } from './week'

/** Each dose that nobody had given yet, once, by the day of the week. Of the fifth day there is a pause. */
const DOSES = [
  ['1 16:00', 'Leo · Amoxicillin'],
  ['1 16:05', '\u2068נועה\u2069 · Syrup'],
  ['2 08:00', 'Leo · Amoxicillin'],
  ['2 16:00', 'Leo · Amoxicillin'],
  ['3 00:00', 'Leo · Amoxicillin'],
  ['3 08:00', 'Leo · Amoxicillin'],
  ['3 08:00', 'Mia · Vitamin D'],
  ['3 16:00', 'Leo · Amoxicillin'],
  ['4 00:00', 'Leo · Amoxicillin'],
  ['4 08:00', 'Leo · Amoxicillin'],
  ['4 08:00', 'Mia · Vitamin D'],
  ['5 16:00', 'Leo · Amoxicillin'],
  ['6 00:00', 'Leo · Amoxicillin'],
  ['6 08:00', 'Leo · Amoxicillin'],
  ['6 08:00', 'Mia · Vitamin D'],
  ['6 16:00', 'Leo · Amoxicillin'],
]

/** What isn't so, each in a line; nothing when all is well. */
export function faultsOf({ week, phone, complaints }: LivedWeek, { from }: Week): string[] {
  const faults: string[] = []
  const on = (day: string, time: string) => `${addDays(from, Number(day))}T${time}`
  const at = (day: string, time: string) => week.find((moment) => moment.at === on(day, time))
  const expect = (isSo: boolean | undefined, fault: string) => {
    if (!isSo) faults.push(fault)
  }

  const medicines = /Amoxicillin|Syrup|Vitamin D/
  const rang = week.flatMap((moment) => moment.rang).filter((line) => medicines.test(line))
  const due = DOSES.map(([moment = '', title]) => {
    const [day = '', time = ''] = moment.split(' ')
    return `${timeOf(on(day, time))} ${title}`
  })
  const titles = rang.map((line) => line.split(': ')[0] ?? '')
  for (const dose of due) expect(titles.includes(dose), `Not called for: ${dose}`)
  for (const [index, dose] of titles.entries()) {
    expect(due.includes(dose) && titles.indexOf(dose) === index, `Called for again: ${dose}`)
  }

  const told = (day: string, time: string, part: 'waits' | 'lock') => at(day, time)?.[part].join('\n') ?? ''
  expect(told('0', '14:05', 'waits').includes('Mia · Still asleep?'), 'Nobody asks whether Mia still sleeps')
  const home = told('0', '14:40', 'waits')
  expect(home.includes('Mia · Bedtime soon: Awake for 1'), 'A tap on the lock screen is forgotten')
  expect(!home.includes('Mia · Still asleep?'), 'Mia is awake, and will be asked for')
  expect(home.includes('Leo · Still asleep?'), 'Leo’s reminders are gone since the app was killed')
  expect(told('0', '14:40', 'lock').includes('Leo'), 'Leo’s sleep is gone from the lock screen')
  expect(told('0', '16:30', 'lock') === '', 'Leo still sleeps on the lock screen')
  expect(
    told('0', '17:00', 'waits').includes('Mia · Time to feed'),
    'A silent line holds up the next feeding',
  )

  expect(at('4', '10:00')?.waits.length === 0, 'The pause is not silent')
  expect((at('5', '10:00')?.waits.length ?? 0) > 30, 'The reminders stay away after the pause')
  const last = week.at(-1)
  const left = [...(last?.waits ?? []), ...(last?.lock ?? []), ...Object.keys(last?.widget ?? {})]
  expect(left.length === 0, 'Something stays when the family signs out')
  expect(phone.notices.shade().length === 0, 'Notices stay when the family signs out')
  expect(phone.notices.opened.length === 0, 'The phone asked for something by itself')
  return [...faults, ...complaints.map((complaint) => `The page complained: ${complaint}`)]
}
export { liveWeek, timeOf, WEEKS } from './week'
