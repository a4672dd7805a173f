/** Which doses a family is to be reminded of in the next three days. All amounts are the parent's own words. */

import { diaryDayKey } from '../../../core/platform/days'
import { HOUR_MS } from '../../../core/platform/spans'
import { medicineKey } from '../../../core/sync/medPlans'
import { isolated } from '../../../core/text/locale'
import { currentLang } from '../../../core/text/lookup'
import { minutesOf, timeOfDay } from '../../rules/calendar'
import { isPast, openDoses, openDoseText } from '../../rules/dueDoses'
import { doseAt, type PlannedMedicine, planEnded } from '../../rules/medicinePlans'
import { type HealthEntry, inOrder, instantOf, type Time } from '../../rules/records'
import { diaryText } from '../../texts'
import { childName, withName } from '../names'
import { phoneTime } from '../phoneTime'
import type { MedicineRecord, Plans, Records } from './records'
import type { DoseReminder } from './settings'

/**
 * The mode-dependent part carries what tells one kind from another: the interval in hours, or the
 * plan's time of day. at is an instant in milliseconds, so doses of different modes can be sorted
 * together.
 */
export type PlannedDose = {
  baby: string
  med: string
  name: string
  dose: string | null
  at: number
} & ({ mode: 'daily' } | { mode: 'every'; hours: number } | { mode: 'plan'; time: string })

const DAILY_HOURS = 24
/**
 * Counts for the whole family, not for each medicine. What falls beyond it comes in with a later
 * pass, once nearer doses have gone by.
 */
const MOST_DOSES = 24

export const recordOfMedicine = ({ baby, med }: DoseReminder, records: Records): MedicineRecord | undefined =>
  records.get(baby)?.find(({ medName }) => medicineKey(medName) === med)

/** The medicine in the child's plan, as long as it is given at fixed times. */
export function plannedMedicine(
  setting: DoseReminder,
  plans: Plans,
  now: number,
): PlannedMedicine | undefined {
  // Undefined has two sources here: no plan that still runs, or one given as needed ('prn').
  // staleDoseReminders treats both alike and lets the reminder end.
  const plan = planOf(setting, plans, now)
  return plan?.sched?.kind === 'prn' ? undefined : plan
}

/**
 * The end of a plan is checked inside the search, so an ended item doesn't hide a later one with
 * the same key.
 */
const planOf = ({ baby, med }: DoseReminder, plans: Plans, now: number) =>
  plans.get(baby)?.items.find((item) => medicineKey(item.name) === med && !planEnded(item, diaryDayKey(now)))

/** How much the child gets at a time: what its plan asks for by now, or else as much as it got last. */
export function amountAt(
  setting: DoseReminder,
  { doseText }: MedicineRecord,
  plans: Plans,
  now: number,
  at = now,
): string | null {
  // Unlike plannedMedicine, this also takes a 'prn' plan: it has no times to remind of, but still
  // says how much to give.
  const plan = planOf(setting, plans, now)
  // A blank amount becomes null, and doseTexts then leaves it out of the notice.
  if (!plan) return doseText?.trim() || null
  return openDoseText(plan, plans.get(setting.baby)?.rows ?? [], now, at)
}

/** Reminders whose medicine has ended, or is no longer given like that. */
export const staleDoseReminders = (
  settings: readonly DoseReminder[],
  records: Records,
  now: number,
  plans: Plans,
): DoseReminder[] =>
  settings.filter((setting) => {
    // A reminder by plan is judged by the plan alone; a missing record doesn't end it.
    if (setting.mode === 'plan') return !plannedMedicine(setting, plans, now)
    const record = recordOfMedicine(setting, records)
    if (!record || instantOf(record.untilAt) <= now) return true
    // A daily reminder needs a medicine recorded as given every 24 hours, so a change to 12 ends
    // it. One of mode 'every' keeps its own hours, whatever the record says.
    return setting.mode === 'daily' && record.everyHours !== DAILY_HOURS
  })

