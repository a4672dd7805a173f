import { afterAll, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'
import { Refusal } from '../../../../tests/phone/plugin'
import { HOUR_MS } from '../../../core/platform/spans'
import type { NoticeRow } from './rows'
import type { Notice } from './setNotices'

const shell = putShell('ios')
vi.stubGlobal('localStorage', new TestStorage())
const { scheduleNotifications } = await import('../../../core/platform/notifications')
const { endFamilyWork, familyWork } = await import('../familyWork')
const { setNotices } = await import('./setNotices')

const set = (row: NoticeRow, notices: Notice[]) => setNotices(row, notices, familyWork())
const START = new Date(2027, 2, 1, 7).getTime()
const notice = (title: string, hours: number): Notice => ({
  title,
  body: '',
  schedule: { at: new Date(START + hours * HOUR_MS), allowWhileIdle: true },
})
const many = (count: number, title: string, stepHours: number) =>
  Array.from({ length: count }, (_, index) => notice(`${title} ${index}`, (index + 1) * stepHours))

function startOn(platform: 'ios' | 'android') {
  shell.renew(platform)
  vi.setSystemTime(START)
  endFamilyWork()
  return {
    board: shell.notices,
    plugin: shell.parts.LocalNotifications ?? {},
    titles: () => shell.notices.waiting().map(({ notice: { title } }) => title),
  }
}

vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'] })
afterAll(() => void vi.useRealTimers())

const CALLS = ['checkPermissions', 'getPending', 'getDeliveredNotifications', 'schedule', 'cancel'] as const

it.for(CALLS)(
  'keeps what is still right when %s fails or gets no answer, and mends the rest',
  async (call) => {
    for (const trouble of ['refuses', 'hangs']) {
      const { titles, plugin } = startOn('ios')
      const { [call]: method } = plugin
      await set('dose', [notice('08:00', 1), notice('14:00', 7), notice('20:00', 13)])
      plugin[call] = () => {
        if (trouble === 'refuses') throw new Refusal('BUSY')
        return new Promise(() => {})
      }
      const next = [notice('14:00', 7), notice('20:00', 13)]
      const failing = expect(set('dose', next)).rejects.toThrow()
      await vi.advanceTimersByTimeAsync(20_000)
      await failing
      expect(titles()).toEqual(expect.arrayContaining(['14:00', '20:00']))

      Object.assign(plugin, { [call]: method })
      await set('dose', next)
      expect(titles()).toEqual(['14:00', '20:00'])
    }
  },
)

it('has room for every dose on iOS, and for what else rings soonest', async () => {
  const { titles, plugin } = startOn('ios')
  plugin.schedule?.({ notifications: [{ ...notice('Bedtime', 13), id: 73001 }] })
  await set('todo', many(20, 'To-do', 24))
  await set('meal', many(30, 'Meal', 5))
  await set('upright', [notice('Upright', 1)])
  await set('dose', many(27, 'Dose', 2))
  await set('family', [
    { ...notice('Feeding', 3), id: 1 },
    { ...notice('Birthday', 900), id: 9 },
  ])
  expect(titles().filter((title) => title.startsWith('Dose'))).toHaveLength(27)
  expect(titles()).toContain('Feeding')
  expect(titles()).not.toContain('Birthday')

  // Room that others leave is used by the next run, though its list is the same.
  await set('meal', [])
  await set('todo', many(20, 'To-do', 24))
  expect(titles().filter((title) => title.startsWith('To-do'))).toHaveLength(20)
})

it('leaves a notice in the shade until somebody has read it, and sets none for a time that has passed', async () => {
  const { board } = startOn('android')
  await set('dose', many(3, 'Dose', 1))
  vi.setSystemTime(START + 1.5 * HOUR_MS)
  const { notices } = await set('dose', many(4, 'Dose', 1))
  expect(notices.map(({ id }) => id)).toEqual([60001, 60002, 60003])
  expect(board.shade().map(({ title }) => title)).toEqual(['Dose 0'])
  await scheduleNotifications([{ id: 1, title: 'Late', body: '', schedule: { at: new Date(START) } }])
  expect(board.rang).toHaveLength(1)
  expect(board.opened).toEqual([])
})

it('keeps to the ids of its row, however many notices nobody has read', async () => {
  startOn('android')
  for (let week = 0; week < 6; week++) {
    vi.setSystemTime(START + week * 168 * HOUR_MS)
    const { notices } = await set(
      'dad',
      [1, 2, 3].map((day) => notice(`Week ${week}`, week * 168 + day)),
    )
    expect(new Set(notices.map(({ id }) => id)).size).toBe(3)
    expect(notices.every(({ id }) => id >= 64000 && id < 64012)).toBe(true)
  }
})

it('changes nothing and asks for nothing when notifications are not allowed', async () => {
  const { titles, board } = startOn('android')
  await set('dose', many(3, 'Dose', 1))
  board.permission = 'prompt'
  expect(await set('dose', [notice('New', 1)])).toMatchObject({ isSet: false, notices: [{ title: 'New' }] })
  expect([titles().length, board.opened]).toEqual([3, []])
})

it('sets nothing for a family that signs out at the last moment', async () => {
  const { titles, plugin } = startOn('android')
  const { checkExactNotificationSetting } = plugin
  plugin.checkExactNotificationSetting = (options) => {
    endFamilyWork()
    return checkExactNotificationSetting?.(options)
  }
  await expect(set('dose', many(3, 'Dose', 1))).rejects.toThrow()
  expect(titles()).toEqual([])
})
