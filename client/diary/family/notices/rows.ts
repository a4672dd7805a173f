/** Whose notice an id belongs to. Each scheduler keeps to its row, so that none replaces another's notices. */

import { BEDTIME_ID, type IdRow, NotificationIdRanges } from '../../../core/platform/noticeIds'

/** Who sets notices: the day’s reminders of the whole family have all ids that lie in no other row. */
export type NoticeRow = 'family' | 'todo' | 'dose' | 'formula' | 'meal' | 'dad' | 'upright'

const lies = (id: number, { from, to }: IdRow) => id >= from && id < to

/** Whether the family scheduler may take the notice away: it is its own, and no longer wanted. */
export const familyOwnsId = (id: number, kept: ReadonlySet<number> = new Set()): boolean =>
  !kept.has(id) && !Object.values(NotificationIdRanges).some((row) => lies(id, row))

export const isInRow = (id: number, row: NoticeRow): boolean =>
  row === 'family' ? familyOwnsId(id) : lies(id, NotificationIdRanges[row])

/** Rows with places of their own among those that iOS has; the others share what is left. */
export const hasOwnPlaces = (id: number): boolean =>
  id === BEDTIME_ID || isInRow(id, 'dose') || isInRow(id, 'upright')
