/** A child's sleeps. One at a time goes on; a second start joins it or is refused. */

import * as z from 'zod/mini'
import { listOf, recordOf } from '../../core/platform/outside'
import { instantOf, isoOf } from '../rules/records'
import { newSleep, sleepEdit } from '../schemas/entries'
import { type Baby, resolveBaby } from './baby'
import type { Diary, RowOf } from './draft'
import { newestFirst, pageRows } from './lists'
import { jsonResponse, Refusal, registerHandler } from './router'
import { created, done, rowOfBaby, rowsOfBaby, signed, told } from './rows'

type SleepRow = RowOf<'sleeps'>

/** Two phones that tell of one sleep differ by no more than this. */
const SAME_SLEEP_MS = 600_000

const isOpen = ({ endedAt }: SleepRow) => !endedAt

const openSleepOf = async (diary: Diary, baby: Baby) => (await rowsOfBaby(diary, 'sleeps', baby)).find(isOpen)

/** What a conflict tells about the entry that is still open. */
export const openEntry = (id: string, startedAt: unknown) => {
  const start = isoOf(instantOf(startedAt))
  return { open: { id, ...(start && { startedAt: start }) } }
}

registerHandler('POST', 'sleeps', async (request) => {
  const { user, baby } = await resolveBaby(request)
  const { body, diary, now } = request
  const { id, startedAt, endedAt = null, kind = null, headSide = null } = z.parse(newSleep, body)
  if (await diary.get('sleeps', id)) return created()

  const open = endedAt ? undefined : await openSleepOf(diary, baby)
  if (open) {
    const isSame = Math.abs(instantOf(open.startedAt) - instantOf(startedAt)) <= SAME_SLEEP_MS
    if (isSame) return created()
    throw new Refusal(409, 'err.sleeping', openEntry(open.id, open.startedAt))
  }
  diary.put('sleeps', {
    id,
    babyId: baby.id,
    startedAt,
    endedAt,
    kind,
    headSide,
    headTurns: null,
    nightWakes: null,
    note: null,
    photoId: null,
    ...signed(user, now),
  })
  return created()
})

registerHandler('GET', 'sleeps', async (request) => {
  const { baby } = await resolveBaby(request)
  return jsonResponse(pageRows(await rowsOfBaby(request.diary, 'sleeps', baby), request.query, 'startedAt'))
})

registerHandler('DELETE', 'sleeps/:id', async (request) => {
  const { baby } = await resolveBaby(request)
  const { id } = await rowOfBaby(request.diary, 'sleeps', baby, request.parts[1])
  request.diary.remove('sleeps', id)
  return done()
})

registerHandler('PATCH', 'sleeps/:id', async (request) => {
  const { baby } = await resolveBaby(request)
  const { body, diary, parts } = request
  const sleeps = await rowsOfBaby(diary, 'sleeps', baby)
  const edit = z.parse(sleepEdit, body)
  const change = changeOf(
    sleeps.find(({ id }) => id === parts[1]),
    edit,
    sleeps,
  )
  if (!change) return done()
  const { kind, headSide, headTurns, nightWakes, note, photoId } = edit
  const remarks = told({ kind, headSide, headTurns, nightWakes, note, photoId })
  diary.put('sleeps', { ...change.sleep, ...change.times, ...remarks })
  return done()
})

/** Which sleep an edit is about, and its new times; nothing when there is nothing to change. */
function changeOf(
  sleep: SleepRow | undefined,
  edit: z.infer<typeof sleepEdit>,
  sleeps: SleepRow[],
): { sleep: SleepRow; times: Partial<SleepRow> } | undefined {
  const { wake, cry } = edit
  const open = sleeps.find(isOpen)
  if (!sleep) {
    if (!wake || !edit.endedAt) throw new Refusal(404, 'err.sleepMissing')
    // Whatever sleep goes on is the one that has ended.
    const isOver = open && instantOf(open.startedAt) < instantOf(edit.endedAt)
    return isOver ? changeOf(open, edit, sleeps) : undefined
  }
  if (wake && sleep.endedAt) return undefined
  if (edit.endedAt === null && sleep.endedAt) {
    if (open) throw new Refusal(409, 'err.sleeping')
    const isLater = (other: SleepRow) => instantOf(other.startedAt) > instantOf(sleep.startedAt)
    if (sleeps.some(isLater)) return undefined
  }

  const startedAt = isoOf(instantOf(edit.startedAt ?? sleep.startedAt))
  const endedAt = isoOf(instantOf(edit.endedAt === undefined ? sleep.endedAt : edit.endedAt))
  if (startedAt && endedAt && endedAt <= startedAt) throw new Refusal(409, 'err.sleepOrder')
  const isMoved = endedAt !== isoOf(instantOf(sleep.endedAt))
  const isWaking = isMoved && !sleep.endedAt
  return {
    sleep,
    times: { startedAt, endedAt, ...(isMoved && { wokeBy: isWaking && cry ? 'cry' : null }) },
  }
}

/** On which side the baby lay last. */
export function lastHeadSide(sleeps: readonly SleepRow[]): string | null {
  const [latest] = newestFirst(sleeps, 'startedAt').flatMap(({ headTurns, headSide }) => {
    const side = recordOf(listOf(headTurns).at(-1)).side ?? headSide
    return typeof side === 'string' ? side : []
  })
  return latest ?? null
}
