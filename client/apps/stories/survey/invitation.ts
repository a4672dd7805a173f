/*
 * Picks at most one survey invitation from the usage kept on the device. The gates come first,
 * then the reasons in order of priority, so a parent who fits several gets the first that matches.
 */
import type { PollKind, PollReason } from '../../../../shared/stories/poll'
import { localDayKey } from '../../../core/platform/localDay'
import { DAY_MS } from '../../../core/platform/spans'
import { safeSet } from '../../../core/platform/storage'
import { lastReviewAsk } from '../../../core/reports/review'
import { mayBeInvited, POLL_DONE } from '../support/newcomers'
import { readUsage } from '../support/usage'

export type PollOccasion = { kind: PollKind; why: PollReason }

const EARLY_FOR_MS = 14 * DAY_MS
const FEW_FINISHED = 2
const MANY_FINISHED = 5
const MANY_OWN = 3

/** The parent has answered, or doesn't want to be asked. */
export const markPollDone = () => safeSet(POLL_DONE, '1')

/** Whether to invite a parent to the survey just now, and to which. */
export function pickPollInvite(ownStories: number, now = Date.now()): PollOccasion | undefined {
  // Compares calendar days, not spans of 24 hours: a minute before midnight is already another day
  // a minute after it.
  const isToday = (ms: number) => localDayKey(new Date(ms)) === localDayKey(new Date(now))
  if (!mayBeInvited(now) || isToday(lastReviewAsk())) return undefined

  const { firstLaunchAt, launches, cameBack, lovedAt, finished } = readUsage()
  const knownFor = now - firstLaunchAt
  if (cameBack) return { kind: 'risk', why: 'back' }
  // Three launches, ten days and one finished story give 'early'; on day fifteen the same parent
  // falls through to the reasons below.
  if (launches >= 2 && knownFor < EARLY_FOR_MS && finished < FEW_FINISHED)
    return { kind: 'risk', why: 'early' }
  if (lovedAt && !isToday(lovedAt)) return { kind: 'like', why: 'love' }
  if (finished >= MANY_FINISHED || ownStories >= MANY_OWN) return { kind: 'like', why: 'many' }
  return undefined
}
