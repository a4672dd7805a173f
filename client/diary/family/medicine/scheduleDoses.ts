/** Sets the reminders of a family's medicines: the children's doses, and what a parent takes. */

import { isNative } from '../../../core/platform/app'
import { diaryDayKey } from '../../../core/platform/days'
import { quietly } from '../../../core/platform/jobs'
import { isPaused } from '../../../core/platform/pause'
import { safeGet, safeSet } from '../../../core/platform/storage'
import { setWidgetReminders } from '../../../core/platform/widget'
import { funnelEvent } from '../../../core/reports/funnel'
import type { ApiOptions } from '../../../core/request/api'
import { readCachedMe } from '../../../core/session/profile'
import { hasPending } from '../../../core/sync/outbox'
import { commaList } from '../../../core/text/locale'
import { currentLang } from '../../../core/text/lookup'
import { diaryText, loadDiaryTexts } from '../../texts'
import { type FamilyWork, familyJobs, onFamilyLeft } from '../familyWork'
import { onFamilyPause } from '../notices/pauseChange'
import { forgetNotices, type Notice, setNotices } from '../notices/setNotices'
import { type ChildNames, doseTexts, type PlannedDose, planDoses, staleDoseReminders } from './doses'
import { doseWidgetGroup, ownWidgetGroup } from './doseWidget'
import { readSelfMeds, type SelfMeds, selfMedTimes } from './ownMedicines'
import { FROM_SERVICE, fetchDoseMeds, fetchMedPlans, type Plans } from './records'
import { type DoseReminder, dropDoseReminders, readDoseReminders } from './settings'

const COUNTED_ON = 'nuvika.notify.dose.on'

/** What the widget was last told. */
let sent: string | undefined
onFamilyLeft(() => {
  sent = undefined
})

const oneByOne = familyJobs('Напоминания о дозах:')

/** To be called whenever a medicine, its plan or its reminder has changed. Each pass of the family's reminders does it. */
export async function queueDoseReminders(now?: number): Promise<void> {
  if (isNative()) await oneByOne((work) => setDoses(now ?? Date.now(), work))
}
onFamilyPause('dose', () => queueDoseReminders())

async function setDoses(now: number, work: FamilyWork): Promise<void> {
  await work.step(() => loadDiaryTexts())
  const known = readDoseReminders()
  const { records, plans } = await work.step(() => factsFor(known))
  const stale = staleDoseReminders(known, records, now, plans)
  if (stale.length > 0) void quietly(() => endReminders(stale, now, work))
  const settings = known.filter((setting) => !stale.includes(setting))
  if (settings.length > 0) countDay(diaryDayKey(now))

  const names = childNames()
  const doses = planDoses(settings, records, now, plans)
  const own = readSelfMeds(now)
  const isSilent = isPaused()
  const wanted = isSilent ? [] : [...doses.map((dose) => doseNotice(dose, names)), ...ownNotices(own, now)]
  // A dose that was given on the widget, and then taken back, has changed the phone's reminders unseen.
  forgetNotices('dose')
  const { notices } = await setNotices('dose', wanted, work)

  const facts = { doses, settings, records, plans, names, now }
  const group = isSilent ? [] : [...doseWidgetGroup(notices, facts), ...ownWidgetGroup(notices, own, now)]
  const text = JSON.stringify(group)
  if (text !== sent && (await work.step(() => setWidgetReminders('dose', group)))) sent = text
}

const childrenOf = (settings: readonly DoseReminder[]) => [...new Set(settings.map(({ baby }) => baby))]

async function factsFor(settings: readonly DoseReminder[], whom?: ApiOptions) {
  const recorded = settings.filter(({ mode }) => mode !== 'plan')
  const [records, plans] = await Promise.all([
    fetchDoseMeds(childrenOf(recorded), whom),
    fetchMedPlans(childrenOf(settings), whom).catch((error: unknown): Plans => {
      // Others only take their amounts from a plan.
      if (recorded.length < settings.length) throw error
      return new Map()
    }),
  ])
  return { records, plans }
}

/**
 * The setting goes, and with it that of all the family's phones: only when the service has heard of everything that
 * was written here, and agrees. What the other parent has just begun to give may not have come here yet.
 */
async function endReminders(stale: readonly DoseReminder[], now: number, work: FamilyWork): Promise<void> {
  if (hasPending()) return
  const { records, plans } = await work.step(() => factsFor(stale, FROM_SERVICE))
  dropDoseReminders(staleDoseReminders(stale, records, now, plans))
}

/** Nobody gives a medicine to the wrong child: each is named, unless there is only one. */
function childNames(): ChildNames | undefined {
  const children = readCachedMe()?.babies ?? []
  return children.length > 1 ? new Map(children.map(({ id, name }) => [id, name])) : undefined
}

/** Counts the days on which families are reminded of doses. */
function countDay(today: string): void {
  if (safeGet(COUNTED_ON) === today) return
  safeSet(COUNTED_ON, today)
  funnelEvent('dose-on')
}

const doseNotice = (dose: PlannedDose, names: ChildNames | undefined): Notice => ({
  ...doseTexts(dose, names),
  schedule: { at: new Date(dose.at), allowWhileIdle: true },
  extra: { baby: dose.baby, med: dose.med, name: dose.name, dose: dose.dose },
})

const ownNotices = ({ items, taken, remind }: SelfMeds, now: number): Notice[] =>
  selfMedTimes(items, taken, remind, now).map(({ at, names }) => ({
    title: diaryText(currentLang, 'mama.meds.title'),
    body: commaList(names),
    schedule: { at: new Date(at), allowWhileIdle: true },
    extra: { self: true },
  }))
