/** The app without its screens, on a phone that has the family's diary to itself. It reminds as the family app would. */

import { h, render } from 'preact'
import { restoreSession, restoreState } from '../../client/apps/stories/shell/phone'
import { isNative, newUuid } from '../../client/core/platform/app'
import { diaryDayStartMs } from '../../client/core/platform/days'
import { HOUR_MS } from '../../client/core/platform/spans'
import { api } from '../../client/core/request/api'
import { setCurrentBabyId } from '../../client/core/request/baby'
import { setMode } from '../../client/core/session/modes'
import { type Auth, AuthProvider, useAuth } from '../../client/core/session/profile'
import { setToken } from '../../client/core/session/token'
import { putMany } from '../../client/core/storage/diary'
import { loadCurrentCatalogue } from '../../client/core/text/catalogue'
import '../../client/diary/connect'
import { onPauseChange } from '../../client/core/platform/pause'
import { childAnswers, type Dashboard, type FamilyChild } from '../../client/diary/family/dashboard'
import { queueDoseReminders } from '../../client/diary/family/medicine/scheduleDoses'
import { scheduleDadNudges } from '../../client/diary/family/notices/dadNudges'
import { queueFormulaReminders } from '../../client/diary/family/notices/formulaReminders'
import { type MealPlan, scheduleMealReminders } from '../../client/diary/family/notices/mealReminders'
import { heedPause } from '../../client/diary/family/notices/pauseChange'
import { runFamilyScheduler } from '../../client/diary/family/notices/run'
import { scheduleTodoReminders } from '../../client/diary/family/notices/todoReminders'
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
function Profile() {
  auth = useAuth()
  return null
}

async function start() {
  await loadCurrentCatalogue()
  if (isNative()) await restoreSession()
  setMode('local')
  if (isNative()) await restoreState()
  const { token } = await api<{ token: string }>('/auth/device', { method: 'POST' })
  setToken(token)
  render(h(AuthProvider, { children: h(Profile, {}) }), document.body)
}
const started = start()
onPauseChange(heedPause)

const dashboardOf = ({ id }: FamilyChild, today: number) =>
  api<Dashboard>(
    `/dashboard?baby=${id}&today=${new Date(today).toISOString()}&from=${new Date(today).toISOString()}`,
  )

/** What else the screens of the family app set anew whenever they are looked at. */
async function remind(me: Family, current: FamilyChild) {
  await queueDoseReminders()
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
  /** What a screen writes down. */
  async write(method: string, path: string, body: object) {
    await started
    await api(path, { method, body: JSON.stringify(body) })
  },
  settings(values: Record<string, string>) {
    for (const [key, value] of Object.entries(values)) localStorage.setItem(`nuvika.${key}`, value)
  },
  /** The family comes back to the app, with this child's diary open. */
  async open(childId?: string) {
    await started
    await auth?.reload()
    const me = await api<Family>('/me')
    const current = me.babies.find(({ id }) => id === childId) ?? me.babies[0]
    if (!current || !isNative()) return
    setCurrentBabyId(current.id)
    const today = diaryDayStartMs(Date.now())
    for (const child of me.babies) childAnswers.set(child.id, await dashboardOf(child, today))
    const answer = childAnswers.get(current.id) ?? {}
    await remind(me, current)
    await runFamilyScheduler(answer, me.features, true, me.units, me.babies, false, me.user.id)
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
