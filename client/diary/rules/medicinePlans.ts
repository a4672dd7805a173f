/** A child's plan of medicines: what is given at which times on which days. All doses are the parent's own words. */

import { diaryDayKey } from '../../core/platform/days'
import { clamp } from '../../core/platform/numbers'
import { isRecord, listOf, recordOf } from '../../core/platform/outside'
import { medicineKey } from '../../core/sync/medPlans'
import { dayNumber, isDay, isTimeOfDay, minutesOf, timeOfDay, weekdayOf } from './calendar'

export const DOSE_UNITS = ['drop', 'ml', 'tab', 'sachet', 'puff', 'supp', 'spoon'] as const
export const DOSE_ROUTES = ['oral', 'nose', 'eye', 'ear', 'skin'] as const
export const DOSE_WITH_FOOD = ['before', 'with', 'after'] as const
/** After how many hours the next dose may be asked for. */
export const DOSE_INTERVALS = [4, 6, 8, 12, 24]

const MOST_DAYS_APART = 14
const MOST_DOSES_A_DAY = 12
/** After every day. */
const FOR_GOOD = '~'

export type MedicineSchedule =
  | { kind: 'daily' }
  /** Round the clock: at `first`, and every so many hours after it. */
  | { kind: 'hours'; every: number; first: string }
  /** Every so many days, counted from the first day of the plan. */
  | { kind: 'days'; every: number }
  /** On these weekdays, from 1, Monday, to 7. */
  | { kind: 'week'; days: number[] }
  /** When it is needed. */
  | { kind: 'prn'; max: number | null }

export type DoseSpec = {
  n: number | null
  unit: (typeof DOSE_UNITS)[number] | null
  route: (typeof DOSE_ROUTES)[number] | null
  food: (typeof DOSE_WITH_FOOD)[number] | null
}

export type PlannedMedicine = {
  name: string
  dose: string | null
  times: string[]
  spec?: DoseSpec
  /** Doses of single times, in place of `dose`. */
  doses?: Record<string, string>
  /** Every day when absent. */
  sched?: MedicineSchedule
  from?: string
  until?: string
  /** The day on which the parent stopped it. */
  ended?: string
}

type Period = Pick<PlannedMedicine, 'sched' | 'from' | 'until' | 'ended'>

/** Whether the medicine is given on a day. */
export function medDueOn({ sched, from, until, ended }: Period, day: string): boolean {
  if ((from && day < from) || (until && day > until) || (ended && day >= ended)) return false
  if (sched?.kind === 'days') return (dayNumber(day) - (from ? dayNumber(from) : 0)) % sched.every === 0
  if (sched?.kind === 'week') return sched.days.includes(weekdayOf(day))
  return true
}

export const planEnded = ({ until, ended }: Period, day: string): boolean =>
  Boolean((ended && ended <= day) || (until && until < day))

export const isDaily = ({ sched }: Period): boolean => !sched || sched.kind === 'daily'

/** All times at which the medicine may be due on a day. */
export function doseTimes(sched: MedicineSchedule | undefined, times: readonly unknown[]): string[] {
  if (sched?.kind === 'prn') return []
  if (sched?.kind !== 'hours') return [...new Set(times.filter(isTimeOfDay))].sort()
  const first = minutesOf(sched.first)
  const count = Math.floor(24 / sched.every)
  return Array.from({ length: count }, (_, index) => timeOfDay(first + index * sched.every * 60)).sort()
}

export const doseAt = ({ dose, doses }: Pick<PlannedMedicine, 'dose' | 'doses'>, time: string) =>
  (doses && Object.hasOwn(doses, time) && doses[time]) || dose

// ---- A plan as a phone sends it ----

/** Times, days and schedule are looked at here. */
type SentMedicine = {
  name: string
  dose?: string | null
  times?: readonly unknown[]
  spec?: unknown
  doses?: unknown
  sched?: unknown
  from?: unknown
  until?: unknown
  ended?: unknown
}

/** The plan to keep: only what is valid, and each medicine once, as it is given from today on. */
export function normMedPlans(
  sent: readonly SentMedicine[],
  today = diaryDayKey(Date.now()),
): PlannedMedicine[] {
  const plans = new Map<string, PlannedMedicine>()
  for (const plan of sent.map(cleaned)) {
    if (!plan) continue
    const key = medicineKey(plan.name)
    const first = plans.get(key)
    plans.set(key, first ? joined(first, plan, today) : plan)
  }
  return [...plans.values()]
}

