/** Sleeps and breast feedings, of which a child has one at a time: two phones may begin one each. */

import { breastAction, timedFeeding, timeFieldsToIso } from '../../client/diary/rules/breastTimer.ts'
import { feedingPatch } from '../../client/diary/rules/feedingEdits.ts'
import { instantOf } from '../../client/diary/rules/records.ts'
import { isOpenSleep, sleepEdit } from '../../client/diary/rules/sleepEdits.ts'
import { notFound, Refusal } from '../answers.ts'
import type { Row, Space } from './spaces.ts'
import { type OnWrite, signed, type Write } from './writes.ts'

/**
 * `find` over these lists turns a word from the body into a known one: an unknown action is
 * refused, an unknown side counts as not given.
 */
const ACTIONS = ['pause', 'resume', 'finish', 'reopen', 'switch'] as const
const SIDES = ['l', 'r', 'both'] as const

const openSleep = (space: Space, babyId: string) =>
  space.all('sleeps').find((row) => row.babyId === babyId && isOpenSleep(row))

const isOpenBreast = ({ kind, endedAt }: Row) => kind === 'breast' && !endedAt
const openBreast = (space: Space, babyId: string) =>
  space.all('feedings').find((row) => row.babyId === babyId && isOpenBreast(row))

/**
 * The rules fail with a pair of status and code; anything but 404 goes out as 409 with that code.
 */
const refusalOf = ([status, code]: [status: number, code: string]) =>
  status === 404 ? notFound() : new Refusal(409, '', { code })

const entryOf = ({ id, startedAt, createdBy }: Row) => ({ id, startedAt, by: createdBy })

/** A phone that allows it learns that its new entry is part of the open one; any other is refused. */
function meet(open: Row, { headers }: Write, code: 'err.sleeping' | 'err.feedingOpen') {
  const end = headers.get('X-Merge-End')
  // The new entry is no part of one that began at or after its end: with an end of 19:30 and an
  // open entry since 20:00 the phone is refused, even if it sent `X-Merge`. Without an end it
  // always counts as part.
  const isPart = !end || instantOf(open.startedAt) < instantOf(end)
  if (headers.get('X-Merge') === '1' && isPart) return { merged: entryOf(open) }
  throw new Refusal(409, 'There is an open one', { code, open: entryOf(open) })
}

export function openEntryWrites(on: OnWrite) {
  on('POST', '/sleeps', (write) => {
    const { space, babyId, body } = write
    const { id = crypto.randomUUID() } = body
    // Stands before the look for an open sleep: one that is sent twice would otherwise meet itself
    // and be refused.
    if (space.isKnown('sleeps', id)) return undefined
    // A sleep that has ended already may be written while another is open.
    const open = body.endedAt ? undefined : openSleep(space, babyId)
    if (open) return meet(open, write, 'err.sleeping')
    return write.put('sleeps', { endedAt: null, ...body, id, babyId, ...signed(write) })
  })

  on('PATCH', '/sleeps/:id', ({ space, babyId, body, id, now, put }) => {
    const { startedAt, endedAt, wake, cry, ...remarks } = body
    const edit = { startedAt, endedAt, wake, cry }
    const outcome = sleepEdit(space.all('sleeps'), { id, babyId }, edit, now)
    if (!outcome) return undefined
    if ('fail' in outcome) throw refusalOf(outcome.fail)
    // `patch` comes after the remarks, so what the rules worked out wins, and the row is stored
    // under the id of the sleep that `sleepEdit` gave back.
    return put('sleeps', { ...outcome.sleep, ...remarks, ...outcome.patch, id: outcome.sleep.id })
  })

  on('POST', '/breast', (write) => {
    const { space, babyId, body } = write
    const { id = crypto.randomUUID(), startedAt, at, durationMs } = body
    if (space.isKnown('feedings', id)) return undefined
    const common = { ...body, id, babyId, kind: 'breast', ...signed(write) }
    // Without `startedAt` the feeding is entered afterwards and `at` is its end: 600000 ms before
    // 20:10 gives a begin at 20:00, and without a duration the begin is null. It has ended, so no
    // open one is looked for.
    if (startedAt === undefined) {
      const begin = typeof durationMs === 'number' ? new Date(instantOf(at) - durationMs).toISOString() : null
      return write.put('feedings', { ...common, startedAt: begin, endedAt: at, resumedAt: null })
    }
    const open = openBreast(space, babyId)
    if (open) return meet(open, write, 'err.feedingOpen')
    return write.put('feedings', {
      ...common,
      at: startedAt,
      resumedAt: startedAt,
      endedAt: null,
      durationMs: 0,
    })
  })

  on('POST', '/breast/:id', ({ space, babyId, body, id, now, put }) => {
    const feeding = space.get('feedings', id)
    // Leaves out the feeding that is being changed, which would otherwise count as another open
    // one.
    const others = space.all('feedings').filter((row) => row.babyId === babyId && row.id !== id)
    const action = ACTIONS.find((one) => one === body.action)
    if (!action) throw new Refusal(400, 'No such action')
    const outcome = breastAction(
      feeding && timedFeeding(feeding),
      action,
      now,
      body.at === undefined ? undefined : instantOf(body.at),
      SIDES.find((side) => side === body.side),
      {
        open: () => others.some(isOpenBreast),
        newer: (than) => others.some((row) => instantOf(row.at) > than),
      },
    )
    if ('fail' in outcome) throw refusalOf(outcome.fail)
    // Without a `patch` nothing is stored. The fields go back to ISO text here, as rows hold it,
    // while the rules are given times as numbers.
    if (feeding && outcome.patch) put('feedings', { ...feeding, ...timeFieldsToIso(outcome.patch) })
    return undefined
  })

  on('PATCH', '/feedings/:id', ({ space, body, id, now, put }) => {
    const feeding = space.get('feedings', id)
    if (!feeding) throw notFound()
    const { at, startedAt, ...edit } = body
    // A time that wasn't sent stays out of the change altogether, while a `startedAt` of null is
    // passed on as null and not read as a time.
    const times = {
      ...(at !== undefined && { at: instantOf(at) }),
      ...(startedAt !== undefined && { startedAt: startedAt === null ? null : instantOf(startedAt) }),
    }
    const change = feedingPatch(timedFeeding(feeding), { ...edit, ...times }, now)
    return put('feedings', { ...feeding, ...timeFieldsToIso(change), auto: null })
  })
}
