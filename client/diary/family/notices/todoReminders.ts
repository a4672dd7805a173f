/** Reminders of to-dos: an hour before those with a time, and in the morning of the day for the others. */

import { diaryDayKey } from '../../../core/platform/days'
import { localDayKey } from '../../../core/platform/localDay'
import { isPaused } from '../../../core/platform/pause'
import { HOUR_MS } from '../../../core/platform/spans'
import { commaList, isolated } from '../../../core/text/locale'
import { currentLang, intlLocale } from '../../../core/text/lookup'
import { addDays, minutesOf } from '../../rules/calendar'
import type { Todo } from '../../rules/records'
import { todoDates } from '../../rules/todos'
import { diaryText } from '../../texts'
import { phoneTime } from '../phoneTime'
import { scheduler } from './scheduler'
import { setNotices } from './setNotices'

export type TodoReminder = { at: number; title?: string; body: string }

const MORNING = 9 * 60
const DAYS_AHEAD = 62
/** Each to-do has its reminder; to-dos that come back get further ones as long as there are no more than these. */
const MOST_WITH_EXTRAS = 16
const OCCURRENCES = 3

/** An hour before the next occurrences. */
export function timedTodoTimes(todo: Todo, now: number): number[] {
  const today = diaryDayKey(now)
  return todoDates(todo, today, addDays(today, DAYS_AHEAD))
    .map((day) => phoneTime(day, minutesOf(todo.time ?? '')) - HOUR_MS)
    .filter((at) => at > now)
    .slice(0, todo.repeat ? OCCURRENCES : 1)
}

/** The morning of the day; what comes back and is overdue is called for every morning. */
export function todoReminderAt({ due, repeat }: Todo, now: number): number | undefined {
  const today = localDayKey(new Date(now))
  const mornings = [due, ...(repeat ? [today, addDays(today, 1)] : [])]
  return mornings.flatMap((day) => (day ? phoneTime(day, MORNING) : [])).find((at) => at > now)
}

function remindersOf(todo: Todo, now: number): TodoReminder[] {
  const { text = '', time, due, repeat } = todo
  if (time) {
    return timedTodoTimes(todo, now).map((at) => ({
      at,
      title: diaryText(currentLang, 'todo.planSoon'),
      body: commaList([isolated(text), clock(at + HOUR_MS)]),
    }))
  }
  const at = due ? todoReminderAt(todo, now) : undefined
  if (at === undefined) return []
  const day = localDayKey(new Date(at))
  const mornings = repeat ? [1, 2].map((later) => phoneTime(addDays(day, later), MORNING)) : []
  return [at, ...mornings].map((morning) => ({ at: morning, body: text }))
}

const clock = (at: number) =>
  new Date(at).toLocaleTimeString(intlLocale, { hour: 'numeric', minute: '2-digit' })

/** Whoever wrote a to-do is reminded of it. */
export function planTodoReminders(todos: readonly Todo[], userId: string, now: number): TodoReminder[] {
  const reminders = todos
    .filter(({ doneAt, createdBy }) => !doneAt && createdBy === userId)
    .map((todo) => remindersOf(todo, now))
  const firsts = reminders.flatMap((ofTodo) => ofTodo.slice(0, 1))
  const extras = reminders.flatMap((ofTodo) => ofTodo.slice(1)).sort((one, other) => one.at - other.at)
  return [...firsts, ...extras.slice(0, Math.max(0, MOST_WITH_EXTRAS - firsts.length))]
}

export const scheduleTodoReminders = scheduler(
  'todo',
  'Напоминания дел:',
  (work, todos: readonly Todo[], userId: string) => {
    const reminders = isPaused() ? [] : planTodoReminders(todos, userId, Date.now())
    const notices = reminders.map(({ at, title, body }) => ({
      title: title ?? diaryText(currentLang, 'todo.remindTitle'),
      body,
      schedule: { at: new Date(at), allowWhileIdle: true },
    }))
    return setNotices('todo', notices, work)
  },
)
