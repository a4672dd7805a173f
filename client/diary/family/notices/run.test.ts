import { beforeEach, expect, it, test, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'
import { MINUTE_MS } from '../../../core/platform/spans'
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
const { clearNotifications } = await import('../../../core/session/ending')
const { connectFamilyEngine } = await import('../../../core/session/familyEngine')
const { endFamilyWork } = await import('../familyWork')
const { forgetFamily } = await import('../forget')
const { childAnswers } = await import('../dashboard')
const { runFamilyScheduler } = await import('./run')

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

it.each(['ios', 'android'] as const)(
  'leaves nothing of a family that signs out in the middle (%s)',
  async (platform) => {
    connectFamilyEngine({ forgetFamily })
    const answer = {
      baby: mia,
      sleep: sleepSince(90),
      walk: walkSince(30),
      feedingNow: { id: 'breast', startedAt: ago(5) },
      ask: { sleep: { at: ago(-300) } },
    }
    /** Signs out at this call of the phone; answers whether there were that many. */
    async function leaveAt(last: number): Promise<boolean> {
      shell.renew(platform)
      localStorage.setItem('nuvika.notify.month', 'on')
      let calls = 0
      let leaving: Promise<void> | undefined
      for (const plugin of [shell.parts.NuvikaWidget, shell.parts.LocalNotifications]) {
        for (const [name, method] of Object.entries(plugin ?? {})) {
          Object.assign(plugin ?? {}, {
            [name](options: Record<string, unknown>) {
              if (++calls === last) leaving = clearNotifications()
              return method(options)
            },
          })
        }
      }
      await Promise.allSettled([runFamilyScheduler(answer, {}, true, 'metric', [mia, leo], true)])
      await leaving
      return leaving !== undefined
    }

    let call = 1
    while (await leaveAt(call)) {
      const { notices, widget } = shell
      const left = [
        notices.waiting(),
        notices.shade(),
        widget.snapshot(),
        ...widget.live,
        ...widget.reminders,
      ]
      expect([call, ...left]).toEqual([call, [], [], undefined])
      call++
    }
    expect(call).toBeGreaterThan(10)
  },
)
