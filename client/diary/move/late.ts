/**
 * An earlier try of a move may have arrived: then the other diary has entries as they were, and keeps them so. Here it
 * hears of what has changed since. What it doesn't know comes with the diary.
 */

import { listOf, recordOf } from '../../core/platform/outside'
import { methodOf, pathOf, touchedBy } from '../../core/sync/items'
import { type LateEdit, lateEdits } from '../../core/sync/lateEdits'
import type { BabyPair } from './babies'
import type { DiaryDump } from './dump'
import { apiAs, isRefusal } from './merge'

/** Answers what is left for the other diary to take. */
export async function bringLateEdits(
  token: string,
  pairs: readonly BabyPair[],
  dump: DiaryDump,
): Promise<DiaryDump> {
  const others = pairs.flatMap(([{ id }, target]) =>
    target && target.id !== id ? [[id, target.id] as const] : [],
  )
  // The other diary has a child of its own instead.
  const isOther = ({ path }: LateEdit) => others.some(([id]) => pathOf(path) === `/babies/${id}`)
  const edits = lateEdits()
  const ofMilk = edits.filter(({ path }) => /^\/stash(\/|$)/.test(pathOf(path)))
  const stored = ofMilk.length > 0 ? await milkOf(token) : new Set()
  const milk = withPoured(stored, ofMilk)
  // Where it was poured together before a try arrived, the other diary has only what came of it.
  const pourings = ofMilk.filter((edit) => pathOf(edit.path) === '/stash/merge' && stored.has(edit.body?.id))
  const poured = new Set(pourings.flatMap(({ body }) => listOf(body?.ids)))
  const isNews = (edit: LateEdit) => !portionsOf(edit).some((id) => milk.has(id))
  const isOver = (edit: LateEdit) => pourings.includes(edit) || portionsOf(edit).every((id) => poured.has(id))
  for (const edit of edits) {
    if (isOther(edit) || (ofMilk.includes(edit) && (isNews(edit) || isOver(edit)))) continue
    const { method, path, body } = edit
    // A sleep that the other diary doesn't know would end the one that is open there.
    const { wake: _, ...fields } = body ?? {}
    let text = JSON.stringify([path, fields])
    for (const [id, other] of others) text = text.replaceAll(id, () => other)
    const [to, said] = JSON.parse(text)
    try {
      await apiAs(token, to, method, body && said)
    } catch (error) {
      if (!isRefusal(error)) throw error
    }
  }
  // Of milk that it has, the other diary knows all by now: somebody there may have used it first.
  const stash = dump.rows.stash?.filter(({ id }) => !milk.has(id))
  return { ...dump, rows: { ...dump.rows, ...(stash && { stash }) } }
}

/** The milk that an account has in store. */
async function milkOf(token: string): Promise<Set<unknown>> {
  return new Set(listOf(await apiAs(token, '/stash')).map((portion) => recordOf(portion).id))
}

/** With all that was poured together with it since. */
function withPoured(stored: ReadonlySet<unknown>, changes: LateEdit[]): Set<unknown> {
  const known = new Set(stored)
  for (let before = -1; before !== known.size; ) {
    before = known.size
    for (const ids of changes.map(portionsOf)) {
      if (ids.some((id) => known.has(id))) for (const id of ids) known.add(id)
    }
  }
  return known
}

const portionsOf = (edit: LateEdit): unknown[] => [
  ...touchedBy(methodOf(edit), edit.path, edit.body),
  ...(edit.body?.closeId ? [edit.body.closeId] : []),
]
