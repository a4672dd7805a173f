/**
 * The app without its screens, on a phone. It does what the family app's screens do, and leaves to the engine what is
 * the engine's: the days of the other children, the doses, and what a sync has brought.
 */

import { h, render } from 'preact'
import { restoreSession, restoreState } from '../../client/apps/stories/shell/phone'
import { isNative, newUuid } from '../../client/core/platform/app'
import { diaryDayStartMs } from '../../client/core/platform/days'
import { onPauseChange } from '../../client/core/platform/pause'
import { HOUR_MS } from '../../client/core/platform/spans'
import { api } from '../../client/core/request/api'
import { setCurrentBabyId } from '../../client/core/request/baby'
import { isNotFound, NetError } from '../../client/core/request/errors'
import { useDiarySettings } from '../../client/core/session/diarySettings'
import { setMode } from '../../client/core/session/modes'
import { type Auth, AuthProvider, readCachedMe, useAuth } from '../../client/core/session/profile'
import { getToken, setToken } from '../../client/core/session/token'
import { putMany } from '../../client/core/storage/diary'
import { startSending } from '../../client/core/sync/occasions'
import { apiWrite } from '../../client/core/sync/writes'
import { loadCurrentCatalogue } from '../../client/core/text/catalogue'
import { followAccount } from '../../client/diary/connect'
import type { Dashboard, FamilyChild } from '../../client/diary/family/dashboard'
import { scheduleDadNudges } from '../../client/diary/family/notices/dadNudges'
import { queueFormulaReminders } from '../../client/diary/family/notices/formulaReminders'
import { type MealPlan, scheduleMealReminders } from '../../client/diary/family/notices/mealReminders'
import { heedPause } from '../../client/diary/family/notices/pauseChange'
import { runFamilyScheduler } from '../../client/diary/family/notices/run'
import { scheduleTodoReminders } from '../../client/diary/family/notices/todoReminders'
import { pullChanges } from '../../client/diary/mirror/mirror'
import type { PlannedFormula } from '../../client/diary/rules/formulaSwitch'
import type { Todo } from '../../client/diary/rules/records'

type Family = {
  user: { id: string }
  babies: FamilyChild[]
  features: Record<string, unknown>
  units: unknown
  kin?: string | null
}

let auth: Auth | undefined
let settings: ReturnType<typeof useDiarySettings> | undefined
function Profile() {
  auth = useAuth()
  settings = useDiarySettings()
  return null
}

async function start() {
  await loadCurrentCatalogue()
  if (isNative()) await restoreSession()
  const account = new URLSearchParams(location.search).get('account')
  setMode(account ? 'cloud' : 'local')
  if (isNative()) await restoreState()
  if (account) setToken(account)
  else if (!getToken()) setToken((await api<{ token: string }>('/auth/device', { method: 'POST' })).token)
  render(h(AuthProvider, { children: h(Profile, {}) }), document.body)
  startSending()
  followAccount(async () => {})
}
const started = start()
onPauseChange(heedPause)

/** The stand-in of the service has none: on a new phone, first the diary has to come. */
async function dashboardOf({ id }: FamilyChild): Promise<Dashboard> {
  const today = new Date(diaryDayStartMs(Date.now())).toISOString()
  for (;;) {
    try {
      return await api<Dashboard>(`/dashboard?baby=${id}&today=${today}&from=${today}`)
    } catch (error) {
      if (!isNotFound(error)) throw error
      await pullChanges()
    }
  }
}

/** What else the screens of the family app set anew whenever they are looked at. */
async function remind(me: Family, current: FamilyChild) {
  await scheduleTodoReminders(await api<Todo[]>('/todos'), me.user.id)
  const names = new Map(me.babies.map(({ id, name }) => [id, name]))
  await scheduleMealReminders(await api<MealPlan[]>('/meal-plans'), names)
  const formulas = await api<{ babyId: string; items: PlannedFormula[] }[]>('/formula-plans')
  const formula = formulas.find(({ babyId }) => babyId === current.id)?.items.at(-1)
  await queueFormulaReminders(current.id, formula, '18:00', (day) => formula?.ok?.includes(day) ?? false)
  await scheduleDadNudges({ kin: me.kin, weeks: 12 })
}
async function putDays(babyId: string, days: number) {
  const entry = (hoursAgo: number, fields: object) => ({
    ...{ id: newUuid(), babyId, at: new Date(Date.now() - hoursAgo * HOUR_MS).toISOString() },
    ...fields,
  })
  const each = <Row>(times: number, make: (hoursAgo: number) => Row) =>
    Array.from({ length: days * times }, (_, index) => make(1 + (index * 24) / times))
  await putMany(
    'feedings',
    each(7, (hoursAgo) => entry(hoursAgo, { kind: 'bottle', amountMl: 120, milk: 'formula' })),
  )
  await putMany(
    'diapers',
    each(7, (hoursAgo) => entry(hoursAgo, { kind: 'wet' })),
  )
  await putMany(
    'sleeps',
    each(4, (hoursAgo) => {
      const { at: startedAt, ...row } = entry(hoursAgo + 2, {})
      return { ...row, startedAt, endedAt: entry(hoursAgo, {}).at }
    }),
  )
}

const week = {
  /** What a screen writes down. Where the service has to answer first, a parent tries again. */
  async write(method: string, path: string, body: object): Promise<void> {
    await started
    try {
      await apiWrite(path, { method, body: { ...body } })
    } catch (error) {
      if (!(error instanceof NetError)) throw error
      await week.write(method, path, body)
    }
  },
  settings(values: Record<string, string>) {
    for (const [key, value] of Object.entries(values)) localStorage.setItem(`nuvika.${key}`, value)
  },
  pause: (on: boolean) => settings?.setPause(on),
  /** The family comes back to the app, with this child's diary open. */
  async open(childId?: string) {
    await started
    const loading = auth?.reload()
    if (!readCachedMe()?.babies.length) await loading
    // As the screens have it at once, however slow the line is.
    const me: Family = JSON.parse(localStorage.getItem('nuvika.me') ?? '')
    const current = me.babies.find(({ id }) => id === childId) ?? me.babies[0]
    if (!current || !isNative()) return
    setCurrentBabyId(current.id)
    const answer = await dashboardOf(current)
    await runFamilyScheduler(answer, me.features, true, me.units, me.babies, false, me.user.id)
    await remind(me, current)
  },
  /** Gives every child the entries of so many days. */
  async livedFor(days: number) {
    await started
    const { babies } = await api<Family>('/me')
    for (const { id: babyId } of babies) await putDays(babyId, days)
  },
  leave: () => auth?.logout({ discard: true }),
}

declare global {
  interface Window {
    week: typeof week
  }
}

window.week = week
