import { WEEK_MS } from '../../../core/platform/spans'
import { safeGet, safeHas } from '../../../core/platform/storage'

export const FIRST_LAUNCH = 'st.poll.first'
export const POLL_DONE = 'st.poll.done'

/** A family gets to know the app first. */
const FIRST_ASKED_AFTER_MS = WEEK_MS
/** From eight in the morning until the evening belongs to the child. */
const FIRST_HOUR = 8
const EVENING_HOUR = 19

/** Whether a parent may be invited to the survey at this time. Until then its rules needn't be loaded. */
export function mayBeInvited(now = Date.now()): boolean {
  const hour = new Date(now).getHours()
  const firstLaunchAt = Number(safeGet(FIRST_LAUNCH))
  if (!firstLaunchAt || now - firstLaunchAt < FIRST_ASKED_AFTER_MS) return false
  return hour >= FIRST_HOUR && hour < EVENING_HOUR && !safeHas(POLL_DONE)
}
