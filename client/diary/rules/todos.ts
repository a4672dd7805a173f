/** On which days a to-do comes back, and which id its next one has. */

import { dayKeyOf } from '../../core/platform/localDay.ts'
import { addDays, isDay } from './calendar.ts'
import type { Todo } from './records'

export { nextOccurrenceId } from '../../core/sync/nextTodo.ts'

const MOST_OCCURRENCES = 10_000

const STEP_DAYS = { day: 1, week: 7, fortnight: 14 }
type Repeat = keyof typeof STEP_DAYS | 'month'

export const isRepeat = (value: unknown): value is Repeat =>
  value === 'month' || (typeof value === 'string' && Object.hasOwn(STEP_DAYS, value))

/** The days from one to another, both counted, on which the to-do is due. */
export function todoDates({ due, repeat }: Pick<Todo, 'due' | 'repeat'>, from: string, to: string): string[] {
  if (!isDay(due)) return []
  if (!isRepeat(repeat)) return due >= from && due <= to ? [due] : []
  const days: string[] = []
  for (let count = 0; count < MOST_OCCURRENCES; count++) {
    const day = nthDay(due, repeat, count)
    if (day > to) break
    if (day >= from) days.push(day)
  }
  return days
}

/** The day on which it comes back for the nth time. */
export const nthDay = (first: string, repeat: Repeat, count: number): string =>
  repeat === 'month' ? addMonths(first, count) : addDays(first, count * STEP_DAYS[repeat])

/** The same day of a later month, or that month's last. */
function addMonths(dayKey: string, count: number): string {
  const [year = 0, month = 1, day = 1] = dayKey.split('-').map(Number)
  const last = new Date(Date.UTC(year, month + count, 0))
  return dayKeyOf(last.getUTCFullYear(), last.getUTCMonth(), Math.min(day, last.getUTCDate()))
}
