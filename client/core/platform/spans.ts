/** Lengths of time in milliseconds. */

export const SECOND_MS = 1_000
export const MINUTE_MS = 60 * SECOND_MS
export const HOUR_MS = 60 * MINUTE_MS
/** A day on which no clocks change. */
export const DAY_MS = 24 * HOUR_MS
export const WEEK_MS = 7 * DAY_MS
/** One like the others: 48 of them are four years. */
export const MONTH_MS = 30.4375 * DAY_MS

/**
 * Whether it was less than this long ago. What a clock that ran ahead has noted seems to come yet, and would be recent
 * until then: it counts by its distance as well.
 */
export const isRecent = (at: number, withinMs: number, now = Date.now()): boolean =>
  Math.abs(now - at) < withinMs
