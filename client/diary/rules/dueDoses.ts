/**
 * Which doses of a planned medicine a day has, and which of them were given. The plan of a day, the next dose,
 * the widget and the reminders all ask here.
 */

import { diaryDayKey } from '../../core/platform/days'
import { DAY_MS, HOUR_MS } from '../../core/platform/spans'
import { medicineKey } from '../../core/sync/medPlans'
import { addDays, instantOn } from './calendar'
import { doseAt, medDueOn, type PlannedMedicine } from './medicinePlans'
import { CLOCKS_DIFFER_MS, type HealthEntry, inOrder, instantOf } from './records'

/** What is given in the evening was for this day, however late, unless the next day's dose is as near as this. */
const MOST_EARLY_MS = 6 * HOUR_MS
/** From noon, the days around a day are within this. */
const NEAR_MS = 2 * DAY_MS

export type Dose = HealthEntry & { medName: string }
export type DueDose = {
  day: string
  time: string
  /** When it was given. */
  given: string | null
}
type Plan = Omit<PlannedMedicine, 'dose' | 'doses'>

export const isDose = (entry: HealthEntry): entry is Dose =>
  entry.kind === 'med' && Boolean(entry.medName?.trim())

/** Nobody has given a dose that lies ahead: a phone's clock was wrong. */
export const isPast = ({ at }: HealthEntry, now: number) => instantOf(at) <= now + CLOCKS_DIFFER_MS

/** The times at which a medicine is due on a day. */
export function timesOn({ sched, times, ...period }: Plan, day: string): string[] {
  if (sched?.kind === 'prn' || !medDueOn({ sched, ...period }, day)) return []
  // Round the clock, it begins with its first dose. Earlier times come on the days after.
  return sched?.kind === 'hours' && day === period.from ? times.filter((time) => time >= sched.first) : times
}

/** The doses of a day. Each that was given counts for the planned time that it is nearest to, also across midnight. */
export function dueDoses(plan: Plan, entries: readonly HealthEntry[], day: string, now: number): DueDose[] {
  const key = medicineKey(plan.name)
  const noon = instantOn(day, '12:00')
  const isMeant = (entry: HealthEntry) =>
    isDose(entry) &&
    medicineKey(entry.medName) === key &&
    Math.abs(instantOf(entry.at) - noon) <= NEAR_MS &&
    isPast(entry, now)
  const doses = inOrder(entries.filter(isMeant), ({ at }) => at).map(({ at, slot }) => ({
    at: at ?? '',
    instant: instantOf(at),
    // A time that the plan no longer has says nothing.
    named: plan.times.find((time) => time === slot),
  }))
  const given = new Map<string, string>()
  const ofDay = doses.filter(({ instant, named }) => dayOfDose(plan, instant, named) === day)
  for (const { named, at } of ofDay) if (named && !given.has(named)) given.set(named, at)

  const times = timesOn(plan, day)
  for (const { instant, named, at } of ofDay) {
    if (named) continue
    const free = times.filter((time) => !given.has(time))
    const nearest = nearestTo(instant, day, free)
    if (nearest) given.set(nearest.time, at)
  }
  return times.map((time) => ({ day, time, given: given.get(time) ?? null }))
}

/** What nobody has given yet of today, and of the two days after it. */
export const openDoses = (
  plan: Plan,
  entries: readonly HealthEntry[],
  now: number,
): (DueDose & { at: number })[] =>
  [0, 1, 2]
    .flatMap((later) => dueDoses(plan, entries, addDays(diaryDayKey(now), later), now))
    .filter(({ given }) => !given)
    .map((dose) => ({ ...dose, at: instantOn(dose.day, dose.time) }))

/** What the plan asks for at the open time nearest to a moment. It may be less by now than was given last. */
export function openDoseText(
  plan: PlannedMedicine,
  entries: readonly HealthEntry[],
  now: number,
  moment = now,
): string | null {
  const distance = ({ at }: { at: number }) => Math.abs(at - moment)
  const [next] = openDoses(plan, entries, now).sort((one, other) => distance(one) - distance(other))
  return next ? doseAt(plan, next.time) : plan.dose
}

/** The day whose plan a dose belongs to; none when nothing was due. */
function dayOfDose(plan: Plan, instant: number, named: string | undefined): string | undefined {
  const own = diaryDayKey(instant)
  const nearestOn = (day: string) =>
    nearestTo(
      instant,
      day,
      timesOn(plan, day).filter((time) => !named || time === named),
    )
  const next = nearestOn(addDays(own, 1))
  const days = [
    nearestOn(own),
    nearestOn(addDays(own, -1)),
    next && next.distance <= MOST_EARLY_MS ? next : undefined,
  ]
  const [nearest] = days.flatMap((one) => one ?? []).sort(byDistance)
  return nearest?.day
}

type Moment = { day: string; time: string; distance: number }

const byDistance = (one: Moment, other: Moment) => one.distance - other.distance

function nearestTo(instant: number, day: string, times: readonly string[]): Moment | undefined {
  const moments = times.map((time) => ({ day, time, distance: Math.abs(instantOn(day, time) - instant) }))
  return moments.sort(byDistance)[0]
}
