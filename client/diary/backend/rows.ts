/** How handlers find, sign and change the rows of the diary. */

import type { DiaryRow, Kind } from '../../core/storage/diary'
import type { Baby } from './baby'
import type { Diary, RowOf } from './draft'
import { jsonResponse, Refusal } from './router'

export const created = () => jsonResponse({ ok: true }, 201)
export const done = () => jsonResponse({ ok: true })

/** Who wrote a new row, and when. */
export const signed = (user: { id: string }, now: number) => ({
  createdBy: user.id,
  createdAt: new Date(now).toISOString(),
})

/** The child's row that a request names. */
export async function rowOfBaby<K extends Kind>(
  diary: Diary,
  kind: K,
  { id }: Baby,
  rowId = '',
): Promise<RowOf<K>> {
  const row = await diary.get(kind, rowId)
  if (row?.babyId !== id) throw new Refusal(404, 'err.entryMissing')
  return row
}

export async function rowsOfBaby<K extends Kind>(diary: Diary, kind: K, { id }: Baby): Promise<RowOf<K>[]> {
  // What belongs to the family has an empty id, or none.
  return (await diary.all(kind)).filter(({ babyId }) => (babyId ?? '') === id)
}

/** What an edit says about a row; what it doesn't name stays. */
export const told = (fields: Record<string, unknown>) =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined))

/** The row as a list shows it to its own family. */
export const withoutOwner = ({ babyId: _, createdBy: __, createdAt: ___, ...row }: DiaryRow) => row
