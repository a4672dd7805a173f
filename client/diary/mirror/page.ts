/** One page of what has changed in an account's diary, and how it gets into the copy. */

import { listOf, recordOf, stringsOf } from '../../core/platform/outside'
import { KINDS, type Kind } from '../../core/storage/diary'
import { methodOf, pathOf, targetOf, touchedIds } from '../../core/sync/items'
import { readQueue } from '../../core/sync/outbox'
import { mergeSupplyPlans } from '../../core/sync/supplyPlans'
import type { Diary } from '../backend/draft'
import { isPlan, type Plan } from '../rules/records'
import { isKind, rowsIn } from './copy'
import { keepLearned, type Learned } from './learned'
import { forgetMirroredBaby } from './seen'

export const PLAN_LISTS = ['feedPlans', 'medPlans', 'mealPlans', 'formulaPlans', 'supplyPlans'] as const
type PlanList = (typeof PLAN_LISTS)[number]
/** Of these kinds, rows that name no child are the family's. */
const OWN_KINDS: readonly Kind[] = ['moods', 'selfLogs', 'stash', 'todos', 'cheatsheets', 'notes']

export type Page = {
  next: number
  more: boolean
  reset: boolean
  space: string | undefined
  /** Somebody else has changed something. */
  others: boolean
  body: Record<string, unknown>
}

export function pageIn(answer: unknown): Page | undefined {
  const body = recordOf(answer)
  const { next, more, reset, space, others } = body
  if (typeof next !== 'number') return undefined
  return {
    next,
    more: more === true,
    reset: reset === true,
    space: typeof space === 'string' ? space : undefined,
    others: others === true,
    body,
  }
}

/** The short lists that a page says have changed, as the service answered them. */
export type FetchedList = { kind: Learned; babyId: string; answer: unknown; askedAt: number }

export const touchedIn = ({ body }: Page): { kind: Learned; babyId: string }[] =>
  (['teeth', 'milestones'] as const).flatMap((kind) =>
    stringsOf(recordOf(body.touched)[kind]).map((babyId) => ({ kind, babyId })),
  )

export type Applied = {
  hasChanged: boolean
  /** Sleeps or foods have come that this device may have under another id. */
  mayDouble: boolean
  /** Entries whose news a waiting write hides: they have to be told again when it has arrived. */
  hidden: string[]
  /** Entries that the account has deleted. */
  deleted: string[]
  /** Entries that came new, and over which a waiting write has to be laid again. */
  toReplay: Set<string>
}

/** `own` has the ids of entries whose newest version is on this device. */
export async function applyPage(
  diary: Diary,
  { body }: Page,
  lists: readonly FetchedList[],
  own: ReadonlySet<string>,
  isEmpty: boolean,
): Promise<Applied> {
  // What comes into an empty copy comes whole; the writes that wait are laid over it in the end.
  const ours = isEmpty ? new Set<string>() : own
  const applied: Applied = {
    hasChanged: lists.length > 0,
    mayDouble: false,
    hidden: [],
    deleted: [],
    toReplay: new Set(),
  }

  const hide = (...names: string[]) => applied.hidden.push(...names.filter((name) => own.has(name)))

  for (const { kind, id } of listOf(body.deleted).map(recordOf)) {
    if (typeof id !== 'string') continue
    applied.hasChanged = true
    applied.deleted.push(id)
    if (kind === 'babies') await forgetBaby(diary, id)
    else if (isKind(kind)) diary.remove(kind, id)
  }

  const deletedHere = idsDeletedHere()
  const kinds = recordOf(body.rows)
  for (const kind of KINDS) {
    const rows = rowsIn(kinds[kind])
    for (const row of rows) {
      hide(row.id)
      if (ours.has(row.id)) {
        if (deletedHere.has(row.id) || (await diary.get(kind, row.id))) continue
        applied.toReplay.add(row.id)
      }
      diary.put(kind, OWN_KINDS.includes(kind) ? { ...row, babyId: row.babyId ?? '' } : row)
      applied.hasChanged = true
    }
    if ((kind === 'sleeps' || kind === 'solids') && rows.length > 0) applied.mayDouble = true
  }

  if (Array.isArray(body.shelf)) {
    applied.hasChanged = true
    hide(...rowsIn(body.shelf).map(({ id }) => id))
    await replaceShelf(diary, body.shelf, ours)
  }
  for (const list of PLAN_LISTS) {
    if (!Array.isArray(body[list])) continue
    applied.hasChanged = true
    hide(...plansIn(body[list]).map(placeIn(list)))
    await mergePlanList(diary, list, body[list], ours)
  }
  for (const { kind, babyId, answer, askedAt } of lists) {
    applied.hidden.push(...(await keepLearned(diary, kind, babyId, answer, askedAt, isEmpty)))
  }
  return applied
}

/** Entries that a waiting write deletes, or pours together into another. */
function idsDeletedHere(): Set<string> {
  const ids = readQueue().flatMap((item) => {
    if (methodOf(item) === 'DELETE') return targetOf(item)
    return pathOf(item.path) === '/stash/merge' ? touchedIds(item).filter((id) => id !== targetOf(item)) : []
  })
  return new Set(ids)
}

async function replaceShelf(diary: Diary, answer: unknown[], ours: ReadonlySet<string>) {
  const rows = rowsIn(answer)
  for (const { id } of await diary.all('cheatsheets')) {
    if (!ours.has(id) && !rows.some((row) => row.id === id)) diary.remove('cheatsheets', id)
  }
  for (const row of rows) {
    if (!ours.has(row.id)) diary.put('cheatsheets', { ...row, babyId: row.babyId ?? '' })
  }
}

const plansIn = (value: unknown) => listOf(value).filter(isPlan)

/** What a plan goes by in the queue. */
const placeIn =
  (list: PlanList) =>
  ({ babyId }: Plan) =>
    `/${list.replace('Plans', '-plans')}/${babyId}`

/** Keeps the plans of an answer, but for those that wait to be sent. */
export async function mergePlanList(
  diary: Diary,
  list: PlanList,
  answer: unknown,
  ours: ReadonlySet<string>,
): Promise<void> {
  const current = plansIn(await diary.meta(list))
  const plans = plansIn(answer)
  if (list === 'supplyPlans') {
    const withItems = (ledgers: Plan[]) =>
      ledgers.map((ledger) => ({ ...ledger, items: listOf(ledger.items).filter(isItem) }))
    diary.setMeta(list, mergeSupplyPlans(withItems(plans), withItems(current), ours))
    return
  }
  const placeOf = placeIn(list)
  const isOurs = (plan: Plan) => ours.has(placeOf(plan))
  diary.setMeta(list, [...plans.filter((plan) => !isOurs(plan)), ...current.filter(isOurs)])
}

const isItem = (value: unknown): value is { id: string } => typeof Object(value).id === 'string'

async function forgetBaby(diary: Diary, babyId: string) {
  for (const kind of KINDS) {
    for (const row of await diary.all(kind)) if (row.babyId === babyId) diary.remove(kind, row.id)
  }
  await forgetMirroredBaby(diary, babyId)
  for (const kind of ['teeth', 'milestones']) diary.setMeta(`${kind}:${babyId}`, [])
  for (const list of PLAN_LISTS) {
    const plans = await diary.meta(list)
    if (Array.isArray(plans))
      diary.setMeta(
        list,
        plansIn(plans).filter((plan) => plan.babyId !== babyId),
      )
  }
}
