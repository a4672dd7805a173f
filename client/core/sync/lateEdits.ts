/**
 * What a family has changed since its diary was last on the way to another account. Nobody knows whether that try has
 * arrived; where it has, the entries are there as they were then, and stay so. The next try brings these changes first.
 */

import { parseJson } from '../platform/outside'
import { mergingToken } from '../session/modes'
import { durableState } from '../storage/durable'
import { LATE_EDITS } from '../storage/queueKeys'
import { isDiaryPath } from './diaryPaths'
import { isEditItem, methodOf, type OutboxItem, pathOf } from './items'

export type LateEdit = Pick<OutboxItem, 'method' | 'path' | 'body'>

export function lateEdits(): LateEdit[] {
  const edits = parseJson(durableState.getItem(LATE_EDITS))
  return Array.isArray(edits) ? edits : []
}

/**
 * To be called before a write that has arrived leaves the queue. Answers whether it may: without room for the note it
 * has to stay.
 */
export function noteLateEdit(item: OutboxItem): boolean {
  if (mergingToken() === null || !changesEntry(item)) return true
  const { method, path, body } = item
  return durableState.setItem(LATE_EDITS, JSON.stringify([...lateEdits(), { method, path, body }]))
}

/**
 * New entries come along with the diary, and of a plan or a list each diary keeps its own. Milk may be poured into what
 * is there already.
 */
const changesEntry = (item: OutboxItem) =>
  methodOf(item) !== 'PUT' &&
  (isEditItem({ ...item, held: false }) || pathOf(item.path) === '/stash') &&
  (isDiaryPath(item.path) || pathOf(item.path).startsWith('/babies/'))

export const forgetLateEdits = () => durableState.removeItem(LATE_EDITS)
