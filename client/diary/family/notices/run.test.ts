import { beforeEach, expect, it, test, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/shell/nodeShell'
import type { Dashboard, FamilyChild } from '../dashboard'

const shell = putShell('android')
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('document', new EventTarget())
// There is no database here, and no network: the queue says so, and goes on.
vi.spyOn(console, 'error').mockImplementation(() => {})
vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')))
const { setCurrentBabyId } = await import('../../../core/request/baby')
const { openDiaryOf } = await import('../../../core/session/diaryIdentity')
const { clearOutbox, readQueue } = await import('../../../core/sync/outbox')
const { endFamilyWork } = await import('../familyWork')
const { childAnswers } = await import('../dashboard')
const { runFamilyScheduler } = await import('./run')

const MINUTE_MS = 60_000
const ago = (minutes: number) => new Date(Date.now() - minutes * MINUTE_MS).toISOString()
const mia: FamilyChild = { id: 'mia', name: 'Mia', sex: 'f', birthDate: '2026-01-15' }
const leo: FamilyChild = { id: 'leo', name: 'Leo', sex: 'm', birthDate: '2026-01-15' }

beforeEach(() => {
  endFamilyWork()
  shell.renew()
  for (const key of Object.keys(localStorage)) localStorage.removeItem(key)
  setCurrentBabyId('mia')
  openDiaryOf({ spaceId: 'family' })
  clearOutbox()
})

const sleepSince = (minutes: number) => ({ id: 'nap', startedAt: ago(minutes), endedAt: null })
const walkSince = (minutes: number) => ({ id: 'stroll', at: ago(minutes) })
const queued = () => readQueue().map(({ id, path }) => `${id} ${path}`)

test.each<[what: string, key: string, tapped: number, answer: Dashboard, writes: string[], isKept: boolean]>([
  ['a wake-up', 'woke.at', 10, { sleep: sleepSince(90) }, ['woke-nap /sleeps/nap?baby=mia'], false],
  ['a wake-up from an earlier sleep', 'woke.at', 120, { sleep: sleepSince(90) }, [], false],
  ['a return', 'walkBack.at', 5, { walk: walkSince(60) }, ['walk-back-stroll /marks/stroll?baby=mia'], false],
  ['a return from an earlier walk', 'walkBack.at', 240, { walk: walkSince(60) }, [], false],
  ['a return while no walk is known', 'walkBack.at', 60, {}, [], true],
  ['a return of two days ago', 'walkBack.at', 2_880, {}, [], false],
])('writes down %s only where it belongs', async (_, key, tapped, answer, writes, isKept) => {
  localStorage.setItem(`nuvika.${key}`, ago(tapped))
  await runFamilyScheduler({ baby: mia, ...answer })
  expect([queued(), localStorage.getItem(`nuvika.${key}`) !== null]).toEqual([writes, isKept])
  const goesOn = (answer.sleep || answer.walk) && writes.length === 0
  expect(shell.widget.live.size).toBe(goesOn ? 1 : 0)
})

it('counts a sleep for the widget until the tap that ended it', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 10, 15) })
  localStorage.setItem('nuvika.woke.at', ago(30))
  const sleep = sleepSince(90)
  await runFamilyScheduler({ baby: mia, sleep, since: { sleeps: [sleep] } })
  vi.useRealTimers()
  expect(shell.widget.snapshot()).toMatchObject({ sleepStartedAt: null, todaySleepMs: 60 * MINUTE_MS })
})

it('writes down once what the widget tells again and again, and believes nothing else', async () => {
  shell.widget.wakeUp({ sleepId: 'a/b?c', wokeAt: ago(5), baby: 'leo' })
  shell.widget.wakeUp({ sleepId: '', wokeAt: 'soon' })
  await runFamilyScheduler({ baby: mia })
  expect(queued()).toEqual(['woke-a/b?c /sleeps/a%2Fb%3Fc?baby=leo'])
  // It has reached the diary, and the widget has not been told yet.
  clearOutbox()
  await runFamilyScheduler({ baby: mia })
  expect(queued()).toEqual([])
})

it('shows on an older Android who sleeps, with a button for each child, and not twice', async () => {
  shell.widget.showsLive = false
  const answer = { baby: mia, sleep: sleepSince(90) }
  childAnswers.set('leo', { baby: leo, sleep: { ...sleepSince(60), id: 'other' } })
  const run = () => runFamilyScheduler(answer, {}, false, 'metric', [mia, leo])
  await run()
  await run()
  const shown = shell.notices.shade()
  expect(shown).toMatchObject([{ id: 3, title: 'Asleep: Mia and Leo', actionTypeId: 'woke-mia-leo' }])
  expect([shell.notices.rang.length, shell.notices.actionTypes()]).toEqual([1, ['woke-mia-leo']])
})

it('runs only the last of the passes that wait', async () => {
  const walks = [10, 20, 30].map((minutes) => ({ baby: mia, walk: { id: `${minutes}`, at: ago(minutes) } }))
  const { showLive } = shell.parts.NuvikaWidget ?? {}
  const shown = vi.fn(showLive)
  Object.assign(shell.parts.NuvikaWidget ?? {}, { showLive: shown })
  await Promise.all(walks.map((answer) => runFamilyScheduler(answer)))
  expect(shown).toHaveBeenCalledTimes(1)
})
