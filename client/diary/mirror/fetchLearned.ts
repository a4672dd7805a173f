/** Fetches a child's short lists after sync has heard that they changed. */

import { steadyNow } from '../../core/platform/steadyClock'
import { reportFault } from '../../core/reports/faults'
import { api } from '../../core/request/api'
import { ApiError } from '../../core/request/errors'
import { isStrangersAnswer } from '../../core/request/refusals'
import { LEARNED, type Learned } from './learned'
import type { FetchedList } from './page'

/** So often a sync fails for a list that the service can't give; from then on it does without. */
const FAILURES = 3
const BUSY = 429

const failures = new Map<string, number>()

/** Fails when a list should be asked for again later. */
export async function fetchLearned(touched: { kind: Learned; babyId: string }[]): Promise<FetchedList[]> {
  const lists: FetchedList[] = []
  for (const { kind, babyId } of touched) {
    const path = `/${kind}?baby=${encodeURIComponent(babyId)}&${LEARNED[kind].query}`
    const askedAt = steadyNow()
    try {
      lists.push({ kind, babyId, answer: await api(path, {}, { net: true }), askedAt })
      failures.delete(path)
    } catch (error) {
      if (!isGivenUp(error, kind, path)) throw error
    }
  }
  return lists
}

function isGivenUp(error: unknown, kind: Learned, path: string): boolean {
  // A page of something on the way, or a service that is busy, says nothing about the list.
  const isStranger: boolean = isStrangersAnswer(error)
  if (isStranger || !(error instanceof ApiError) || error.status === BUSY) return false
  if (error.status < 500) return error.status >= 400
  const count = (failures.get(path) ?? 0) + 1
  failures.set(path, count)
  if (count === FAILURES) reportFault('error', { message: String(error.status), place: `sync:${kind}` })
  return count >= FAILURES
}
