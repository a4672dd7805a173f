/** Sets the reminders of a family's medicines: the children's doses, and what a parent takes. */

import { isNative } from '../../../core/platform/app'
import { diaryDayKey } from '../../../core/platform/days'
import { inTurn } from '../../../core/platform/jobs'
import { isPaused } from '../../../core/platform/pause'
import { safeGet, safeSet } from '../../../core/platform/storage'
import { setWidgetReminders } from '../../../core/platform/widget'
import { funnelEvent } from '../../../core/reports/funnel'
import { readCachedMe } from '../../../core/session/profile'
import { commaList } from '../../../core/text/locale'
import { currentLang } from '../../../core/text/lookup'
import { diaryText, loadDiaryTexts } from '../../texts'
import { type FamilyWork, forFamily, onFamilyLeft } from '../familyWork'
import { forgetNotices, type Notice, setNotices } from '../notices/setNotices'
import { type ChildNames, doseTexts, type PlannedDose, planDoses, staleDoseReminders } from './doses'
import { doseWidgetGroup, ownWidgetGroup } from './doseWidget'
import { readSelfMeds, type SelfMeds, selfMedTimes } from './ownMedicines'
import { fetchDoseMeds, fetchMedPlans } from './records'
import { type DoseReminder, dropDoseReminders, readDoseReminders } from './settings'

const COUNTED_ON = 'nuvika.notify.dose.on'

/** What the widget was last told. */
let sent: string | undefined
onFamilyLeft(() => {
  sent = undefined
})

const oneByOne = inTurn()

/** To be called whenever a medicine, its plan or its reminder has changed, and at each return to the app. */
export const queueDoseReminders = (now?: number): Promise<void> => oneByOne(() => scheduleDoseReminders(now))

export async function scheduleDoseReminders(now = Date.now()): Promise<void> {
  if (isNative()) await forFamily('Напоминания о дозах:', (work) => setDoses(now, work))
}

async function setDoses(now: number, work: FamilyWork): Promise<void> {
  await work.step(() => loadDiaryTexts())
  const known = readDoseReminders()
  const [records, plans] = await work.step(() =>
    Promise.all([
      fetchDoseMeds(childrenOf(known.filter(({ mode }) => mode !== 'plan'))),
      fetchMedPlans(childrenOf(known.filter(({ mode }) => mode === 'plan'))),
    ]),
  )
  const stale = staleDoseReminders(known, records, now, plans)
  if (stale.length > 0) dropDoseReminders(stale)
  const settings = known.filter((setting) => !stale.includes(setting))
  if (settings.length > 0) countDay(diaryDayKey(now))

  const names = childrenOf(settings).length > 1 ? childNames() : undefined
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

const childNames = (): ChildNames => new Map((readCachedMe()?.babies ?? []).map(({ id, name }) => [id, name]))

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
