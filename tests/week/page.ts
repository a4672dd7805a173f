/** The app without its screens, on a phone that has the family's diary to itself. It reminds as the family app would. */

import { restoreSession, restoreState } from '../../client/apps/stories/shell/phone'
import { isNative } from '../../client/core/platform/app'
import { diaryDayStartMs } from '../../client/core/platform/days'
import { api } from '../../client/core/request/api'
import { setCurrentBabyId } from '../../client/core/request/baby'
import { openDiaryOf } from '../../client/core/session/diaryIdentity'
import { clearNotifications } from '../../client/core/session/ending'
import { setMode } from '../../client/core/session/modes'
import { setToken } from '../../client/core/session/token'
import { loadCurrentCatalogue } from '../../client/core/text/catalogue'
import '../../client/diary/connect'
import { childAnswers, type Dashboard, type FamilyChild } from '../../client/diary/family/dashboard'
import { runFamilyScheduler } from '../../client/diary/family/notices/run'

type Me = {
  spaceId: string
  user: { id: string }
  babies: FamilyChild[]
  features: Record<string, unknown>
  units: unknown
}

async function start() {
  await loadCurrentCatalogue()
  if (isNative()) await restoreSession()
  setMode('local')
  if (isNative()) await restoreState()
  const { token } = await api<{ token: string }>('/auth/device', { method: 'POST' })
  setToken(token)
}
const started = start()

const dashboardOf = ({ id }: FamilyChild, today: number) =>
  api<Dashboard>(
    `/dashboard?baby=${id}&today=${new Date(today).toISOString()}&from=${new Date(today).toISOString()}`,
  )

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
    const me = await api<Me>('/me')
    openDiaryOf(me)
    const current = me.babies.find(({ id }) => id === childId) ?? me.babies[0]
    if (!current || !isNative()) return
    setCurrentBabyId(current.id)
    const today = diaryDayStartMs(Date.now())
    for (const child of me.babies) childAnswers.set(child.id, await dashboardOf(child, today))
    const answer = childAnswers.get(current.id) ?? {}
    await runFamilyScheduler(answer, me.features, true, me.units, me.babies, false, me.user.id)
  },
  leave: () => clearNotifications(),
}

declare global {
  interface Window {
    week: typeof week
  }
}

window.week = week
