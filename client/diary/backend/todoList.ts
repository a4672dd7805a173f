/** The family's to-dos: things to do, to buy, or to ask the doctor. */

import * as z from 'zod/mini'
import { diaryDayKey } from '../../core/platform/days'
import { HOUR_MS, WEEK_MS } from '../../core/platform/spans'
import { addDays } from '../rules/calendar'
import { byText, instantOf } from '../rules/records'
import { isRepeat, nextOccurrenceId, nthDay } from '../rules/todos'
import { timeOfDay } from '../schemas/dailyTimes'
import { storedId, text } from '../schemas/fields'
import { babiesOf, localSpace, localUser } from './baby'
import type { Diary, RowOf } from './draft'
import { jsonResponse, type LocalRequest, Refusal, registerHandler } from './router'
import { created, done, signed, told } from './rows'

type Todo = RowOf<'todos'>

const SHOWN_DONE_MS = WEEK_MS

const kind = z.enum(['do', 'buy', 'ask'])
const day = z.iso.date()
/**
 * Shared by new to-dos and edits, so a rule changed here holds for both.
 */
const when = {
  babyId: z.nullish(storedId),
  due: z.nullish(day),
  repeat: z.nullish(z.enum(['day', 'week', 'fortnight', 'month'])),
  time: z.nullish(timeOfDay),
}
const newTodo = z.object({ id: storedId, text: text(1, 200), kind: z._default(kind, 'do'), ...when })
const todoEdit = z.object({
  text: z.optional(text(1, 200)),
  kind: z.optional(kind),
  ...when,
  done: z.optional(z.boolean()),
  /** The day on which it was ticked off, by the calendar of whoever did it. */
  doneOn: z.optional(day),
  restore: z.optional(z.literal(true)),
})

async function ownUser({ diary }: LocalRequest) {
  const user = await localUser(diary)
  if (!user) throw new Refusal(401, 'err.auth')
  return user
}

async function checkChild(diary: Diary, babyId: string | null | undefined) {
  // A to-do without a child belongs to the whole family and needs no look-up.
  const babies = babyId ? await babiesOf(diary) : []
  if (babyId && !babies.some(({ id }) => id === babyId)) throw new Refusal(400, 'err.invalid')
}

// ---- The list ----

/** Open, or done no longer than a week ago. */
export const todoVisible = ({ doneAt }: Todo, now: number): boolean =>
  !doneAt || now - instantOf(doneAt) <= SHOWN_DONE_MS

export const todoHasTime = ({ time }: Todo): boolean => !!time

/** What is open comes first, with the nearest day on top; then what was done last. */
function compareTodos(a: Todo, b: Todo): number {
  // Ids break a tie, so that equal times don't leave the order to chance.
  const latestFirst = (one: unknown, other: unknown) =>
    instantOf(other) - instantOf(one) || byText(a.id, b.id)
  // The negations turn a missing time and a set one into plain booleans; they differ only when
  // just one of the two is done.
  if (!a.doneAt !== !b.doneAt) return a.doneAt ? 1 : -1
  if (a.doneAt) return latestFirst(a.doneAt, b.doneAt)
  if (!a.due !== !b.due) return a.due ? -1 : 1
  // Two to-dos without a day compare as equal here, and the one written last comes first.
  return byText(a.due ?? '', b.due ?? '') || latestFirst(a.createdAt, b.createdAt)
}

const view = ({ id, text, kind, createdBy, createdAt, ...todo }: Todo) => ({
  id,
  babyId: todo.babyId ?? null,
  text,
  kind,
  due: todo.due ?? null,
  repeat: todo.repeat ?? null,
  time: todo.time ?? null,
  createdBy,
  createdAt,
  doneBy: todo.doneBy ?? null,
  doneAt: todo.doneAt ?? null,
})

/**
 * Deleted to-dos keep their row, so whatever lists or counts them has to go through here.
 */
const keptTodos = async (diary: Diary) => (await diary.all('todos')).filter(({ deletedAt }) => !deletedAt)

registerHandler('GET', 'todos', async ({ diary, now }) => {
  if (!(await localSpace(diary))) throw new Refusal(401, 'err.auth')
  const shown = (await keptTodos(diary)).filter((todo) => todoVisible(todo, now))
  return jsonResponse(shown.sort(compareTodos).map(view))
})

/** The day that a midnight anywhere in the world begins; today without one. */
const todoDayKey = (dayStart: number | undefined, now: number): string =>
  new Date(dayStart === undefined ? now : dayStart + 13 * HOUR_MS).toISOString().slice(0, 10)

