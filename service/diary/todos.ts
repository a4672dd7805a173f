/** To-dos: one that comes back makes its next one when it is ticked off. */

import { isRepeat, nextOccurrenceId, nthDay } from '../../client/diary/rules/todos.ts'
import { notFound } from '../answers.ts'
import { type OnWrite, signed } from './writes.ts'

export function todoWrites(on: OnWrite) {
  on('POST', '/todos', (write) => {
    const { space, body, put } = write
    const { id = crypto.randomUUID() } = body
    if (space.isKnown('todos', id)) return undefined
    // Defaults come before the body, which may replace them; the done fields come after it, so a
    // new to-do starts open.
    const usual = { kind: 'do', babyId: null, due: null, repeat: null, time: null }
    return put('todos', { ...usual, ...body, id, ...signed(write), doneBy: null, doneAt: null })
  })

  on('PATCH', '/todos/:id', ({ space, body, id, family, now, put }) => {
    const todo = space.get('todos', id)
    const { done, doneOn, restore, ...edit } = body
    // Has to come before the check for deleted ones, which would refuse the very to-do to be
    // restored. Other edits in the same request are ignored.
    if (todo && restore) return put('todos', { ...todo, deletedAt: null })
    if (!todo || todo.deletedAt) throw notFound()
    const at = new Date(now).toISOString()
    // Ticking again keeps the first time and, below, the first doer.
    const ticked = done === undefined ? {} : { doneAt: done ? (todo.doneAt ?? at) : null }
    const by = done === undefined ? {} : { doneBy: done ? (todo.doneBy ?? family.id) : null }
    const changed = put('todos', { ...todo, ...edit, ...ticked, ...by, id })
    const { repeat } = changed
    if (done === undefined || !isRepeat(repeat)) return undefined

    // The next id is derived from this one, so a repeated tick finds the same row and makes no
    // second one.
    const next = space.get('todos', nextOccurrenceId(id))
    // Without `doneOn` the UTC date counts: `2024-05-10T21:30:00.000Z` gives `2024-05-10`. The
    // next due day is reckoned from here, not from the old one.
    const day = String(doneOn ?? at.slice(0, 10))
    const due = nthDay(day, repeat, 1)
    if (!done) {
      // Unticking only marks the next one as deleted, so that ticking again can revive it with a
      // new due day. One already done stays.
      if (next && !next.deletedAt && !next.doneAt) put('todos', { ...next, deletedAt: at })
    } else if (!next) {
      const { text, kind, babyId = null, createdBy, time = null } = changed
      const fresh = { text, kind, babyId, repeat, due, time, createdBy, createdAt: at }
      put('todos', { id: nextOccurrenceId(id), ...fresh, doneBy: null, doneAt: null })
    } else if (next.deletedAt && !next.doneAt) {
      put('todos', { ...next, deletedAt: null, due })
    }
    return undefined
  })

  on('DELETE', '/todos/:id', ({ space, id, now, put }) => {
    const todo = space.get('todos', id)
    if (!todo) throw notFound()
    // The row is kept for a later restore, and a second delete leaves the first time.
    if (!todo.deletedAt) put('todos', { ...todo, deletedAt: new Date(now).toISOString() })
    return undefined
  })
}
