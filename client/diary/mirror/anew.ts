/**
 * While a diary is fetched anew, what this device had of it goes on answering: the line may break before all has come.
 * What none of the pages has told of goes in the end.
 */

import { listOf, recordOf, stringsOf } from '../../core/platform/outside'
import { babyOf } from '../../core/request/baby'
import { KINDS, metaAll, PER_BABY_META } from '../../core/storage/diary'
import { pathOf, textsIn } from '../../core/sync/items'
import { readQueue } from '../../core/sync/outbox'
import type { Diary } from '../backend/draft'
import { rowsIn } from './copy'
import { mergePlanList, type Page, PLAN_LISTS } from './page'

const noteOf = (page: number) => `sync.told:${page}`

/** Notes what a page tells of: its entries, the children's short lists, and the plans. */
export function noteTold(diary: Diary, page: number, { body }: Page): void {
  const rows = recordOf(body.rows)
  const touched = recordOf(body.touched)
  diary.setMeta(noteOf(page), [
    ...[...KINDS.map((kind) => rows[kind]), body.shelf].flatMap(rowsIn).map(({ id }) => id),
    ...['teeth', 'milestones'].flatMap((kind) => stringsOf(touched[kind]).map((baby) => `${kind}:${baby}`)),
    ...Object.keys(body).filter((list) => PER_BABY_META.test(list)),
  ])
}

/** The account has nothing else than what so many pages told, but for what is this device's own. */
export async function dropUntold(diary: Diary, pages: number, ours: ReadonlySet<string>): Promise<void> {
  const told = new Set([...ours, ...waitingLists()])
  for (let page = 0; page < pages; page++) {
    for (const name of stringsOf(await diary.meta(noteOf(page)))) told.add(name)
  }
  for (const kind of KINDS) {
    for (const { id } of await diary.all(kind)) if (!told.has(id)) diary.remove(kind, id)
  }
  // What is this device's own of a plan stays.
  for (const list of PLAN_LISTS) {
    if (!told.has(list)) await mergePlanList(diary, list, [], ours)
    told.add(list)
  }
  for (const key of Object.keys(await metaAll())) {
    if (!PER_BABY_META.test(key) || told.has(key)) continue
    const isOurs = (entry: unknown) => textsIn(entry).some((text) => ours.has(text))
    diary.setMeta(key, listOf(await diary.meta(key)).filter(isOurs))
  }
}

/** Short lists of which a change waits to be sent. */
const waitingLists = () =>
  readQueue().flatMap(({ path }) => {
    const list = pathOf(path).slice(1)
    return ['teeth', 'milestones'].includes(list) ? `${list}:${babyOf(path)}` : []
  })

export function forgetTold(diary: Diary, pages: number): void {
  for (let page = 0; page < pages; page++) diary.setMeta(noteOf(page), null)
}
