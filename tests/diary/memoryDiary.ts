/*
 * Rows sit in one map per kind, keyed by id, and loose values in another; reading, keeping and
 * wiping all work on these two, so each call of the factory makes a separate diary.
 */
import type { DiaryRow, Kind } from '../../client/core/storage/diary'
import type { DiaryStore } from '../../client/diary/backend/draft'

type Contents = { meta?: Record<string, unknown> } & { [Name in Kind]?: DiaryRow[] }

/** A diary in memory that copies what goes in and out, as a database does. */
export function memoryDiary({ meta = {}, ...kinds }: Contents = {}): DiaryStore {
  const metaValues = new Map(Object.entries(structuredClone(meta)))
  const rows = new Map<string, Map<string, DiaryRow>>(
    Object.entries(structuredClone(kinds)).map(([kind, some]) => [
      kind,
      new Map(some.map((row) => [row.id, row])),
    ]),
  )
  const rowsOf = (kind: Kind) => {
    const known = rows.get(kind) ?? new Map<string, DiaryRow>()
    rows.set(kind, known)
    return known
  }
  // Yields -1, 0 or 1 from a plain string comparison, so the order depends on no locale.
  const byId = (a: DiaryRow, b: DiaryRow) => Number(a.id > b.id) - Number(a.id < b.id)
  return {
    all: async (kind) => structuredClone([...rowsOf(kind).values()].sort(byId)),
    get: async (kind, id) => structuredClone(rowsOf(kind).get(id) ?? null),
    meta: async (key) => structuredClone(metaValues.get(key) ?? null),
    async keep(changes) {
      const copy = structuredClone(changes)
      // Emptying comes before anything is put in, so one set of changes can clear the diary and
      // fill it again.
      if (copy.isEmptied) rows.clear()
      if (copy.isWiped) metaValues.clear()
      for (const [kind, changed] of copy.rows) {
        // A missing row under an id means that the id is to be deleted.
        for (const [id, row] of changed) row ? rowsOf(kind).set(id, row) : rowsOf(kind).delete(id)
      }
      for (const [key, value] of copy.meta) metaValues.set(key, value)
    },
    async wipe() {
      rows.clear()
      metaValues.clear()
    },
  }
}
