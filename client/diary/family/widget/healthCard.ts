/** What the widget tells of a child's health: the illness, the last temperature, and today's medicine. */

import { diaryDayStart } from '../../../core/platform/days'
import { tempUnit } from '../../../core/platform/units'
import { medicineKey } from '../../../core/sync/medPlans'
import { isDose, isPast } from '../../rules/dueDoses'
import { illnessName } from '../../rules/illnesses'
import type { PlannedMedicine } from '../../rules/medicinePlans'
import { todayMeds } from '../../rules/medicines'
import { type HealthEntry, inOrder, instantOf } from '../../rules/records'
import { diaryText } from '../../texts'
import { isIllnessSymptom } from '../plan/dayMarks'

/**
 * Picks one illness, one temperature and one medicine out of the events and the plan. Each is
 * chosen by itself, and where nothing fits, its fields are null.
 */
export function healthPayload(
  events: readonly HealthEntry[],
  lang: string,
  units: unknown,
  now: number,
  planItems: readonly PlannedMedicine[],
) {
  const newest = (isMeant: (entry: HealthEntry) => boolean) =>
    inOrder(events.filter(isMeant), ({ at }) => at).at(-1)
  // Only an illness that has begun and has no end counts; one entered for a later time is passed
  // over.
  const illness = newest((entry) => isIllnessSymptom(entry) && !entry.untilAt && instantOf(entry.at) <= now)
  // An entry without a number is skipped, so that an earlier real reading can still be shown.
  const temperature = newest(({ kind, tempTenths }) => kind === 'temp' && typeof tempTenths === 'number')

  const medicines = todayMeds(events, planItems, diaryDayStart(now), now)
  // The first medicine not yet given today comes first. Once all have been given, the one given
  // last today stays on the card; without medicines this is undefined.
  const daily =
    medicines.find(({ today }) => !today) ??
    medicines.toSorted((a, b) => instantOf(b.today) - instantOf(a.today))[0]
  // Looks through the doses of any day, unlike `today`. Names are compared by medicineKey, so
  // spellings that share a key count as one medicine.
  const given = newest(
    (entry) =>
      daily !== undefined &&
      isDose(entry) &&
      isPast(entry, now) &&
      medicineKey(entry.medName) === medicineKey(daily.name),
  )
  return {
    illName: illness
      ? illnessName(lang, illness.illRef, illness.symptom) || diaryText(lang, 'health.title')
      : null,
    illStartedAt: illness?.at ?? null,
    tempText: temperature ? temperatureIn(temperature.tempTenths ?? 0, units, lang) : null,
    tempAt: temperature?.at ?? null,
    dailyMed: daily?.name ?? null,
    dailyDose: daily?.dose ?? null,
    dailyEvery: daily?.everyHours ?? null,
    dailyUntil: daily?.untilAt ?? null,
    dailyGivenAt: daily?.today ?? null,
    dailyLastAt: given?.at ?? null,
  }
}

function temperatureIn(tenths: number, units: unknown, lang: string): string {
  // Readings are kept in tenths: 385 becomes 38.5, which is then turned into the user's unit.
  const unit = tempUnit(units)
  return `${unit.format(unit.fromStore(tenths / 10), lang)}°`
}
