/** Phones kill apps that were put aside. The next start knows nothing: not what is shown, nor how the children are. */

import { expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'
import { MINUTE_MS } from '../../../core/platform/spans'
import type { Dashboard, FamilyChild } from '../dashboard'

vi.mock('../../../core/reports/funnel', () => ({ funnelEvent: () => {} }))
const shell = putShell('ios')
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('location', new URL('http://phone/'))
vi.spyOn(console, 'error').mockImplementation(() => {})
// Each start registers the phone's plugins again.
vi.spyOn(console, 'warn').mockImplementation(() => {})
// The service never answers.
vi.stubGlobal('fetch', () => new Promise(() => {}))

const START = Date.now()
const ago = (minutes: number) => new Date(START - minutes * MINUTE_MS).toISOString()
const child = (id: string, name: string): FamilyChild => ({ id, name, sex: 'f', birthDate: '2026-01-15' })
const [mia, leo] = [child('mia', 'Mia'), child('leo', 'Leo')]
const fed = (baby: FamilyChild, minutes: number): Dashboard => ({
  baby,
  lastFeeding: {
    ...{ id: `bottle-${baby.id}-${minutes}`, kind: 'bottle' },
    ...{ at: ago(minutes), startedAt: ago(minutes) },
  },
})

/** Mia's diary is open. Leo's day is read on the phone, unless it can't be; so are the walks. */
async function startAnew(children: FamilyChild[], ofLeo: Dashboard = {}, walks: object[] = []) {
  vi.resetModules()
  vi.stubGlobal('document', Object.assign(new EventTarget(), { querySelector: () => null }))
  const { setCurrentBabyId } = await import('../../../core/request/baby')
  const { connectLocalSide } = await import('../../../core/request/localSide')
  const { setMode } = await import('../../../core/session/modes')
  const { setToken } = await import('../../../core/session/token')
  const { isForDiary } = await import('../../mirror/paths')
  const { runFamilyScheduler } = await import('./run')
  const { clearOutbox, readQueue } = await import('../../../core/sync/outbox')
  const lists: Record<string, unknown> = { '/dashboard': ofLeo, '/marks': walks }
  connectLocalSide({
    covers: isForDiary,
    ready: async () => true,
    read: async (path) => Response.json(lists[path.split('?')[0] ?? ''] ?? []),
  })
  clearOutbox()
  setToken('session')
  setMode('cloud')
  setCurrentBabyId('mia')
  return {
    run: (answer: Dashboard) => runFamilyScheduler(answer, {}, false, 'metric', children, false, 'anna'),
    queued: () => readQueue().map(({ id }) => id),
  }
}

const reminders = () => shell.notices.waiting().map(({ notice }) => notice.title)
const cards = () => shell.widget.live.size + shell.notices.shade().length

it.each([true, false])(
  'takes off the lock screen what has ended while the app was killed (Android, live: %s)',
  async (showsLive) => {
    shell.renew('android')
    shell.widget.showsLive = showsLive
    const nap = { id: 'nap', startedAt: ago(90) }
    const first = await startAnew([mia])
    void first.run({ baby: mia, sleep: { ...nap, endedAt: null }, walk: { id: 'stroll', at: ago(90) } })
    await vi.waitFor(() => expect(cards()).toBe(2))
    // The other parent has noted both ends.
    const second = await startAnew([mia])
    void second.run({ baby: mia, sleep: { ...nap, endedAt: ago(10) }, walk: null })
    await vi.waitFor(() => expect(cards()).toBe(0))
  },
)

it.each(['ios', 'android'] as const)(
  'goes on telling of a child whose diary can’t be read (%s)',
  async (platform) => {
    shell.renew(platform)
    localStorage.setItem('nuvika.notify.feed', '180')
    const sleep = { id: 'nap', startedAt: ago(20), endedAt: null }
    const first = await startAnew([mia, leo], { ...fed(leo, 20), sleep })
    void first.run(fed(mia, 30))
    await vi.waitFor(() =>
      expect([reminders(), cards()]).toEqual([['Mia · Time to feed', 'Leo · Time to feed'], 1]),
    )

    const second = await startAnew([mia, leo])
    void second.run(fed(mia, 10))
    await vi.waitFor(() => expect(reminders()).toEqual(['Leo · Time to feed', 'Mia · Time to feed']))
    expect(cards()).toBe(1)
  },
)

it('sets the next reminder at once, however long the widget waits for an answer', async () => {
  shell.renew('ios')
  localStorage.setItem('nuvika.notify.feed', '180')
  const { run } = await startAnew([mia])
  for (const minutes of [60, 0]) {
    void run(fed(mia, minutes))
    const rings = START + (180 - minutes) * MINUTE_MS
    await vi.waitFor(() => expect(shell.notices.waiting()).toMatchObject([{ rings }]), 3_000)
  }
})

it.each([
  ['', null, ['walk-back-stroll']],
  [', unless the diary has it', 45 * MINUTE_MS, []],
])(
  'writes down the end of a walk that was tapped before the app was killed%s',
  async (_, durationMs, writes) => {
    shell.renew('ios')
    localStorage.setItem('nuvika.notify.feed', '180')
    shell.widget.comeBack({ walkId: 'stroll', startedAt: ago(90), at: ago(30) })
    const { run, queued } = await startAnew([mia], {}, [{ id: 'stroll', at: ago(90), durationMs }])
    void run(fed(mia, 10))
    await vi.waitFor(() => expect(reminders()).toHaveLength(1))
    expect(queued()).toEqual(writes)
  },
)
