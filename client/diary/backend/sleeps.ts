/** A child's sleeps. One at a time goes on; a second start joins it or is refused. */

import * as z from 'zod/mini'
import { listOf, recordOf } from '../../core/platform/outside'
import { instantOf, isoOf } from '../rules/records'
import { isBegunAhead, isOpenSleep, sleepEdit } from '../rules/sleepEdits'
import * as schemas from '../schemas/entries'
import { type Baby, resolveBaby } from './baby'
import type { Diary, RowOf } from './draft'
import { newestFirst, pageRows } from './lists'
import { jsonResponse, Refusal, registerHandler } from './router'
import { created, done, rowOfBaby, rowsOfBaby, signed, told } from './rows'

type SleepRow = RowOf<'sleeps'>

/** Two phones that tell of one sleep differ by no more than this. */
const SAME_SLEEP_MS = 600_000

const openSleepOf = async (diary: Diary, baby: Baby) =>
  (await rowsOfBaby(diary, 'sleeps', baby)).find(isOpenSleep)

/** What a conflict tells about the entry that is still open. */
export const openEntry = (id: string, startedAt: unknown) => {
  // A start that yields no ISO text is left out, so the conflict may carry the id alone.
  const start = isoOf(instantOf(startedAt))
  return { open: { id, ...(start && { startedAt: start }) } }
}

registerHandler('POST', 'sleeps', async (request) => {
  const { user, baby } = await resolveBaby(request)
  const { body, diary, now } = request
  const { id, startedAt, endedAt = null, kind = null, headSide = null } = z.parse(schemas.newSleep, body)
  // A sleep sent twice is stored once. This has to come before the search for an open sleep, or a
  // late repeat could be refused because of another sleep begun since.
  if (await diary.get('sleeps', id)) return created()

  // A sleep sent together with its end is already over, so the one that goes on neither takes it
  // in nor blocks it.
  const open = endedAt ? undefined : await openSleepOf(diary, baby)
  // Here the open sleep takes the new start and keeps its own id; the id that was sent is not
  // stored.
  if (open && isBegunAhead(open, now)) {
    diary.put('sleeps', { ...open, startedAt })
    return created()
  }
  if (open) {
    // Starts at 13:00 and 13:08 lie 480,000 ms apart and count as one sleep; 13:00 and 13:12 give
    // 720,000 ms and a 409. Exactly ten minutes still joins.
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
  const { body, diary, now, parts } = request
  const edit = z.parse(schemas.sleepEdit, body)
  // No outcome means there is nothing to write, and the answer is still a success.
  const outcome = sleepEdit(await diary.all('sleeps'), { id: parts[1] ?? '', babyId: baby.id }, edit, now)
  if (!outcome) return done()
  if ('fail' in outcome) throw new Refusal(...outcome.fail)
  const { kind, headSide, headTurns, nightWakes, note, photoId } = edit
  const remarks = told({ kind, headSide, headTurns, nightWakes, note, photoId })
  // Later spreads win: remarks over the patch, the patch over the stored sleep.
  diary.put('sleeps', { ...outcome.sleep, ...outcome.patch, ...remarks })
  return done()
})

/** On which side the baby lay last. */
export function lastHeadSide(sleeps: readonly SleepRow[]): string | null {
  // A sleep without a side drops out here, so the answer may come from an older one.
  const [latest] = newestFirst(sleeps, 'startedAt').flatMap(({ headTurns, headSide }) => {
    // The last turn counts before the side noted for the whole sleep: turns to left, then right,
    // give right even if headSide says left.
    const side = recordOf(listOf(headTurns).at(-1)).side ?? headSide
    return typeof side === 'string' ? side : []
  })
  return latest ?? null
}