export function planDoses(
  settings: readonly DoseReminder[],
  records: Records,
  now: number,
  plans: Plans,
): PlannedDose[] {
  // The order matters: past doses go first, then the rest are sorted, and only then cut. Cutting
  // earlier could drop the nearest dose of a medicine that stands late in the settings.
  return settings
    .flatMap((setting) =>
      setting.mode === 'plan'
        ? plannedDoses(setting, plans, now)
        : recordedDoses(setting, records, now, plans),
    )
    .filter(({ at }) => at > now)
    .sort((one, other) => one.at - other.at)
    .slice(0, MOST_DOSES)
}

function plannedDoses(setting: DoseReminder, plans: Plans, now: number): PlannedDose[] {
  const { baby, med } = setting
  const item = plannedMedicine(setting, plans, now)
  if (!item) return []
  // The plan gives a day and a time of day; phoneTime makes an instant of them. Each time has its
  // own amount, hence doseAt for each dose.
  return openDoses(item, plans.get(baby)?.rows ?? [], now).map(({ day, time }) => ({
    ...{ baby, med, name: item.name, mode: 'plan' },
    dose: doseAt(item, time),
    time,
    at: phoneTime(day, minutesOf(time)),
  }))
}

function recordedDoses(setting: DoseReminder, records: Records, now: number, plans: Plans): PlannedDose[] {
  const record = recordOfMedicine(setting, records)
  if (!record || setting.mode === 'plan') return []
  const { baby, med } = setting
  // A function of the time, because the plan may ask for another amount by the day of a later
  // dose.
  const medicine = (at: number) => ({
    ...{ baby, med, at },
    name: record.medName.trim(),
    dose: amountAt(setting, record, plans, now, at),
  })
  const last = lastGiven(record, plans.get(baby)?.rows ?? [], now)
  // By interval there is one dose only, as the one after it depends on when this one is given:
  // last at 07:50 and 8 hours make 15:50. If that has passed, planDoses drops it and nothing rings
  // until a new dose is noted.
  const doses: PlannedDose[] =
    setting.mode === 'every'
      ? [{ ...medicine(instantOf(last) + setting.hours * HOUR_MS), mode: 'every', hours: setting.hours }]
      : dailyTimes(setting.at, last, now).map((at) => ({ ...medicine(at), mode: 'daily' }))
  // Negated on purpose: a comparison with NaN is false, so a dose is kept when the end can't be
  // read as a time. A dose exactly at the end stays too.
  return doses.filter(({ at }) => !(at > instantOf(record.untilAt)))
}

/** A dose that lies ahead was noted by a wrong clock: the one before it counts. */
function lastGiven(record: MedicineRecord, rows: readonly HealthEntry[], now: number): Time | undefined {
  if (isPast(record, now)) return record.at
  const isMeant = (row: HealthEntry) =>
    medicineKey(row.medName) === medicineKey(record.medName) && isPast(row, now)
  // Only rows of the same medicine that aren't ahead of now are looked at; without one the result
  // is undefined.
  return inOrder(rows.filter(isMeant), ({ at }) => at).at(-1)?.at
}

/**
 * Borrows the rules for plans: a made-up plan with one time and a single row for the last dose
 * lets openDoses decide which days are still open. Given at 07:50 for 08:00, today is left out,
 * and tomorrow and the day after remain.
 */
function dailyTimes(minute: number, last: Time | undefined, now: number): number[] {
  const plan = { name: 'daily', times: [timeOfDay(minute)] }
  return openDoses(plan, [{ kind: 'med', medName: plan.name, at: last }], now).map(({ day }) =>
    phoneTime(day, minute),
  )
}

/** By the ids of the children; for a family that is reminded for several of them. */
export type ChildNames = ReadonlyMap<string, string | null | undefined>

/**
 * hours is optional, so a dose of any mode fits, and its presence alone picks the wording in
 * doseTexts.
 */
type Told = Pick<PlannedDose, 'baby' | 'name' | 'dose'> & { hours?: number }

export function doseTexts(dose: Told, names?: ChildNames): { title: string; body: string } {
  const { baby, name, hours } = dose
  const why = hours
    ? diaryText(currentLang, 'dose.bodyEvery', { dur: diaryText(currentLang, 'dur.h', { n: hours }) })
    : diaryText(currentLang, 'dose.bodyDaily')
  return {
    title: names ? withName(childName({ name: names.get(baby) }), isolated(name)) : name,
    body: dose.dose ? `${why} · ${isolated(dose.dose)}` : why,
  }
}
