/** The copy of an account's diary on this device. Whatever is to change it says whose diary it is about. */

import { inTurn } from '../../core/platform/jobs'
import { listOf, parseJson, recordOf } from '../../core/platform/outside'
import { apiUrl } from '../../core/request/hosts'
import { isSameAccount } from '../../core/session/token'
import {
  type DiaryRow,
  diaryOwner,
  getRow,
  KINDS,
  type Kind,
  keepInMirror,
  MIRROR_TOKEN,
  meta,
  OtherAccount,
} from '../../core/storage/diary'
import { isDiaryPath } from '../../core/sync/diaryPaths'
import { directWrite } from '../../core/sync/direct'
import { onOutboxDone } from '../../core/sync/drain'
import {
  isCreationOf,
  type OutboxItem,
  pathOf,
  planNamesOf,
  targetId,
  targetOf,
  touchedIds,
} from '../../core/sync/items'
import { mergedIds } from '../../core/sync/mergedIds'
import { mayMerge, removeMerged } from '../../core/sync/openEntries'
import { followOtherPages, isUnsure, readQueue } from '../../core/sync/outbox'
import { isDeleting } from '../../core/sync/recent'
import { requestOf } from '../../core/sync/roads'
import { showInOrder } from '../../core/sync/turns'
import { type Diary, type DiaryStore, diaryOnDevice } from '../backend/draft'
import { changeDiary } from '../backend/router'

/** The copy as long as it belongs to the account of this session; afterwards nothing reaches it any more. */
const mirrorOf = (session: string): DiaryStore => ({
  ...diaryOnDevice,
  keep: (changes) => keepInMirror(changes, (token) => isSameAccount(token, session)),
  async wipe() {
    // Only a sign-out deletes it.
    throw new OtherAccount()
  },
})

export const changeMirror = <Answer>(session: string, job: (diary: Diary) => Promise<Answer>) =>
  changeDiary(job, mirrorOf(session))

/** Whether the copy can be read and written under this session. */
export const isMirrorOf = async (session: string): Promise<boolean> =>
  isSameAccount(await meta(MIRROR_TOKEN), session) && (await diaryOwner()) !== 'local'

export const isKind = (kind: unknown): kind is Kind => KINDS.some((known) => known === kind)
export const isRow = (row: unknown): row is DiaryRow => typeof Object(row).id === 'string'
export const rowsIn = (value: unknown): DiaryRow[] => listOf(value).filter(isRow)

// ---- Writes of the family, as the service will take them ----

/** Some settings show at once, like entries. The account itself is never touched here. */
const isCopied = (method: string, path: string) =>
  isDiaryPath(path) || (method === 'PATCH' && !directWrite(path) && pathOf(path) !== '/me/push')

/** Answers that only say that the copy lacks something. */
const USUAL = [404, 409, 500]

const inWritingTurn = inTurn()

/**
 * Applies a write to the copy, after all that were asked for before. Answers as the service would, or not at all when
 * there is nothing to write to.
 */
export const writeLocal = (session: string, path: string, init: RequestInit): Promise<Response | undefined> =>
  inWritingTurn(() => writeNow(session, path, init))

async function writeNow(session: string, path: string, init: RequestInit): Promise<Response | undefined> {
  if (!isCopied(init.method?.toUpperCase() ?? 'GET', path)) return undefined
  try {
    if (!(await isMirrorOf(session)) || (await isWakeOfUnseen(path, init))) return undefined
    const { dispatchLocal } = await import('../backend/routes')
    const answer = await dispatchLocal(apiUrl(path), init, mirrorOf(session))
    if (!answer.ok && !USUAL.includes(answer.status)) {
      console.error('Местная запись отказала:', init.method, pathOf(path), answer.status)
    }
    return answer
  } catch (error) {
    console.error('Местная запись отказала:', error)
    return undefined
  }
}

/** Applies writes that wait in the queue once more, over what has come from the service. */
export async function replayQueued(
  session: string,
  isWanted: (item: OutboxItem) => boolean = () => true,
): Promise<void> {
  const sent = new Set<string>()
  const stopListening = onOutboxDone(({ id }) => sent.add(id))
  // What can't be kept must not show up here; what can is shown by whoever wrote it.
  for (const item of readQueue().filter((waiting) => isWanted(waiting) && !isUnsure(waiting))) {
    await showInOrder(async () => {
      // What another open page has deleted meanwhile must not come back.
      await followOtherPages()
      const known = readQueue().find(({ id }) => id === item.id)
      // What was sent meanwhile is lacking here as well, but not what was refused or taken back.
      if (!known && !sent.has(item.id)) return
      const latest = known && !isUnsure(known) ? known : item
      if (isMerged(latest) || (await isWakeOfOther(latest))) return
      await writeLocal(session, latest.path, requestOf(latest))
      // The service may have said so just now.
      if (isMerged(latest)) await removeMerged(latest)
    })
  }
  stopListening()
}

const isOfSleep = (path: string) => pathOf(path).startsWith('/sleeps/')

/** The baby woke up, whichever sleep goes on: the service may not know the one that is named. */
const isWake = ({ path, body }: OutboxItem) => isOfSleep(path) && body?.wake === true

/** The sleep that is meant will show with the queue, or has just been deleted: another one would end in its place. */
async function isWakeOfUnseen(path: string, { body }: RequestInit): Promise<boolean> {
  if (!isOfSleep(path) || recordOf(parseJson(String(body))).wake !== true) return false
  const sleep = targetId('PATCH', path)
  const isKnown = isDeleting(sleep) || readQueue().some((item) => isCreationOf(item, sleep))
  return isKnown && !(await getRow('sleeps', sleep))
}

/** Another sleep that goes on would end here; the service knows better which one it is, and tells. */
const isWakeOfOther = async (item: OutboxItem) =>
  isWake(item) && (await getRow('sleeps', targetOf(item)))?.endedAt !== null

const isMerged = (item: OutboxItem) => mayMerge(item) && mergedIds.has(targetOf(item))

/** Entries and plans that a waiting write is about. */
export const waitingIds = (): Set<string> =>
  new Set(readQueue().flatMap((item) => [...touchedIds(item), ...planNamesOf(item.path)]))

/** Sleeps of which nothing but their end waits: if the service doesn't tell of them, it has refused them. */
export function merelyWokenIds(): Set<string> {
  const queue = readQueue()
  const others = new Set(queue.filter((item) => !isWake(item)).flatMap(touchedIds))
  return new Set(
    queue
      .filter(isWake)
      .map(targetOf)
      .filter((id) => !others.has(id)),
  )
}
