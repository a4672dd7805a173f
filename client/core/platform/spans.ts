/** Lengths of time in milliseconds. */

export const SECOND_MS = 1_000
export const MINUTE_MS = 60 * SECOND_MS
export const HOUR_MS = 60 * MINUTE_MS
/** A day on which no clocks change. */
export const DAY_MS = 24 * HOUR_MS
export const WEEK_MS = 7 * DAY_MS
/** One like the others: 48 of them are four years. */
export const MONTH_MS = 30.4375 * DAY_MS
