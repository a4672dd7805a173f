/** The child's last day, entry by entry, and what its days and nights are usually like. */

import { DAY_MS } from '../../../core/platform/spans'
import { mealsAsFeedings } from '../../rules/meals'
import { instantOf } from '../../rules/records'
import type { DayOrder } from '../../rules/sleepDays'
import { medianNapMs } from '../../rules/sleepModels'
import { dayAverages, nightAverages, nightLookup, nightTotals, usualBedtime } from '../../rules/usualFigures'
import { oldestFirst, rowsIn, since } from './dated'
import { type Entries, FORECAST_MS, type Moment } from './entries'
import { diaperView, feedingView, portionView, sleepView } from './views'

/**
 * Counts back from the start of today, unlike the span for naps, which counts back from now.
 */
const USUAL_MS = 8 * DAY_MS
const NAPS_MS = 7 * DAY_MS

/**
 * Has no key for the bedtime, as that is worked out only for a request with a start.
 */
export const NOTHING_SINCE = { feedings: [], sleeps: [], diapers: [], moods: [], portions: [] }

export function entriesSince(entries: Entries, from: number, { now, today }: Moment) {
  const { feedings, sleeps, diapers, marks, portions } = entries
  // A mood mark that names no mood has nothing to show.
  const moods = marks.filter(({ row }) => row.kind === 'mood' && row.mood)
  // Sleeps are picked by their end and the rest by their time. The usual bedtime ignores the start
  // asked for and rests on the sleeps of the last 14 days, so a short list doesn't change it.
  return {
    feedings: rowsIn(oldestFirst(since(feedings, from))).map(feedingView),
    sleeps: rowsIn(oldestFirst(notOver(sleeps, from))).map(sleepView),
    diapers: rowsIn(oldestFirst(since(diapers, from))).map(diaperView),
    moods: rowsIn(oldestFirst(since(moods, from))).map(({ id, mood, at }) => ({ id, mood, at })),
    portions: rowsIn(oldestFirst(since(portions, from))).map(portionView),
    bed: today === undefined ? null : usualBedtime(sleepsSince(entries, now - FORECAST_MS), today, now),
  }
}

/** What today and last night are compared with. */
export function usualSummary(entries: Entries, order: DayOrder, today: number, now: number) {
  const { feedings, sleeps, diapers, portions } = entries
  const from = today - USUAL_MS
  // Solid meals are added to the milk feedings, so the averages count both. Sleeps that reach into
  // the span are kept whole, although they began before it.
  const data = {
    feedings: [
      ...rowsIn(since(feedings, from)).map(feedingView),
      ...mealsAsFeedings(rowsIn(since(portions, from)).map(portionView)),
    ],
    sleeps: rowsIn(notOver(sleeps, from)).map(sleepView),
    diapers: rowsIn(since(diapers, from)),
  }
  return {
    day: dayAverages(data, today, now, { order }),
    night: nightTotals(data, nightLookup(data, today, now), today, now),
    nightUsual: nightAverages(data, today, now),
    napMs: medianNapMs(rowsIn(since(sleeps, now - NAPS_MS))),
  }
}

/**
 * A sleep still going on is never over. With a start 48 hours ago, one from 50 to 47 hours ago
 * stays, which a look at its beginning would drop. An end that can't be read gives NaN and drops
 * the sleep.
 */
const notOver = (sleeps: Entries['sleeps'], from: number) =>
  sleeps.filter(({ row }) => !row.endedAt || instantOf(row.endedAt) >= from)

/**
 * Goes by the beginning of a sleep, unlike notOver.
 */
const sleepsSince = ({ sleeps }: Entries, from: number) => ({
  sleeps: rowsIn(since(sleeps, from)).map(sleepView),
})