function cleaned(sent: SentMedicine): PlannedMedicine | undefined {
  const name = sent.name.trim()
  const sched = normMedSchedule(sent.sched)
  const times = doseTimes(sched, sent.times ?? [])
  if (!name || (times.length === 0 && sched?.kind !== 'prn')) return undefined
  const texts = recordOf(sent.doses)
  const doses = times.flatMap((time) => {
    const text = Object.hasOwn(texts, time) ? texts[time] : undefined
    return typeof text === 'string' && text.trim() ? [[time, text.trim()] as const] : []
  })
  const { from, until, ended } = sent
  const isBeforeStart = isDay(from) && isDay(until) && until < from
  return {
    name,
    dose: sent.dose?.trim() || null,
    times,
    ...(isRecord(sent.spec) && { spec: normDose(sent.spec) }),
    ...(doses.length > 0 && { doses: Object.fromEntries(doses) }),
    ...(sched && { sched }),
    ...(isDay(from) && { from }),
    ...(isDay(until) && !isBeforeStart && { until }),
    ...(isDay(ended) && { ended }),
  }
}

/** One medicine that a plan names twice. Entries for other days than the first's would be too much on some of them. */
function joined(first: PlannedMedicine, later: PlannedMedicine, today: string): PlannedMedicine {
  const [start, end] = [startOf(first, today), endOf(first)]
  const isSamePeriod = startOf(later, today) === start && endOf(later) === end
  if (!isSamePeriod) return isNearer(later, first, today) ? later : first
  if (!isDaily(first) || !isDaily(later)) return first
  const times = [...new Set([...first.times, ...later.times])].sort()
  const { doses: _, ...plan } = first
  // Each time keeps the dose that it came with. Where one came without, no other dose may speak for it.
  const texts = times.map((time) => doseAt(first.times.includes(time) ? first : later, time))
  const dose = texts.includes(null) ? null : first.dose
  const own = times.flatMap((time, index) => {
    const text = texts[index]
    return text && text !== dose ? [[time, text] as const] : []
  })
  return { ...plan, dose, times, ...(own.length > 0 && { doses: Object.fromEntries(own) }) }
}

/** How long ago it began doesn't matter any more. */
const startOf = ({ from = '' }: Period, today: string) => (from > today ? from : '')
const endOf = ({ ended, until }: Period) => ended ?? until ?? FOR_GOOD

/** Whether it counts more than the other: what is due today, then what comes first, then what goes on longer. */
function isNearer(plan: Period, other: Period, today: string): boolean {
  if (planEnded(plan, today) !== planEnded(other, today)) return planEnded(other, today)
  const [start, otherStart] = [startOf(plan, today), startOf(other, today)]
  return start === otherStart ? endOf(plan) > endOf(other) : start < otherStart
}

export function normMedSchedule(sent: unknown): MedicineSchedule | undefined {
  const { kind, every, first, days, max } = recordOf(sent)
  if (kind === 'daily') return { kind }
  if (kind === 'hours') {
    const hours = DOSE_INTERVALS.find((interval) => interval === every)
    return hours && isTimeOfDay(first) ? { kind, every: hours, first } : undefined
  }
  if (kind === 'days') return isWholeIn(every, 2, MOST_DAYS_APART) ? { kind, every } : undefined
  if (kind === 'week') {
    const weekdays = [...new Set(listOf(days).filter((day) => isWholeIn(day, 1, 7)))].sort()
    return weekdays.length > 0 ? { kind, days: weekdays } : undefined
  }
  if (kind === 'prn') return { kind, max: isWholeIn(max, 1, MOST_DOSES_A_DAY) ? max : null }
  return undefined
}

function normDose({ n, unit, route, food }: Record<string, unknown>): DoseSpec {
  return {
    n: typeof n === 'number' && Number.isFinite(n) && n > 0 ? n : null,
    unit: DOSE_UNITS.find((value) => value === unit) ?? null,
    route: DOSE_ROUTES.find((value) => value === route) ?? null,
    food: DOSE_WITH_FOOD.find((value) => value === food) ?? null,
  }
}

const isWholeIn = (value: unknown, min: number, max: number): value is number =>
  Number.isInteger(value) && clamp(Number(value), min, max) === value
