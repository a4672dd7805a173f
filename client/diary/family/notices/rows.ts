/** Whose notice an id belongs to. Each scheduler keeps to its row, so that none replaces another's notices. */

type Row = { from: number; to: number }

/** From the first id of a row up to, but not including, its end. */
export const NotificationIdRanges = {
  todo: { from: 50_000, to: 60_000 },
  dose: { from: 60_000, to: 61_000 },
  formula: { from: 61_000, to: 61_100 },
  meal: { from: 62_000, to: 62_100 },
  reserved: { from: 63_000, to: 64_000 },
  dad: { from: 64_000, to: 64_012 },
  upright: { from: 64_100, to: 64_102 },
  reservedHigh: { from: 990_000, to: 991_000 },
} as const satisfies Record<string, Row>

/** The stories’ reminder at bedtime. */
export const BEDTIME_ID = 73_001
/** What the day brings one child. */
export const DAY_IDS = {
  feed: 1,
  sleep: 2,
  /** Android’s lasting notices of a sleep and of a walk stay as long as these do. */
  sleepStatus: 3,
  weight: 4,
  height: 5,
  shot: 6,
  visit: 7,
  stash: 8,
  month: 9,
  askSleep: 10,
  askFeed: 11,
  walkStatus: 12,
  clothes: 13,
  askWalk: 14,
  bed: 15,
  diaper: 17,
} as const
/** From one child's ids to the next one's. */
export const CHILD_IDS = 100

/** Who sets notices: the day’s reminders of the whole family have all ids that lie in no other row. */
export type NoticeRow = 'family' | 'todo' | 'dose' | 'formula' | 'meal' | 'dad' | 'upright'

const lies = (id: number, { from, to }: Row) => id >= from && id < to

/** Whether the family scheduler may take the notice away: it is its own, and no longer wanted. */
export const familyOwnsId = (id: number, kept: ReadonlySet<number> = new Set()): boolean =>
  !kept.has(id) && !Object.values(NotificationIdRanges).some((row) => lies(id, row))

export const isInRow = (id: number, row: NoticeRow): boolean =>
  row === 'family' ? familyOwnsId(id) : lies(id, NotificationIdRanges[row])

/** Rows with places of their own among those that iOS has; the others share what is left. */
export const hasOwnPlaces = (id: number): boolean =>
  id === BEDTIME_ID || isInRow(id, 'dose') || isInRow(id, 'upright')
