/** For tests: nights on which the diary's clock does something odd, and a diary in whole hours of one. */

import { afterEach, beforeEach, vi } from 'vitest'
import { diaryDate, toDiaryWall } from '../../core/platform/clock'
import { HOUR_MS } from '../../core/platform/spans'
import type { Sleep } from './records'
import type { Span } from './spans'

const zoneOfTests = process.env.TZ

type Clock = {
  name: string
  zone: string
  evening: [year: number, month: number, day: number]
  named?: string
}

export const CLOCKS: Clock[] = [
  { name: 'in UTC', zone: 'UTC', evening: [2026, 2, 8] },
  { name: 'in Berlin, where an hour is missing', zone: 'Europe/Berlin', evening: [2026, 2, 28] },
  { name: 'in Berlin, where an hour comes twice', zone: 'Europe/Berlin', evening: [2026, 9, 24] },
  { name: 'in Santiago, where midnight is missing', zone: 'America/Santiago', evening: [2026, 8, 5] },
  // An old phone in Almaty keeps its six hours.
  {
    name: 'in Almaty, as the clocks change unknown to the phone',
    zone: 'Asia/Omsk',
    named: 'Asia/Almaty',
    evening: [2024, 1, 29],
  },
]

export async function moveTo(zone: string, named = zone) {
  process.env.TZ = zone
  const options = new Intl.DateTimeFormat().resolvedOptions()
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue({ ...options, timeZone: named })
  // The clock believes for one turn what it found.
  await new Promise((resolve) => setTimeout(resolve))
}

/** Moves the tests of a block to the clock. Hours count from the evening's midnight: 30 is six in the morning. */
export function liveBy({ zone, named, evening: [year, month, day] }: Clock) {
  beforeEach(() => moveTo(zone, named))
  afterEach(async () => {
    vi.restoreAllMocks()
    await moveTo(zoneOfTests ?? 'UTC')
    vi.restoreAllMocks()
  })
  const at = (hour: number) => diaryDate(year, month, day, 0, hour * 60).getTime()
  const hourOf = (instant: number) => (toDiaryWall(instant).getTime() - Date.UTC(year, month, day)) / HOUR_MS
  return {
    at,
    hoursOf: (spans: readonly Span[]) => spans.map(({ from, to }) => [hourOf(from), hourOf(to)]),
    hourOf,
    /** Without an end, the baby still sleeps. */
    sleep: (from: number, to?: number, kind?: Sleep['kind']): Sleep => ({
      id: `${from}`,
      startedAt: new Date(at(from)).toISOString(),
      endedAt: to === undefined ? null : new Date(at(to)).toISOString(),
      kind,
    }),
  }
}