/** A to-do with a time reminds by itself; one that comes back counts when its day is near. */
function countsAsOpenDue(todo: Todo, today: string): boolean {
  if (todo.doneAt || todoHasTime(todo)) return false
  // One that doesn't come back counts whatever its day, even if that lies far ahead.
  if (!todo.repeat || !todo.due) return true
  // Dates written as year-month-day compare correctly as text. On 2026-03-08 a weekly to-do due on
  // the 9th counts and one due on the 10th doesn't; a daily one due on the 9th has to wait.
  return todo.due <= (todo.repeat === 'day' ? today : addDays(today, 1))
}

/** How many to-dos wait on a day. */
export async function openTodoCount(diary: Diary, now: number, dayStart?: number): Promise<number> {
  // A given midnight is moved 13 hours on before its UTC date is read. Midnight of 2026-03-08 at
  // UTC+3 is 21:00 UTC on the 7th, and 13 hours later it is 10:00 on the 8th.
  const today = todoDayKey(dayStart, now)
  return (await keptTodos(diary)).filter((todo) => countsAsOpenDue(todo, today)).length
}

// ---- Changes ----

registerHandler('POST', 'todos', async (request) => {
  const { body, diary, now } = request
  const user = await ownUser(request)
  const { id, babyId = null, due = null, repeat = null, time = null, ...todo } = z.parse(newTodo, body)
  await checkChild(diary, babyId)
  // A repeat must not overwrite the to-do, which may have been edited or ticked off since.
  if (await diary.get('todos', id)) return created()
  diary.put('todos', {
    id,
    ...todo,
    babyId,
    due,
    repeat,
    time,
    ...signed(user, now),
    doneBy: null,
    doneAt: null,
  })
  return created()
})

registerHandler('PATCH', 'todos/:id', async (request) => {
  const { body, diary, now, parts } = request
  const user = await ownUser(request)
  const { done: isDone, doneOn, restore, ...edit } = z.parse(todoEdit, body)
  await checkChild(diary, edit.babyId)
  const todo = await diary.get('todos', parts[1] ?? '')
  // Restoring comes before the 404 for deleted to-dos, which it would otherwise run into. Other
  // fields in the same body are ignored.
  if (todo && restore) {
    diary.put('todos', { ...todo, deletedAt: null })
    return done()
  }
  if (!todo || todo.deletedAt) throw new Refusal(404, 'err.entryMissing')

  const changed: Todo = { ...todo, ...told(edit) }
  if (isDone !== undefined) {
    // Ticking it off again keeps the first time and person; unticking clears both.
    changed.doneAt = isDone ? (todo.doneAt ?? new Date(now).toISOString()) : null
    changed.doneBy = isDone ? (todo.doneBy ?? user.id) : null
  }
  diary.put('todos', changed)
  // Works on the changed to-do, so a text or repeat edited in the same request carries over into
  // the next one. An edit that doesn't mention done leaves the next one alone.
  if (isDone !== undefined) await syncNextOccurrence(request, changed, isDone, doneOn ?? diaryDayKey(now))
  return done()
})

registerHandler('DELETE', 'todos/:id', async ({ diary, now, parts }) => {
  const todo = await diary.get('todos', parts[1] ?? '')
  if (!todo) throw new Refusal(404, 'err.entryMissing')
  // The row is only marked, so that it can be restored; a second deletion keeps the first time.
  if (!todo.deletedAt) diary.put('todos', { ...todo, deletedAt: new Date(now).toISOString() })
  return done()
})

// ---- What comes back ----

/** A to-do that is ticked off makes its next one; ticked by mistake, it takes that back. */
async function syncNextOccurrence({ diary, now }: LocalRequest, todo: Todo, isDone: boolean, doneOn: string) {
  const { repeat, text, kind, babyId = null, createdBy, time = null } = todo
  if (!isRepeat(repeat)) return
  // The id comes from the ticked to-do's own id, so unticking finds the same row again and ticking
  // twice makes no second one.
  const id = nextOccurrenceId(todo.id)
  const next = await diary.get('todos', id)
  const at = new Date(now).toISOString()
  if (!isDone) {
    // A next one that is itself done already stays, since unticking the earlier one doesn't undo
    // that.
    if (next && !next.deletedAt && !next.doneAt) diary.put('todos', { ...next, deletedAt: at })
    return
  }
  // Counted from the day it was ticked off, not from the day it was due, so a late one shifts
  // those after it.
  const due = nthDay(doneOn, repeat, 1)
  // A missing next one is made, and one that was deleted while still open is brought back with the
  // new day. One that is open or done stays as it is, its day included.
  if (!next) {
    const fresh = { id, text, kind, babyId, repeat, due, time, createdBy, createdAt: at }
    diary.put('todos', { ...fresh, doneBy: null, doneAt: null })
  } else if (next.deletedAt && !next.doneAt) {
    diary.put('todos', { ...next, deletedAt: null, due })
  }
}
