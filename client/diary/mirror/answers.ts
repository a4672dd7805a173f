/** Keeps what the service answers, so that the diary opens at once the next time, and without a connection. */

import { listOf } from '../../core/platform/outside'
import { type DiaryRow, diaryOwner, type Kind, OtherAccount } from '../../core/storage/diary'
import { LIST_CAPS, LIST_KINDS } from '../../core/sync/diaryPaths'
import { pathOf } from '../../core/sync/items'
import { hasPending, pendingEditIds } from '../../core/sync/outbox'
import { notePlansRead } from '../../core/sync/plansRead'
import { takenSince } from '../../core/sync/recent'
import type { Diary } from '../backend/draft'
import { clampLimit } from '../backend/lists'
import { instantOf } from '../rules/records'
import { changeMirror, isRow } from './copy'
import { CURSOR } from './cursor'
import { keepLearned, learnedAsked } from './learned'
import { mirrorMe } from './profile'
import { raiseSeen } from './seen'

/** These belong to the family, not to one child. */
export const OWN_LISTS = ['/me/mood', '/me/log', '/cheatsheets', '/stash', '/todos', '/notes']
/** Of these, a page tells all that is newer than its last row. */
const WINDOW_LISTS = [
  ...['/feedings', '/sleeps', '/diapers', '/pumpings', '/portions', '/weights', '/marks', '/moments'],
  '/health/events',
]
/** What a list of activities leaves out unless it is asked for. */
export const ALL_ACTIVITIES = ['walks', 'ex', 'wear', 'air', 'act', 'run', 'meal']

/** Never fails: the family of this session has its answer already. */
export async function mirrorAnswer(
  session: string,
  path: string,
  answer: unknown,
  askedAt: number,
): Promise<void> {
  if (pathOf(path) === '/med-plans') notePlansRead(answer)
  try {
    if (pathOf(path) === '/me') await mirrorMe(session, answer, askedAt)
    else if ((await diaryOwner()) !== 'local') {
      await changeMirror(session, (diary) => keepDiaryAnswer(diary, path, answer, askedAt))
    }
  } catch (error) {
    if (!(error instanceof OtherAccount)) console.error('Зеркало не приняло ответ:', error)
  }
}

async function keepDiaryAnswer(diary: Diary, path: string, answer: unknown, askedAt: number) {
  const base = pathOf(path)
  const query = new URLSearchParams(path.split('?')[1])
  const babyId = await babyAsked(base, query, diary.meta)
  const learned = learnedAsked(path)
  const kind = LIST_KINDS[base]
  if (base === '/dashboard') markFresh(diary)
  else if (learned) await keepLearned(diary, learned, babyId, answer, askedAt)
  else if (kind && Array.isArray(answer))
    await keepList(diary, { base, query, babyId, kind }, answer, askedAt)
}

export const markFresh = (diary: Diary) => diary.setMeta('mirror.freshAt', Date.now())

/** The child that a request is about; none for what belongs to the family. */
export async function babyAsked(base: string, query: URLSearchParams, meta: Diary['meta']): Promise<string> {
  if (OWN_LISTS.includes(base)) return ''
  return query.get('baby') || (listOf(await meta('babies')).find(isRow)?.id ?? '')
}

/** The most rows that the answer to a request can have. */
export const mostRows = (base: string, query: URLSearchParams) =>
  LIST_CAPS[base] ?? clampLimit(query.get('limit'))

type List = { base: string; query: URLSearchParams; babyId: string; kind: Kind }

async function keepList(
  diary: Diary,
  { base, query, babyId, kind }: List,
  answer: unknown[],
  askedAt: number,
) {
  // Sync brings each change in its turn. A list that was long on its way would undo some of them for good.
  if (await diary.meta(CURSOR)) return

  const edited = pendingEditIds(askedAt)
  const sent = answer.filter(isRow)
  const rows = sent
    .filter(({ id }) => !edited.has(id))
    .map((row): DiaryRow => ({ ...row, babyId: row.babyId ?? babyId }))
  for (const row of rows) diary.put(kind, row)

  const asked = query.get('kind')
  const isPart = base === '/marks' && !asked && ALL_ACTIVITIES.some((name) => query.get(name) !== '1')
  if (query.has('before') || query.has('from') || isPart) return

  const most = mostRows(base, query)
  const isComplete = !asked && sent.length < most
  // What was sent meanwhile isn't in the list, and is no less there.
  const isWhole = !asked && !hasPending() && rows.length === sent.length && takenSince(askedAt).length === 0
  if (isWhole && (isComplete || WINDOW_LISTS.includes(base))) {
    const oldest = isComplete ? Number.NEGATIVE_INFINITY : Math.min(...rows.map(timeOf))
    const ids = new Set(rows.map(({ id }) => id))
    for (const row of await diary.all(kind)) {
      const isOfList = babyId === '' || row.babyId === babyId
      if (isOfList && !ids.has(row.id) && (isComplete || timeOf(row) > oldest)) diary.remove(kind, row.id)
    }
  }
  const count = isComplete ? Number.POSITIVE_INFINITY : most
  await raiseSeen(diary, { path: base, babyId, kind: asked }, count)
}

const timeOf = ({ startedAt, at }: DiaryRow) => instantOf(startedAt ?? at)
