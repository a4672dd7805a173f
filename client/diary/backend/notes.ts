/** Short notes that the members of a family leave each other. */

import * as z from 'zod/mini'
import { recordOf } from '../../core/platform/outside'
import { byText, instantOf } from '../rules/records'
import { storedId, text } from '../schemas/fields'
import { localSpace, localUser } from './baby'
import type { Diary, RowOf } from './draft'
import { jsonResponse, Refusal, registerHandler } from './router'
import { created, done, signed } from './rows'

type Note = RowOf<'notes'>

/**
 * Three days of 86,400,000 milliseconds each; a note exactly this old is still shown.
 */
const SHOWN_MS = 259_200_000

const newNote = z.object({ id: storedId, text: text(1, 300) })

/**
 * Ends the request with 401 when the diary has no user, so the handlers that call it can use the
 * id without a check of their own.
 */
async function ownId(diary: Diary): Promise<string> {
  const user = await localUser(diary)
  if (!user) throw new Refusal(401, 'err.auth')
  return user.id
}

/** For three days; for the others only until they have read it. */
const noteVisible = ({ createdAt, createdBy, seen }: Note, userId: string, now: number) =>
  now - instantOf(createdAt) <= SHOWN_MS && (createdBy === userId || !Object.hasOwn(recordOf(seen), userId))

registerHandler('GET', 'notes', async ({ diary, now }) => {
  const userId = await ownId(diary)
  if (!(await localSpace(diary))) throw new Refusal(401, 'err.auth')
  // A createdAt that cannot be read gives NaN, whose comparison with SHOWN_MS fails, so such a
  // note is left out before the sort. Notes of one moment are ordered by id.
  const notes = (await diary.all('notes'))
    .filter((note) => !note.deletedAt && noteVisible(note, userId, now))
    .sort((a, b) => instantOf(b.createdAt) - instantOf(a.createdAt) || byText(a.id, b.id))
  return jsonResponse(
    notes.map(({ id, text, createdBy, createdAt, seen }) => ({
      id,
      text,
      createdBy,
      createdAt,
      seen: seen ?? {},
    })),
  )
})

registerHandler('POST', 'notes', async ({ body, diary, now }) => {
  const userId = await ownId(diary)
  const { id, text } = z.parse(newNote, body)
  // A post repeated with the same id ends here, before the loop below could mark that very note as
  // replaced.
  if (await diary.get('notes', id)) return created()
  const note = { id, text, ...signed({ id: userId }, now), seen: {} }
  // Everybody has one note; a new one takes the place of the last.
  for (const old of await diary.all('notes')) {
    if (old.createdBy === userId && !old.deletedAt) diary.put('notes', { ...old, deletedAt: note.createdAt })
  }
  diary.put('notes', note)
  return created()
})

registerHandler('POST', 'notes/:id/seen', async ({ diary, now, parts }) => {
  const userId = await ownId(diary)
  const note = await diary.get('notes', parts[1] ?? '')
  if (!note) throw new Refusal(404, 'err.entryMissing')
  const seen = recordOf(note.seen)
  // Only the first reading is written down; later calls get the same answer and leave its time
  // alone.
  if (!Object.hasOwn(seen, userId)) {
    diary.put('notes', { ...note, seen: { ...seen, [userId]: new Date(now).toISOString() } })
  }
  return done()
})

registerHandler('DELETE', 'notes/:id', async ({ diary, now, parts }) => {
  const user = await localUser(diary)
  const note = await diary.get('notes', parts[1] ?? '')
  // A missing note has no createdBy, so it gets the same 404 as somebody else's. A note that is
  // already deleted passes, keeps its first deletedAt and is answered as done.
  if (!user || note?.createdBy !== user.id) throw new Refusal(404, 'err.entryMissing')
  if (!note.deletedAt) diary.put('notes', { ...note, deletedAt: new Date(now).toISOString() })
  return done()
})
