/** A child's teeth and what it has learned: short lists that the service answers whole. */

import { listOf, recordOf } from '../../core/platform/outside'
import { babyOf } from '../../core/request/baby'
import { methodOf, pathOf, touchedIds } from '../../core/sync/items'
import { readQueue } from '../../core/sync/outbox'
import { takenSince } from '../../core/sync/recent'
import type { Diary } from '../backend/draft'
import { raiseSeen } from './seen'

/** What the entries of each list go by, and how all of them are asked for. */
export const LEARNED = {
  teeth: { name: 'tooth', query: 'coming=1' },
  milestones: { name: 'skill', query: 'trying=1&own=1' },
} as const

export type Learned = keyof typeof LEARNED

/** The list that a request asks for whole, if it does. */
export function learnedAsked(path: string): Learned | undefined {
  const query = new URLSearchParams(path.split('?')[1])
  if (pathOf(path) === '/teeth' && query.get('coming') === '1') return 'teeth'
  const isWhole = query.get('trying') === '1' && query.get('own') === '1'
  return pathOf(path) === '/milestones' && isWhole ? 'milestones' : undefined
}

/**
 * Keeps an answer, but for what waits to be sent; a copy that has begun anew lacks that, and gets it in the end. Tells
 * what has to be asked for again: what waits, or all of an answer that is older than a write that has just arrived.
 */
export async function keepLearned(
  diary: Diary,
  kind: Learned,
  babyId: string,
  answer: unknown,
  askedAt: number,
  isAnew = false,
): Promise<string[]> {
  if (!Array.isArray(answer) || takenSince(askedAt).includes(kind)) return [kind]
  const { name } = LEARNED[kind]
  const nameOf = (entry: unknown) => recordOf(entry)[name]
  const waiting = readQueue()
    .filter((item) => !item.held && methodOf(item) === 'PUT' && pathOf(item.path) === `/${kind}`)
    .filter(({ path }) => babyOf(path) === babyId)
  const isOurs = (entry: unknown) => !isAnew && waiting.some(({ body }) => nameOf(body) === nameOf(entry))
  const key = `${kind}:${babyId}`
  const own = waiting.length > 0 ? listOf(await diary.meta(key)).filter(isOurs) : []
  diary.setMeta(key, [...answer.filter((entry) => !isOurs(entry)), ...own])
  await raiseSeen(diary, { path: `/${kind}`, babyId }, Number.POSITIVE_INFINITY)
  return waiting.flatMap(touchedIds)
}
