/**
 * The diary as one request sees it. What the request changes lies over what is stored, and is kept as a whole
 * when the request has succeeded: a page that dies in the middle leaves the diary as it was.
 */

import { quietly } from '../../core/platform/jobs'
import {
  all as allRows,
  type DiaryChanges,
  type DiaryRow,
  getRow,
  type Kind,
  keepChanges,
  meta,
  wipeDiary,
} from '../../core/storage/diary'
import { noteChange } from '../backups/due'
import { byText, type KnownRows } from '../rules/records'
import { forgetWords } from './search/words'

/** Where the diary is kept. */
export type DiaryStore = {
  all: (kind: Kind) => Promise<DiaryRow[]>
  get: (kind: Kind, id: string) => Promise<DiaryRow | null>
  meta: (key: string) => Promise<unknown>
  keep: (changes: DiaryChanges) => Promise<void>
  wipe: () => Promise<void>
}

export const diaryOnDevice: DiaryStore = {
  all: allRows,
  get: getRow,
  meta,
  async keep(changes) {
    if (changes.rows.size + changes.meta.size > 0) noteChange()
    await keepChanges(changes)
  },
  wipe: wipeDiary,
}

/** A row of this kind, with all that the service has added to it. */
export type RowOf<K extends Kind> = DiaryRow & (K extends keyof KnownRows ? KnownRows[K] : unknown)

export type Diary = {
  all: <K extends Kind>(kind: K) => Promise<RowOf<K>[]>
  get: <K extends Kind>(kind: K, id: string) => Promise<RowOf<K> | null>
  meta: (key: string) => Promise<unknown>
  put: (kind: Kind, row: DiaryRow) => void
  remove: (kind: Kind, id: string) => void
  setMeta: (key: string, value: unknown) => void
  /** Deletes all rows, and what was changed of them until here. */
  empty: () => void
  /** Deletes all of it, and what was changed until here. */
  wipe: () => void
  /** Work for when the changes are kept, such as deleting a photo that no row names any more. */
  afterwards: (job: () => unknown) => void
}

/** Lets a job change the diary, and keeps its changes unless it fails or says that they are not to be kept. */
export async function withDraft<Answer>(
  store: DiaryStore,
  job: (diary: Diary) => Promise<Answer> | Answer,
  isKept: (answer: Answer) => boolean = () => true,
): Promise<Answer> {
  const rows = new Map<Kind, Map<string, DiaryRow | null>>()
  const metaValues = new Map<string, unknown>()
  const afterwards: (() => unknown)[] = []
  let isEmptied = false
  let isWiped = false

  const change = (kind: Kind, id: string, row: DiaryRow | null) => {
    const changed = rows.get(kind) ?? new Map<string, DiaryRow | null>()
    rows.set(kind, changed.set(id, row))
  }

  function all<K extends Kind>(kind: K): Promise<RowOf<K>[]>
  async function all(kind: Kind): Promise<DiaryRow[]> {
    const stored = isEmptied ? [] : await store.all(kind)
    const changed = rows.get(kind)
    if (!changed) return stored
    const unchanged = stored.filter(({ id }) => !changed.has(id))
    const put = [...changed.values()].filter((row) => row !== null)
    return [...unchanged, ...put].sort((a, b) => byText(a.id, b.id))
  }

  function get<K extends Kind>(kind: K, id: string): Promise<RowOf<K> | null>
  async function get(kind: Kind, id: string): Promise<DiaryRow | null> {
    const changed = rows.get(kind)?.get(id)
    if (changed !== undefined) return changed
    return isEmptied ? null : store.get(kind, id)
  }

  const answer = await job({
    all,
    get,
    async meta(key) {
      if (metaValues.has(key)) return metaValues.get(key)
      return isWiped ? null : store.meta(key)
    },
    put: (kind, row) => change(kind, row.id, row),
    remove: (kind, id) => change(kind, id, null),
    setMeta: (key, value) => metaValues.set(key, value),
    empty: () => {
      isEmptied = true
      rows.clear()
    },
    wipe: () => {
      isWiped = true
      isEmptied = true
      rows.clear()
      metaValues.clear()
    },
    afterwards: (work) => afterwards.push(work),
  })

  if (!isKept(answer)) return answer
  const isAllGone = isWiped && rows.size + metaValues.size === 0
  if (isWiped) forgetWords()
  await (isAllGone ? store.wipe() : store.keep({ rows, meta: metaValues, isEmptied, isWiped }))
  for (const work of afterwards) await quietly(work)
  return answer
}
