/** The times at which a child is fed by plan. */

import { DAY_MS } from '../../core/platform/spans'
import { addDays, minutesOf } from './calendar'
import { zonedDayKey, zonedTime } from './zoneTime'

export type FeedPlan = {
  slots: { t: string; ml: number }[]
  milk?: 'formula' | 'breast' | null
  via?: 'tube' | null
  /** The zone that the times are meant in. */
  tz: string
  /** Until when planned feedings were entered. */
  doneUntil?: string
}

/** The planned feedings after one moment and up to another. */
export function feedPlanSlots({ slots, tz }: Pick<FeedPlan, 'slots' | 'tz'>, from: number, to: number) {
  const feedings: { at: number; ml: number }[] = []
  if (slots.length === 0 || !(to > from)) return feedings
  for (let day = zonedDayKey(from - DAY_MS, tz); Date.parse(day) <= to + DAY_MS; day = addDays(day, 1)) {
    const [year = 0, month = 1, date = 1] = day.split('-').map(Number)
    for (const { t, ml } of slots) feedings.push({ at: zonedTime(year, month, date, minutesOf(t), tz), ml })
  }
  return feedings
    .filter(({ at }) => at > from && at <= to)
    .sort((a, b) => a.at - b.at)
    .filter(({ at }, index, sorted) => at !== sorted[index - 1]?.at)
}
