/** How a child was fed on each of the last days. */

import { toDiaryWall } from '../../../core/platform/clock'
import { diaryDayKey, lastDayKeys } from '../../../core/platform/days'
import { addDays } from '../../rules/calendar'
import { type Feeding, instantOf } from '../../rules/records'

/** A feeding, or a meal among the feedings. */
export type Fed = Omit<Feeding, 'kind'> & { kind?: Feeding['kind'] | 'solid' }

export type FeedDay = {
  date: string
  count: number
  ml: number
  breastMs: number
  nightCount: number
  /**
   * Oldest first, unlike `rows`, which go from newest to oldest. `feedPattern` relies on this
   * order to compare the first, second and later feeds of different days.
   */
  marks: { at: number; breast: boolean; expressed: boolean; solid: boolean; night: boolean }[]
  rows: Fed[]
}

/** A night belongs to the morning it ends in. */
type KnownNight = { date: string; from: number; to: number }

type Options = { days: number; now: number; nights?: readonly KnownNight[] }

const EVENING = 20
const MORNING = 8
const NOON = 12

export function feedDays(feedings: readonly Fed[], { days, now, nights = [] }: Options): FeedDay[] {
  const byDate = new Map(nights.map((night) => [night.date, night]))
  const isAtNight = (at: number) => {
    const hour = toDiaryWall(at).getUTCHours()
    const today = diaryDayKey(at)
    // From noon on, a feeding belongs to the night that ends the next morning: 21:00 on 3 March
    // looks for the night of 4 March, 03:00 on 4 March for the same one.
    const night = byDate.get(hour < NOON ? today : addDays(today, 1))
    // Without a known night for that date, 20:00 until just before 8:00 counts as night.
    return night ? night.from <= at && at < night.to : hour >= EVENING || hour < MORNING
  }

  // Every day gets its bucket first, so days without feedings stay in the result with a count of
  // 0, and feedings outside these days find no bucket and are dropped.
  const buckets = new Map(
    lastDayKeys(days, now).map((date): [string, { row: Fed; at: number }[]] => [date, []]),
  )
  for (const row of feedings) {
    const at = instantOf(row.at ?? row.startedAt)
    if (!Number.isNaN(at)) buckets.get(diaryDayKey(at))?.push({ row, at })
  }
  return [...buckets].map(([date, fed]) => {
    const newest = fed.sort((a, b) => b.at - a.at)
    // `toReversed` makes a copy, so `newest` keeps its order for `rows` below.
    const marks = newest.toReversed().map(({ row, at }) => ({
      at,
      breast: row.kind === 'breast',
      expressed: row.kind !== 'breast' && row.milk === 'breast',
      solid: row.kind === 'solid',
      night: isAtNight(at),
    }))
    // A missing amount or duration adds 0 to the sum.
    const sum = (numberIn: (row: Fed) => number | null | undefined) =>
      newest.reduce((total, { row }) => total + (numberIn(row) ?? 0), 0)
    return {
      date,
      count: newest.length,
      ml: sum(({ amountMl }) => amountMl),
      breastMs: sum(({ kind, durationMs }) => (kind === 'breast' ? durationMs : 0)),
      nightCount: marks.filter(({ night }) => night).length,
      marks,
      rows: newest.map(({ row }) => row),
    }
  })
}
