/** Every fixed id of a notice. A new reminder takes a free one here, so that none replaces another. */

/** From the first id of a row up to, but not including, its end. */
export type IdRow = { from: number; to: number }

/** Whole rows, each for one scheduler. */
export const NotificationIdRanges = {
  todo: { from: 50_000, to: 60_000 },
  dose: { from: 60_000, to: 61_000 },
  formula: { from: 61_000, to: 61_100 },
  meal: { from: 62_000, to: 62_100 },
  reserved: { from: 63_000, to: 64_000 },
  dad: { from: 64_000, to: 64_012 },
  upright: { from: 64_100, to: 64_102 },
  reservedHigh: { from: 990_000, to: 991_000 },
} as const satisfies Record<string, IdRow>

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
