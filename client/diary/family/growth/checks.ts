/** When a family wants to be reminded to weigh and measure its child, and to prepare for a vaccination or a visit. */

import { parseDay } from '../../../core/platform/days'
import { parseJson, recordOf } from '../../../core/platform/outside'
import { DAY_MS } from '../../../core/platform/spans'
import { safeGet } from '../../../core/platform/storage'
import { instantOf } from '../../rules/records'

/** Days after the last measurement, while it was in the first weeks of life and later. */
type Interval = { early: number; later: number }

export type GrowthCheckPrefs = { weight?: Interval; height?: Interval; careLeadDays?: number }

export type CareItem = { kind: 'shot' | 'visit'; at: string; label: string; createdAt?: string | null }
export type DueCheck = { kind: 'weight' | 'height' | CareItem['kind']; at: number; label?: string }

const FIRST_WEEKS_MS = 60 * DAY_MS
const CHECK_HOUR = 10
const BIRTHDAY_HOUR = 11
const BIRTHDAYS = 24

const positive = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? value : undefined

function intervalIn(key: string): Interval | undefined {
  const stored = recordOf(parseJson(safeGet(key)))
  const early = positive(stored.early)
  const later = positive(stored.later)
  return early && later ? { early, later } : undefined
}

export const readGrowthCheckPrefs = (): GrowthCheckPrefs => ({
  weight: intervalIn('nuvika.notify.weight'),
  height: intervalIn('nuvika.notify.height'),
  careLeadDays: positive(Number(safeGet('nuvika.notify.care'))),
})

/** An hour on the phone's clock, so many calendar days after a moment. */
function atHour(instant: number, days: number, hour: number): number {
  const date = new Date(instant)
  date.setDate(date.getDate() + days)
  return date.setHours(hour, 0, 0, 0)
}

type Input = {
  birthDate: string
  lastWeightAt?: string | null
  lastHeightAt?: string | null
  nextCare?: CareItem | null
}

export function growthCheckDates(
  { birthDate, lastWeightAt, lastHeightAt, nextCare }: Input,
  { weight, height, careLeadDays }: GrowthCheckPrefs,
  now: number,
): DueCheck[] {
  const birth = parseDay(birthDate).getTime()
  const measuring = (
    kind: 'weight' | 'height',
    interval: Interval | undefined,
    last?: string | null,
  ): DueCheck[] => {
    if (!interval) return []
    const base = last ? instantOf(last) : birth
    const at = atHour(base, base - birth < FIRST_WEEKS_MS ? interval.early : interval.later, CHECK_HOUR)
    return at > now ? [{ kind, at }] : []
  }
  return [
    ...measuring('weight', weight, lastWeightAt),
    ...measuring('height', height, lastHeightAt),
    ...careDates(nextCare, careLeadDays, now),
  ].sort((a, b) => a.at - b.at)
}

function careDates(care: CareItem | null | undefined, leadDays: number | undefined, now: number): DueCheck[] {
  const due = instantOf(care?.at)
  if (!care || !leadDays || !(due > now)) return []
  const { kind, label, createdAt } = care
  const planned = atHour(due, -leadDays, CHECK_HOUR)
  const created = instantOf(createdAt)
  // An item that came too late for its day is told of the next morning, unless it is due by then.
  const next = atHour(created, 0, CHECK_HOUR) > created ? 0 : 1
  const at = created >= planned ? atHour(created, next, CHECK_HOUR) : planned
  const isInTime = at === planned || at < due
  return isInTime && at > now ? [{ kind, at, label }] : []
}

type Dashboard = {
  baby?: { birthDate: string } | null
  lastWeight?: { at?: string | null } | null
  lastHeightAt?: string | null
  nextCare?: CareItem | null
}

/** The same, for a child whose dashboard is known. */
export function dueGrowthChecks(
  { baby, lastWeight, lastHeightAt, nextCare }: Dashboard,
  prefs: GrowthCheckPrefs,
  now: number,
): DueCheck[] {
  if (!baby) return []
  // A vaccination is planned for a day; its time says nothing.
  const isShot = nextCare?.kind === 'shot'
  const care = isShot ? { ...nextCare, at: nextCare.at.slice(0, 10) } : nextCare
  return growthCheckDates(
    { birthDate: baby.birthDate, lastWeightAt: lastWeight?.at, lastHeightAt, nextCare: care },
    prefs,
    now,
  )
}

/** The next day on which the child is so many months old; nothing after two years. */
export function nextMonthBirthday(birthDate: string, now: number): { at: number; n: number } | undefined {
  const [year = 0, month = 1, day = 1] = birthDate.split('-').map(Number)
  for (let n = 1; n <= BIRTHDAYS; n += 1) {
    const lastDay = new Date(year, month + n, 0).getDate()
    const at = new Date(year, month - 1 + n, Math.min(day, lastDay), BIRTHDAY_HOUR).getTime()
    if (at > now) return { at, n }
  }
  return undefined
}
