import { afterAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'
import { MINUTE_MS } from '../../../core/platform/spans'
import type { Todo } from '../../rules/records'

// In the night to 28 March the clocks go forward.
process.env.TZ = 'Europe/Berlin'
const shell = putShell('android')
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('dispatchEvent', () => true)
const { applyPause, onPauseChange } = await import('../../../core/platform/pause')
const { loadDiaryTexts } = await import('../../texts')
const { endFamilyWork } = await import('../familyWork')
const { DEFAULT_DAD_TOPICS, planDadNudges, scheduleDadNudges } = await import('./dadNudges')
const { queueFormulaReminders } = await import('./formulaReminders')
const { scheduleMealReminders } = await import('./mealReminders')
const { heedPause } = await import('./pauseChange')
const { planTodoReminders, scheduleTodoReminders } = await import('./todoReminders')
const { clearUprightAlarm, setUpright, updateUprightAlarm } = await import('./uprightAlarm')
await loadDiaryTexts('en')

const NOW = new Date(2027, 2, 26, 12)

vi.useFakeTimers({ toFake: ['Date'] })
afterAll(() => void vi.useRealTimers())
beforeEach(() => {
  vi.setSystemTime(NOW)
  shell.renew()
  endFamilyWork()
  for (const key of Object.keys(localStorage)) localStorage.removeItem(key)
})

const timeOf = (at: number) => {
  const date = new Date(at)
  return `${date.getDate()}. ${date.toTimeString().slice(0, 5)}`
}
const waiting = () =>
  shell.notices.waiting().map(({ rings, notice: { title, body } }) => `${timeOf(rings)} ${title}: ${body}`)

describe('to-dos', () => {
  const todo = (fields: Todo): Todo => ({ text: 'Wipes', createdBy: 'anna', ...fields })
  const planned = (...todos: Todo[]) => planTodoReminders(todos, 'anna', NOW.getTime())
  const timesOf = (fields: Todo) => planned(todo(fields)).map(({ at }) => timeOf(at))

  it.each<[string, Todo, string[]]>([
    ['in the morning of their day', { due: '2027-03-28' }, ['28. 09:00']],
    ['not when that has passed', { due: '2027-03-26' }, []],
    [
      'on three mornings when they come back',
      { due: '2027-03-26', repeat: 'day' },
      ['27. 09:00', '28. 09:00', '29. 09:00'],
    ],
    ['an hour before their time', { due: '2027-03-27', time: '18:30' }, ['27. 17:30']],
    [
      'an hour before the next three times',
      { due: '2027-03-25', time: '08:00', repeat: 'day' },
      ['27. 07:00', '28. 07:00', '29. 07:00'],
    ],
    ['to whoever wrote them', { due: '2027-03-28', createdBy: 'ben' }, []],
    ['not when they are done', { due: '2027-03-28', doneAt: '2027-03-26T08:00:00Z' }, []],
  ])('are called for %s', (_, fields, times) => {
    expect(timesOf(fields)).toEqual(times)
  })

  it('have one reminder each, and further ones while there are few', () => {
    const daily = todo({ due: '2027-03-27', repeat: 'day' })
    const many = (count: number) => planned(...Array.from({ length: count }, () => daily)).length
    expect([many(5), many(7), many(20)]).toEqual([15, 16, 20])
  })

  it('are silent during a pause, and come back after it; the next family hears nothing of them', async () => {
    const stop = onPauseChange(heedPause)
    const told = ['27. 17:30 In an hour: Wipes, 6:30 PM']
    await scheduleTodoReminders([todo({ due: '2027-03-27', time: '18:30' })], 'anna')
    expect(waiting()).toEqual(told)
    applyPause({ at: 'now' })
    await vi.waitFor(() => expect(waiting()).toEqual([]))
    applyPause(null)
    await vi.waitFor(() => expect(waiting()).toEqual(told))

    endFamilyWork()
    shell.renew()
    applyPause({ at: 'now' })
    applyPause(null)
    await scheduleMealReminders([], new Map())
    expect(waiting()).toEqual([])
    stop()
  })
})

it('a new formula is explained day by day, then asked about', async () => {
  const item = { id: 'f', name: 'Gold', from: '2027-03-24', sw: 'half' as const, days: 3 }
  const isDone = (day: string) => day === '2027-03-28'
  await queueFormulaReminders('mia', item, '18:00', isDone)
  expect(waiting().slice(0, 3)).toEqual([
    '26. 18:00 Gold: Switching: day 3 of 3. Half of the new formula, half of the old one',
    '27. 18:00 Gold: How is your baby taking the new formula?',
    '29. 18:00 Gold: How is your baby taking the new formula?',
  ])
  expect(waiting().at(-1)).toMatch(/^2\. 18:00/)
  localStorage.setItem('nuvika.notify.formula', '{"baby":"mia"}')
  await queueFormulaReminders('noa', undefined, undefined, isDone)
  expect(waiting()).toHaveLength(7)
  await queueFormulaReminders('mia', { ...item, to: '2027-03-26' }, '18:00', isDone)
  expect(waiting()).toEqual([])
})

it('meals name their child when there are several', async () => {
  localStorage.setItem('nuvika.mealRemind', '["mia"]')
  const plans = ['mia', 'noa'].map((babyId) => ({ babyId, items: [{ time: '07:30', name: 'Porridge' }] }))
  await scheduleMealReminders(plans, new Map([['mia', 'Mia']]))
  expect(waiting()).toEqual(['27. 07:30 Time to eat: Porridge'])
  await scheduleMealReminders(
    plans,
    new Map([
      ['mia', 'Mia'],
      ['noa', 'Noa'],
    ]),
  )
  expect(waiting()).toEqual(['27. 07:30 Time to eat: Mia: Porridge'])
})

describe('fathers', () => {
  const nobody = { mom: false, emotions: false, parenting: false }
  const plan = (weeks: number, topics = DEFAULT_DAD_TOPICS, others = {}) =>
    planDadNudges({ kin: 'dad', enabled: true, paused: false, weeks, topics, ...others }, NOW.getTime())

  it('get three different suggestions, four evenings apart', () => {
    expect(plan(8).map(({ at }) => timeOf(at))).toEqual(['29. 18:15', '2. 18:15', '6. 18:15'])
    for (const weeks of [0, 17, 53]) {
      for (const topics of [DEFAULT_DAD_TOPICS, nobody]) {
        expect(new Set(plan(weeks, topics).map(({ key }) => key)).size).toBe(3)
      }
    }
    expect(
      plan(8, nobody)
        .map(({ key }) => key.slice(-3))
        .sort(),
    ).toEqual(['nb3', 'nb4', 'nb6'])
    for (const others of [{ kin: 'mom' }, { guest: true }, { enabled: false }, { paused: true }]) {
      expect(plan(8, DEFAULT_DAD_TOPICS, others)).toEqual([])
    }
  })

  it('keep them until the last one is near, unless the child has outgrown them', async () => {
    const firstAfter = async (days: number, weeks: number) => {
      vi.setSystemTime(new Date(2027, 2, 26 + days, 12))
      await scheduleDadNudges({ kin: 'dad', weeks })
      return waiting()[0]?.slice(0, 9)
    }
    expect([await firstAfter(0, 8), await firstAfter(1, 8)]).toEqual(['29. 18:15', '29. 18:15'])
    expect(await firstAfter(1, 20)).toBe('30. 18:15')
    await scheduleDadNudges({ kin: 'dad', guest: true })
    expect([waiting(), localStorage.getItem('nuvika.dadNudgeState')]).toEqual([[], null])
  })
})

describe('a baby held upright', () => {
  const since = (minutes: number) => NOW.getTime() - minutes * MINUTE_MS
  beforeEach(() => localStorage.setItem('nuvika.uprightAlarm', '20'))

  it('is told of when the time is up, in the way that was chosen', async () => {
    await updateUprightAlarm(since(40))
    expect(waiting()).toEqual([])
    localStorage.setItem('nuvika.uprightKind', 'vibrate')
    await updateUprightAlarm(since(5))
    expect(waiting()).toEqual(['26. 12:15 Held upright for 20 min: The time that you chose is up'])
    expect(shell.notices.waiting()[0]?.notice).toMatchObject({ id: 64100, channelId: 'uprightVibrate' })
  })

  it('is not told of during a pause, nor once the timer was stopped', async () => {
    setUpright({ at: since(5) })
    const began = updateUprightAlarm(since(5))
    await Promise.all([began, clearUprightAlarm()])
    expect(waiting()).toEqual([])

    localStorage.setItem('nuvika.upright', String(since(5)))
    heedPause()
    await vi.waitFor(() => expect(waiting()).toHaveLength(1))
    localStorage.setItem('nuvika.pause', 'now')
    heedPause()
    await vi.waitFor(() => expect(waiting()).toEqual([]))
  })
})
