/** Which medicines a child is taking, and what was given today. */

import { diaryDayKey } from '../../core/platform/days'
import { HOUR_MS, WEEK_MS } from '../../core/platform/spans'
import { medicineKey } from '../../core/sync/medPlans'
import { addDays, dayCount } from './calendar'
import { type Dose, dueDoses, isDose, isPast, openDoses, openDoseText } from './dueDoses'
import { doseAt, type PlannedMedicine } from './medicinePlans'
import { type HealthEntry, inOrder, instantOf } from './records'

/** So many doses within so many days are a course. */
const COURSE_DOSES = 4
const COURSE_DAYS = 14
const DAILY_HOURS = 24

const keyOf = (dose: Dose) => medicineKey(dose.medName)
const dayOf = ({ at }: HealthEntry) => diaryDayKey(instantOf(at))

/** The doses of each medicine that were given until now, oldest first. */
function dosesByMedicine(entries: readonly HealthEntry[], now: number): Map<string, Dose[]> {
  const byMedicine = new Map<string, Dose[]>()
  const given = entries.filter(isDose).filter((dose) => isPast(dose, now))
  for (const dose of inOrder(given, ({ at }) => at)) {
    const doses = byMedicine.get(keyOf(dose))
    if (doses) doses.push(dose)
    else byMedicine.set(keyOf(dose), [dose])
  }
  return byMedicine
}

const newestDoses = (entries: readonly HealthEntry[], now: number): Dose[] =>
  [...dosesByMedicine(entries, now).values()].flatMap((doses) => doses.slice(-1))

/**
 * The medicines that a child is taking for longer, such as a vitamin, by their keys. What is given only
 * around days with a temperature is no course.
 */
export function activeCourses(entries: readonly HealthEntry[], now = Date.now()): Set<string> {
  const temperatures = entries.filter(({ kind }) => kind === 'temp')
  const feverDays = new Set(
    inOrder(temperatures, ({ at }) => at).flatMap((entry) =>
      [-1, 0, 1].map((distance) => addDays(dayOf(entry), distance)),
    ),
  )
  const isCourse = (doses: Dose[]) => {
    const newest = doses.at(-1)
    if (instantOf(newest?.untilAt) <= now) return false
    if (newest?.everyHours === DAILY_HOURS) return true
    const days = [...new Set(doses.map(dayOf))]
    if (days.every((day) => feverDays.has(day))) return false
    return days.some((last, index) => {
      const first = days[index - COURSE_DOSES + 1]
      return first !== undefined && dayCount(first, last) <= COURSE_DAYS
    })
  }
  return new Set([...dosesByMedicine(entries, now)].flatMap(([key, doses]) => (isCourse(doses) ? [key] : [])))
}

/** A record that belongs to one of these courses. */
export const isCourseDose = (entry: HealthEntry, courses: ReadonlySet<string>): boolean =>
  isDose(entry) && courses.has(keyOf(entry))

type CourseMedicine = {
  name: string
  dose: string | null
  everyHours: number | null
  untilAt: string | null
  /** When it was last given today. */
  today: string | null
}

/** The medicines of a course that were given within the week, by name. */
export function courseMeds(
  entries: readonly HealthEntry[],
  dayStart: Date,
  now = Date.now(),
): CourseMedicine[] {
  const courses = activeCourses(entries, now)
  return newestDoses(entries, now)
    .filter((dose) => courses.has(keyOf(dose)) && dayStart.getTime() - instantOf(dose.at) <= WEEK_MS)
    .map(({ medName, doseText, everyHours, untilAt, at }) => ({
      name: medName.trim(),
      dose: doseText ?? null,
      everyHours: everyHours ?? null,
      untilAt: untilAt ?? null,
      today: instantOf(at) >= dayStart.getTime() ? (at ?? null) : null,
    }))
    .sort((one, other) => one.name.localeCompare(other.name))
}

/** Those of them that are due today: by their plan, or always when they have none. */
export function todayMeds(
  entries: readonly HealthEntry[],
  plans: readonly PlannedMedicine[],
  dayStart: Date,
  now = Date.now(),
): CourseMedicine[] {
  const today = diaryDayKey(dayStart)
  // A dose that was given for a plan's time had a plan, which is gone.
  const unplanned = new Set(newestDoses(entries, now).flatMap((dose) => (dose.slot ? [] : [keyOf(dose)])))
  return courseMeds(entries, dayStart, now).flatMap((medicine) => {
    const plan = planOf(medicine.name, plans)
    if (!plan) return unplanned.has(medicineKey(medicine.name)) ? medicine : []
    const due = dueDoses(plan, entries, today, now)
    if (due.length === 0) return []
    const [last = null] = newestFirst(due.flatMap(({ given }) => given ?? []))
    return { ...medicine, dose: openDoseText(plan, entries, now), today: last }
  })
}

const planOf = (name: string, plans: readonly PlannedMedicine[]) =>
  plans.find((plan) => medicineKey(plan.name) === medicineKey(name))

const newestFirst = (times: readonly string[]) =>
  times.toSorted((one, other) => instantOf(other) - instantOf(one))

/**
 * The medicine whose interval ends next, and when. The interval is what the parent entered; that it is over
 * doesn't mean that a dose is due. Where a plan has times for it, its next one counts.
 */
export function nextDose(
  entries: readonly HealthEntry[],
  after: number,
  plans: readonly PlannedMedicine[] = [],
): { med: string; at: number } | undefined {
  return newestDoses(entries, after)
    .flatMap((dose) => {
      const { medName, everyHours, untilAt } = dose
      if (!everyHours || everyHours >= DAILY_HOURS) return []
      const plan = planOf(medName, plans)
      const hasTimes = plan && plan.sched?.kind !== 'prn' && !(plan.from && plan.from > diaryDayKey(after))
      const times = hasTimes
        ? openDoses(plan, entries, after).map(({ at }) => at)
        : [instantOf(dose.at) + everyHours * HOUR_MS]
      const next = times.find((time) => time > after)
      return next && !(next > instantOf(untilAt)) ? [{ med: medName, at: next }] : []
    })
    .sort((one, other) => one.at - other.at)[0]
}

// ---- A day's plan, and what of it was given ----

type SlotMedicine = { name: string; dose: string | null; key: string; at: string | null }

/** A time of the day with all that is due then. */
type DoseSlot = {
  time: string
  meds: SlotMedicine[]
  /** All of it was given. */
  done: boolean
  /** When the last of it was given. */
  at: string | null
}

export function doseSlots(
  plans: readonly PlannedMedicine[],
  entries: readonly HealthEntry[],
  dayStart: Date,
  now = Date.now(),
): DoseSlot[] {
  const today = diaryDayKey(dayStart)
  const due = plans.flatMap((plan) =>
    dueDoses(plan, entries, today, now).map(({ time, given }) => ({
      time,
      medicine: { name: plan.name, dose: doseAt(plan, time), key: medicineKey(plan.name), at: given },
    })),
  )
  const times = [...new Set(due.map(({ time }) => time))].sort()
  return times.map((time) => {
    const meds = due.filter((dose) => dose.time === time).map(({ medicine }) => medicine)
    const given = meds.flatMap(({ at }) => at ?? [])
    const [last = null] = newestFirst(given)
    return { time, meds, done: given.length === meds.length, at: last }
  })
}
