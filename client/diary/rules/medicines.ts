/** Which medicines a child is taking, and what was given today. */

import { diaryDayKey, nextDayStart } from '../../core/platform/days'
import { HOUR_MS, WEEK_MS } from '../../core/platform/spans'
import { medicineKey } from '../../core/sync/medPlans'
import { addDays, dayCount, instantOn } from './calendar'
import { doseAt, medDueOn, type PlannedMedicine, slotInstantNear } from './medicinePlans'
import { type HealthEntry, inOrder, instantOf } from './records'

/** So many doses within so many days are a course. */
const COURSE_DOSES = 4
const COURSE_DAYS = 14
const DAILY_HOURS = 24

type Dose = HealthEntry & { medName: string }

const isDose = (entry: HealthEntry): entry is Dose => entry.kind === 'med' && Boolean(entry.medName?.trim())
const keyOf = (dose: Dose) => medicineKey(dose.medName)
const dayOf = ({ at }: HealthEntry) => diaryDayKey(instantOf(at))

/** The doses of each medicine, oldest first. */
function dosesByMedicine(entries: readonly HealthEntry[]): Map<string, Dose[]> {
  const byMedicine = new Map<string, Dose[]>()
  for (const dose of inOrder(entries.filter(isDose), ({ at }) => at)) {
    const doses = byMedicine.get(keyOf(dose))
    if (doses) doses.push(dose)
    else byMedicine.set(keyOf(dose), [dose])
  }
  return byMedicine
}

const newestDoses = (entries: readonly HealthEntry[]): Dose[] =>
  [...dosesByMedicine(entries).values()].flatMap((doses) => doses.slice(-1))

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
  return new Set([...dosesByMedicine(entries)].flatMap(([key, doses]) => (isCourse(doses) ? [key] : [])))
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
  return newestDoses(entries)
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
  const unplanned = new Set(newestDoses(entries).flatMap((dose) => (dose.slot ? [] : [keyOf(dose)])))
  return courseMeds(entries, dayStart, now).filter((medicine) => {
    const key = medicineKey(medicine.name)
    const plan = plans.find(({ name }) => medicineKey(name) === key)
    return plan ? isScheduledOn(plan, today) : unplanned.has(key)
  })
}

const isScheduledOn = (plan: PlannedMedicine, day: string) =>
  plan.sched?.kind !== 'prn' && medDueOn(plan, day)

/**
 * The medicine whose interval ends next, and when. The interval is what the parent entered; that it is over
 * doesn't mean that a dose is due.
 */
export function nextDose(
  entries: readonly HealthEntry[],
  after: number,
): { med: string; at: number } | undefined {
  return newestDoses(entries)
    .flatMap(({ medName, everyHours, at, untilAt }) => {
      if (!everyHours || everyHours >= DAILY_HOURS) return []
      const next = instantOf(at) + everyHours * HOUR_MS
      return next > after && !(next > instantOf(untilAt)) ? [{ med: medName, at: next }] : []
    })
    .sort((one, other) => one.at - other.at)[0]
}

/** The medicines that were given on a day, oldest first. */
export function medsOfDay(entries: readonly HealthEntry[], dayStart: Date): Dose[] {
  const [from, to] = [dayStart.getTime(), nextDayStart(dayStart.getTime())]
  const isThatDay = ({ at }: Dose) => instantOf(at) >= from && instantOf(at) < to
  return inOrder(entries.filter(isDose).filter(isThatDay), ({ at }) => at)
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
): DoseSlot[] {
  const today = diaryDayKey(dayStart)
  const due = plans
    .filter((plan) => isScheduledOn(plan, today))
    .map((plan) => ({ plan, key: medicineKey(plan.name), given: new Map<string, string>() }))
  const waiting = medsOfDay(entries, dayStart).flatMap((dose) => {
    const place = due.find(({ key }) => key === keyOf(dose))
    return place && dose.at ? [{ ...place, at: dose.at, slot: dose.slot ?? '' }] : []
  })

  const unplaced = waiting.filter(({ plan, given, at, slot }) => {
    if (!plan.times.includes(slot)) return true
    if (slotInstantNear(plan, slot, instantOf(at)) < dayStart.getTime()) return false
    if (given.has(slot)) return true
    given.set(slot, at)
    return false
  })
  for (const { plan, given, at } of unplaced) {
    if (isNearerToYesterday(plan, instantOf(at), today)) continue
    const distance = (time: string) => Math.abs(instantOn(today, time) - instantOf(at))
    const free = plan.times.filter((time) => !given.has(time))
    const [nearest] = free.sort((one, other) => distance(one) - distance(other))
    if (nearest) given.set(nearest, at)
  }

  const times = [...new Set(due.flatMap(({ plan }) => plan.times))].sort()
  return times.map((time) => {
    const meds = due
      .filter(({ plan }) => plan.times.includes(time))
      .map(({ plan, key, given }) => ({
        name: plan.name,
        dose: doseAt(plan, time),
        key,
        at: given.get(time) ?? null,
      }))
    const given = meds.flatMap(({ at }) => at ?? [])
    const [last = null] = given.sort((one, other) => instantOf(other) - instantOf(one))
    return { time, meds, done: given.length === meds.length, at: last }
  })
}

/** A dose after midnight may have been meant for the evening before. */
function isNearerToYesterday(plan: PlannedMedicine, given: number, today: string): boolean {
  const yesterday = addDays(today, -1)
  if (!medDueOn(plan, yesterday)) return false
  const nearest = (day: string) =>
    Math.min(...plan.times.map((time) => Math.abs(instantOn(day, time) - given)))
  return nearest(yesterday) < nearest(today)
}
