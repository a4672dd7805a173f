/** The diary on the phone has a dose as soon as it is noted; the service gets it over a slow line. */

import { afterAll, beforeEach, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'

vi.mock('../../../core/reports/funnel', () => ({ funnelEvent: () => {} }))
/**
 * The shell and the globals have to stand before the modules under test are loaded. That is why
 * those come by await import: static imports would be evaluated first.
 */
const shell = putShell('ios')
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('document', Object.assign(new EventTarget(), { querySelector: () => null }))
vi.stubGlobal('location', new URL('http://phone/'))
vi.spyOn(console, 'error').mockImplementation(() => {})
const { connectLocalSide } = await import('../../../core/request/localSide')
const { openDiaryOf } = await import('../../../core/session/diaryIdentity')
const { setMode } = await import('../../../core/session/modes')
const { setToken } = await import('../../../core/session/token')
const { clearOutbox } = await import('../../../core/sync/outbox')
const { apiWrite } = await import('../../../core/sync/writes')
const { isForDiary } = await import('../../mirror/paths')
const { queueDoseReminders } = await import('./scheduleDoses')

/**
 * Months count from zero, so this is 10 March, ten minutes before the daily 08:00 dose.
 */
const NOW = new Date(2027, 2, 10, 7, 50)
// Only Date is faked. Real timers keep running, and vi.waitFor needs them.
vi.useFakeTimers({ toFake: ['Date'], now: NOW })
afterAll(() => void vi.useRealTimers())

let onPhone: object[]
beforeEach(() => {
  shell.renew()
  onPhone = []
  const atService = [{ medName: 'Syrup', everyHours: 24, at: new Date(2027, 2, 9, 8).toISOString() }]
  // Each GET gets the same list, whatever the path. A write never settles, which leaves the noted
  // dose on its way for the whole test.
  vi.stubGlobal('fetch', async (_url: string, { method = 'GET' } = {}) =>
    method === 'GET' ? Response.json(atService) : new Promise(() => {}),
  )
  connectLocalSide({
    covers: isForDiary,
    ready: async () => true,
    read: async (path) => Response.json(path === '/med-plans' ? [] : onPhone),
    // The newest goes to the front, and the read above returns it at once, with no answer from the
    // service.
    write: async (_path, { body }) => {
      onPhone.unshift(JSON.parse(String(body)))
      return Response.json({})
    },
  })
  setToken('session')
  setMode('cloud')
  openDiaryOf({ spaceId: 'family' })
})

const noteDose = (medicine: object) =>
  apiWrite('/health/events?baby=mia', {
    body: { id: crypto.randomUUID(), kind: 'med', at: NOW.toISOString(), ...medicine },
  })
const SETTING = 'nuvika.notify.dose'
const remind = (how: object) => localStorage.setItem(SETTING, JSON.stringify([{ baby: 'mia', ...how }]))
/**
 * In the phone's local time, as day and clock: '10. 15:50'.
 */
const times = () =>
  shell.notices.waiting().map(({ rings }) => {
    const date = new Date(rings)
    return `${date.getDate()}. ${date.toTimeString().slice(0, 5)}`
  })

// Given at 07:50, every 8 hours: the next is at 15:50. The result must be the same whether the
// write hangs or fails.
it.each([
  ['while the first one is on its way', () => {}],
  ['without a connection', () => vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')))],
])('calls for the next dose of a new medicine %s', async (_, breakLine) => {
  breakLine()
  remind({ med: 'antibiotic', mode: 'every', hours: 8 })
  await noteDose({ medName: 'Antibiotic', everyHours: 8 })
  await queueDoseReminders()
  expect(times()).toEqual(['10. 15:50'])
})

it('doesn’t call again for a dose that was given ten minutes early', async () => {
  remind({ med: 'syrup', mode: 'daily', at: 8 * 60 })
  await noteDose({ medName: 'Syrup', everyHours: 24 })
  await queueDoseReminders()
  // The dose of 07:50 stands for 08:00 on the 10th, so of the three days only the 11th and 12th
  // are left.
  expect(times()).toEqual(['11. 08:00', '12. 08:00'])
})

it('keeps the reminder of a medicine that this phone hasn’t heard of yet, and rings for nothing', async () => {
  remind({ med: 'syrup', mode: 'daily', at: 8 * 60 })
  // With anything still waiting to be sent, endReminders returns before it asks the service, and
  // the wait for ask below would fail.
  clearOutbox()
  const ask = vi.fn(fetch)
  vi.stubGlobal('fetch', ask)
  await queueDoseReminders()
  // The check with the service runs beside queueDoseReminders, which doesn't await it. So the test
  // waits for the request and its answers before the second pass.
  await vi.waitFor(() => expect(ask).toHaveBeenCalled())
  await Promise.allSettled(ask.mock.results.map(({ value }) => value))
  await queueDoseReminders()
  // No record on the phone means no dose to ring for, yet the setting stays: the service still
  // lists Syrup as given every 24 hours.
  expect([times(), localStorage.getItem(SETTING)]).toEqual([[], expect.stringContaining('syrup')])
})
