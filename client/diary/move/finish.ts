import { hasMoved, isMigrating, mergingToken } from '../../core/session/modes'
import { clearBrokenMove, inOnePage } from '../../core/session/moveLock'
import { writesBlocked } from '../../core/sync/mergeJournal'
import { leaveDiary } from './leave'
import { moveDiary } from './move'

/**
 * Goes on with a move that was broken off, when the page can bear that another account opens. Answers whether one has.
 */
export async function finishMove(isCalm: () => Promise<boolean>): Promise<boolean> {
  await clearBrokenMove()
  // Somebody is at it right now.
  if (isMigrating() || writesBlocked()) return false
  if (hasMoved()) await inOnePage(() => leaveDiary())
  const token = mergingToken()
  if (!token || !(await isCalm())) return false
  await moveDiary(async () => ({ token }))
  return true
}
