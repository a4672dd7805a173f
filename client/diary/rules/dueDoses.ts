/**
 * Which doses of a planned medicine a day has, and which of them were given. The plan of a day, the next dose,
 * the widget and the reminders all ask here.
 */

import { diaryDayKey } from '../../core/platform/days'
import { HOUR_MS } from '../../core/platform/spans'
import { medicineKey } from '../../core/sync/medPlans'
import { addDays, instantOn } from './calendar'
import { doseAt, medDueOn, type PlannedMedicine } from './medicinePlans'
import { CLOCKS_DIFFER_MS, type HealthEntry, inOrder, instantOf } from './records'

/** What is given in the evening was for this day, however late, unless the next day's dose is as near as this. */
const MOST_EARLY_MS = 6 * HOUR_MS
const NOON = '12:00'

export type Dose = HealthEntry & { medName: string }
export type DueDose = {
  day: string
  time: string
  /** When it is due, in ms. */
  at: number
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

/**
 * The doses of a day, or of several from there on. Each that was given counts for the planned time that it is nearest
 * to, also across midnight; one that names its time counts for that time or for none.
 */
export function dueDoses(
  plan: Plan,
  entries: readonly HealthEntry[],
  day: string,
  now: number,
  days = 1,
): DueDose[] {
  // Some days more, on both sides: a dose may belong to them.
  const around = Array.from({ length: days + 4 }, (_, index) => addDays(day, index - 2))
  const due = around.flatMap((one) =>
    timesOn(plan, one).map((time): DueDose => ({ day: one, time, at: instantOn(one, time), given: null })),
  )
  const [from, to] = [instantOn(addDays(day, -2), NOON), instantOn(addDays(day, days + 1), NOON)]
  const doses = dosesOf(plan, entries, now).filter(({ instant }) => instant > from && instant < to)
  for (const { instant, named, at } of doses) {
    const own = diaryDayKey(instant)
    const dayBefore = addDays(own, -1)
    const mayBeMeant = ({ day, time, at }: DueDose) =>
      (!named || time === named) && (day <= own ? day >= dayBefore : at - instant <= MOST_EARLY_MS)
    const meant = nearestTo(instant, due.filter(mayBeMeant))
    const free = due.filter((dose) => dose.day === meant?.day && !dose.given)
    const filled = named ? meant : nearestTo(instant, free)
    if (filled) filled.given ??= at
  }
  const last = addDays(day, days - 1)
  return due.filter((dose) => dose.day >= day && dose.day <= last)
}

type Given = { at: string; instant: number; named?: string }

/** First the doses that name a time of the plan: the others take what is left. */
function dosesOf(plan: Plan, entries: readonly HealthEntry[], now: number): Given[] {
  const key = medicineKey(plan.name)
  const isMeant = (entry: HealthEntry) =>
    isDose(entry) && medicineKey(entry.medName) === key && isPast(entry, now)
  return inOrder(entries.filter(isMeant), ({ at }) => at)
    .map(({ at, slot }) => ({
      at: at ?? '',
      instant: instantOf(at),
      named: plan.times.find((time) => time === slot),
    }))
    .sort((one, other) => Number(!one.named) - Number(!other.named))
}

function nearestTo(instant: number, doses: readonly DueDose[]): DueDose | undefined {
  const distance = ({ at }: DueDose) => Math.abs(at - instant)
  return doses.toSorted((one, other) => distance(one) - distance(other))[0]
}

/** What nobody has given yet of today, and of the two days after it. */
export const openDoses = (plan: Plan, entries: readonly HealthEntry[], now: number): DueDose[] =>
  dueDoses(plan, entries, diaryDayKey(now), now, 3).filter(({ given }) => !given)

/** What the plan asks for at the open time nearest to a moment. It may be less by now than was given last. */
export function openDoseText(
  plan: PlannedMedicine,
  entries: readonly HealthEntry[],
  now: number,
  moment = now,
): string | null {
  const next = nearestTo(moment, openDoses(plan, entries, now))
  return next ? doseAt(plan, next.time) : plan.dose
}
