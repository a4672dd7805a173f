/** What the widget shows beyond the dashboard: the plan, the calendar, the health card, and what to wear. */

import { isNative } from '../../../core/platform/app'
import { diaryDayKey } from '../../../core/platform/days'
import { pause as letOthersGoOn, quietly } from '../../../core/platform/jobs'
import { featureOn } from '../../rules/features'
import { normMedPlans, type PlannedMedicine } from '../../rules/medicinePlans'
import { nextDose } from '../../rules/medicines'
import { type HealthEntry, isoOf } from '../../rules/records'
import { cachedHealthGet } from '../answers'
import type { Dashboard } from '../dashboard'
import { type FamilyWork, familyWork } from '../familyWork'
import { widgetOutfit } from '../weather/card'
import { calendarPayload } from './calendarCard'
import { loadCalendarWindow } from './calendarWindow'
import { planPayload, type Switches } from './dayPlanCard'
import { healthPayload } from './healthCard'

type MedicinePlan = { babyId: string; items?: PlannedMedicine[] }

/** A card whose data can't be had is left out. */
export async function widgetExtras(
  dashboard: Dashboard,
  lang: string,
  features: Switches,
  units: unknown,
  now: number,
  work: FamilyWork = familyWork(),
) {
  const { baby, pause } = dashboard
  // Outside the native app there is no widget to fill, so nothing is requested.
  if (!baby || !isNative()) return {}
  const child = encodeURIComponent(baby.id)
  // The five sources load side by side, within one step of the family's work. Each may come back
  // empty-handed, so every use below has its own guard.
  const [calendar, medicines, events, plans, outfit] = await work.step(() =>
    Promise.all([
      loadCalendarWindow(baby.id, lang, now),
      cachedHealthGet<HealthEntry[]>(`/health/meds?baby=${child}`, now),
      cachedHealthGet<HealthEntry[]>(`/health/events?limit=100&baby=${child}`, now),
      cachedHealthGet<MedicinePlan[]>('/med-plans', now),
      quietly(() => widgetOutfit(baby, lang, units, now, work)),
    ]),
  )
  // Medicine rows get the kind that they would have among the events, so that nextDose can read
  // either list.
  const given = (medicines ?? []).map((medicine) => ({ ...medicine, kind: 'med' as const }))
  // A plan without items is passed over, and a later one for the same child may still be found.
  const plan = plans?.find(({ babyId, items }) => babyId === baby.id && items?.length)
  const planned = normMedPlans(plan?.items ?? [], diaryDayKey(now))
  // An empty list of events still counts as an answer; the medicine rows step in only when the
  // events couldn't be had. A pause silences the dose altogether.
  const dose = pause ? undefined : nextDose(events ?? given, now, planned)
  const showLeaps = !featureOn(features, 'ownPace')
  const dayPlan = calendar && planPayload(calendar, dashboard, lang, features, units, now)
  // The words of a story may be lighting up meanwhile.
  await work.step(() => letOthersGoOn(0))
  // The dose and the outfit are there with null when nothing is known, whereas the keys of the
  // health card, `plan` and `cal` are missing altogether: spreading undefined or null adds
  // nothing.
  return {
    doseMed: dose?.med ?? null,
    doseAt: dose ? isoOf(dose.at) : null,
    outfit: outfit ?? null,
    ...(events && healthPayload(events, lang, units, now, planned)),
    ...(calendar && {
      plan: dayPlan,
      cal: calendarPayload(calendar, dashboard, lang, units, now, showLeaps),
    }),
  }
}
