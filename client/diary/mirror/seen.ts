/** How much of each list the copy is known to hold in full, counted from its newest row back. */

import { listOf, recordOf, stringsOf } from '../../core/platform/outside'
import { getToken, isSameAccount } from '../../core/session/token'
import { meta, metaAll, PER_BABY_META } from '../../core/storage/diary'
import type { Diary } from '../backend/draft'
import { isRow } from './copy'

const SEEN = 'mirror.seen:'
const SNAPSHOT = 'mirror.snapshot'

/** A list of one child, or of the family, whose id is empty; on request only the rows of one kind. */
export type ListKey = { path: string; babyId: string; kind?: string | null }

const keyOf = ({ path, babyId, kind }: ListKey) => `${SEEN}${path}${kind ? `?kind=${kind}` : ''}|${babyId}`

export const seenAtLeast = async (list: ListKey, count: number): Promise<boolean> =>
  Number(await meta(keyOf(list))) >= count

export async function raiseSeen(diary: Diary, list: ListKey, count: number): Promise<void> {
  const key = keyOf(list)
  if (count > Number(await diary.meta(key))) diary.setMeta(key, count)
}

/** The copy begins anew: nothing is known of its lists, and the children's short ones are empty. */
export async function resetSnapshot(diary: Diary): Promise<void> {
  diary.setMeta(SNAPSHOT, null)
  for (const key of Object.keys(await metaAll())) {
    if (key.startsWith(SEEN)) diary.setMeta(key, 0)
    else if (PER_BABY_META.test(key)) diary.setMeta(key, [])
  }
}

/** A child is gone, and with it what was known of its lists. */
export async function forgetMirroredBaby(diary: Diary, babyId: string): Promise<void> {
  for (const key of Object.keys(await metaAll())) {
    if (key.startsWith(SEEN) && key.endsWith(`|${babyId}`)) diary.setMeta(key, 0)
  }
  const { token, babies } = recordOf(await diary.meta(SNAPSHOT))
  if (token) diary.setMeta(SNAPSHOT, { token, babies: stringsOf(babies).filter((id) => id !== babyId) })
}

// ---- The whole diary, fetched list by list ----

/** The children whose lists were all fetched once; nothing before that was ever done. */
export async function snapshotOf(): Promise<string[] | undefined> {
  const { token, babies } = recordOf(await meta(SNAPSHOT))
  return isSameAccount(token, getToken()) ? stringsOf(babies) : undefined
}

export async function snapshotCoversAll(): Promise<boolean> {
  const known = await snapshotOf()
  const babies = listOf(await meta('babies')).filter(isRow)
  return known !== undefined && babies.every(({ id }) => known.includes(id))
}

export const writeSnapshot = (diary: Diary, token: string, babies: string[]) =>
  diary.setMeta(SNAPSHOT, { token, babies })
