/** Brings a diary into another account's: its photos first, then all of it at once, then the photo books. */

import { isNative } from '../../core/platform/app'
import { isRecord, recordOf } from '../../core/platform/outside'
import { api } from '../../core/request/api'
import { ApiError } from '../../core/request/errors'
import { isStrangersAnswer } from '../../core/request/refusals'
import { isUnreadable, readLocalPhoto } from '../../core/storage/photoFiles'
import { saved } from '../../core/storage/saved'
import { beginMergeJournal, commitMergeJournal, isMergeRefusal } from '../../core/sync/mergeJournal'
import { savePhoto } from '../../core/sync/photoQueue'
import type { BabyPair } from './babies'
import { type DiaryDump, type OfBaby, photosOfBook, photosOfDump } from './dump'

const MERGE_LIMIT_MS = 120_000

type Merged = {
  /** What the service says of the rows that it took. */
  rows: unknown
  /** Nothing is left in the account that the diary comes from. */
  spare: boolean
}

/** Speaks under another session than the one that is open: never to the diary here, and not held back by the move. */
export const apiAs = <Answer>(
  token: string,
  path: string,
  method = 'GET',
  body?: object,
  timeoutMs?: number,
) =>
  api<Answer>(
    path,
    {
      method,
      // An empty one leaves the header out.
      headers: { Authorization: token && `Bearer ${token}` },
      ...(body && { body: JSON.stringify(body) }),
    },
    { chat: true, fresh: true, timeoutMs },
  )

/** Sends the diary to the account of `token`; `from` is the session that it leaves. */
export async function mergeUpload(
  token: string,
  dump: DiaryDump,
  pairs: readonly BabyPair[],
  from?: string,
): Promise<Merged> {
  const body = { ...dumpFor(pairs, dump), ...(from && { photosFrom: from }) }
  const books = pairs.flatMap(([{ book }, target]) =>
    target && isRecord(book) && !target.book ? { id: target.id, book } : [],
  )
  await saved(() => beginMergeJournal(token, body, from))
  const photos = new Set([...photosOfDump(body), ...books.flatMap(({ book }) => photosOfBook(book))])
  for (const photo of photos) await uploadPhoto(photo, token, from)

  const { rows, spare } = recordOf(await apiAs(token, '/import/merge', 'POST', body, MERGE_LIMIT_MS))
  const merged = { rows, spare: spare === true }
  await saved(() => commitMergeJournal(merged.spare))
  for (const { id, book } of books) await carryBook(token, id, book)
  return merged
}

/** The dump as the other diary has to read it: what belongs to a child that it knows goes by its id there. */
export function dumpFor(pairs: readonly BabyPair[], dump: DiaryDump): DiaryDump {
  const ids = new Map(pairs.flatMap(([{ id }, target]) => (target ? [[id, target.id] as const] : [])))
  const moved = (row: OfBaby): OfBaby => {
    const babyId = ids.get(row.babyId ?? '')
    return babyId ? { ...row, babyId } : row
  }
  const lists = Object.entries(dump).filter((entry): entry is [string, OfBaby[]] => Array.isArray(entry[1]))
  return {
    ...dump,
    ...Object.fromEntries(lists.map(([name, list]) => [name, list.map(moved)])),
    babies: dump.babies.filter(({ id }) => !ids.has(id)),
    rows: Object.fromEntries(Object.entries(dump.rows).map(([kind, rows]) => [kind, rows.map(moved)])),
  }
}

/** Photos that the service has already are taken along by themselves. */
async function uploadPhoto(id: string, token: string, from: string | undefined) {
  // A browser keeps none.
  const photo = isNative() ? await photoHere(id) : null
  if (!photo) return
  try {
    await savePhoto(photo, id, token)
  } catch (error) {
    // The account that is left has used the id first.
    if (!from || !(error instanceof ApiError) || error.status !== 409) throw error
    await savePhoto(photo, id, from)
  }
}

async function photoHere(id: string): Promise<Blob | null> {
  try {
    return await readLocalPhoto(id)
  } catch (error) {
    if (!isUnreadable(error)) throw error
    console.error('Снимок не уехал:', id, error)
    return null
  }
}

/** The service has said no, and would say so again. */
export const isRefusal = (error: unknown) =>
  error instanceof ApiError && isMergeRefusal(error.status) && !isStrangersAnswer(error)

async function carryBook(token: string, babyId: string, book: object) {
  try {
    await apiAs(token, `/babies/${encodeURIComponent(babyId)}`, 'PATCH', { book })
  } catch (error) {
    // Without an answer it is sent again; what the service doesn't want would hold up the whole diary.
    if (!isRefusal(error)) throw error
    console.error('Проект книги не перенесён:', babyId, error)
  }
}
