/*
 * Runs the widget's payload builders against a stubbed phone shell, storage and network, and
 * checks what they hand over. Each test puts its replies into `answers` by path, and a path
 * without a reply throws as if there were no connection. The stubs stand before the dynamic
 * imports, so that the modules under test meet them when they load. Family work is ended and the
 * replies are cleared before each test, while the storage is shared by them all.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'
import { HOUR_MS } from '../../../core/platform/spans'

const shell = putShell('ios')
const storage = new TestStorage()
vi.stubGlobal('localStorage', storage)
vi.stubGlobal('document', new EventTarget())
const answers = new Map<string, unknown>()
vi.mock('../../../core/request/api', () => ({
  api: async (path: string) => {
    // The query is cut off, so a request for `/health/meds?baby=mia` finds the reply under
    // `/health/meds`.
    const answer = answers.get(path.split('?')[0] ?? '')
    if (answer === undefined) throw new Error('offline')
    return answer
  },
}))
const queued = vi.fn()
// Vitest lifts this call to the top of the file, but the factory runs only when the module is
// first imported; the dynamic imports below come after `queued` exists.
vi.mock('../medicine/scheduleDoses', () => ({ queueDoseReminders: queued }))

const { endFamilyWork } = await import('../familyWork')
const { loadDiaryTexts } = await import('../../texts')
const { widgetExtras } = await import('./extras')
const { mamaPayload } = await import('./mama')
const { notesPayload } = await import('./notes')
await loadDiaryTexts('en')

const now = Date.now()
const ago = (hours: number) => new Date(now - hours * HOUR_MS).toISOString()
const baby = { id: 'mia', birthDate: '2026-12-01' }

beforeEach(() => {
  endFamilyWork()
  answers.clear()
})

it('calls for the next dose but during a pause, and leaves out the cards that it has no data for', async () => {
  answers.set('/health/meds', [{ medName: 'Ibuprofen', at: ago(2), everyHours: 8 }])
  const extras = await widgetExtras({ baby }, 'en', {}, 'metric', now)
  // Given two hours ago and due every eight, the next dose is six hours ahead, hence ago(-6).
  expect(extras).toEqual({ doseMed: 'Ibuprofen', doseAt: ago(-6), outfit: null })
  const paused = await widgetExtras({ baby, pause: { at: ago(1) } }, 'en', {}, 'metric', now)
  expect(paused).toMatchObject({ doseMed: null })
  // An empty calendar and an empty list of events are still data, so their cards appear.
  answers.set('/calendar', {})
  answers.set('/health/events', [])
  expect(Object.keys(await widgetExtras({ baby }, 'en', {}, 'metric', now))).toEqual(
    expect.arrayContaining(['plan', 'cal', 'illName']),
  )
})

it('keeps a medicine that a parent ticked on the widget, and only then lets the widget forget it', async () => {
  // Only setTimeout is faked: the test can jump over the delayed drop while Date keeps running.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  storage['nuvika.self.meds'] = JSON.stringify({ items: [{ id: 'i', name: 'Iron' }], taken: {} })
  answers.set('/me/mood', [{ mood: 4, at: ago(1) }])
  // The tick says `iron` and the kept medicine `Iron`; they have to match in spite of the case.
  shell.widget.takeMedicine({ name: 'iron', at: new Date(now).toISOString(), on: true })
  const card = await mamaPayload('en', now)
  expect(card).toMatchObject({ last: { mood: 4 }, meds: [{ name: 'Iron', today: true }] })
  expect([card.rel[0], card.rel[1], card.rel.length]).toEqual(['today', 'yesterday', 31])
  expect(queued).toHaveBeenCalledTimes(1)
  // Once the delay is over the tick is gone from the shell, so the second payload has nothing to
  // take over and queues no reminders.
  await vi.advanceTimersByTimeAsync(2_000)
  await mamaPayload('en', now)
  expect(queued).toHaveBeenCalledTimes(1)
  vi.useRealTimers()
})

it('tells who left the last note, also to the next run without a connection', async () => {
  answers.set('/notes', [{ id: 'n', text: 'Milk', createdBy: 'dad', createdAt: ago(1), seen: {} }])
  expect((await notesPayload('en', 'mom')).head).toMatch(/^Somebody in the family · /)
  answers.set('/space/members', [{ userId: 'dad', name: 'דן' }, { name: 'Nobody' }])
  await notesPayload('en', 'mom')
  // The name now has to come from the members that were kept, not from a request.
  answers.delete('/space/members')
  expect((await notesPayload('en', 'mom')).head).toMatch(/^\u2068דן\u2069 · /)
})
