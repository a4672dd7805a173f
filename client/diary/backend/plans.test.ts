/*
 * Checks the plans of a family from the request to what the diary makes of them: bottles entered
 * by plan, lists that are accepted or refused, and stocks that are counted down. Requests go
 * through dispatchLocal to a diary in memory that is built anew for each test. The date is faked,
 * so a test moves the clock and calls runAutoFeedings to see what has become due. Where rows or
 * settings must be there without a request, they are put in with diary.keep.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { memoryDiary } from '../../../tests/diary/memoryDiary'
import { loadCatalogue } from '../../core/text/catalogue'
import { runAutoFeedings } from './autoFeedings'
import './plans'
import { dispatchLocal } from './router'

const id = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`
/**
 * Takes day and time in March 2026, in UTC: '08T10:00' is 10:00 on the 8th, which is 11:00 in
 * Berlin.
 */
const at = (time: string) => `2026-03-${time}:00.000Z`

let diary: ReturnType<typeof memoryDiary>

beforeAll(() => loadCatalogue('ru'))
beforeEach(() => {
  // Only Date is faked; timers stay real, so asynchronous work that waits for one still goes on.
  vi.useFakeTimers({ now: Date.parse(at('08T10:00')), toFake: ['Date'] })
  diary = memoryDiary({
    meta: {
      user: { id: 'ann' },
      space: { id: 'home', features: { feedPlan: true, formulaStock: true } },
      babies: [{ id: 'mira' }, { id: 'otto' }],
      mealPlans: [{ babyId: 'gone', items: [] }],
      medPlans: [{ babyId: 'mira', items: [], rev: 7 }],
    },
  })
})
afterEach(() => void vi.useRealTimers())

/**
 * Gives the body of a successful answer, or status and code in one string for an error, such as
 * '400 err.invalid'.
 */
async function send(method: string, path: string, body?: object) {
  const answer = await dispatchLocal(path, { method, body: body && JSON.stringify(body) }, diary)
  const { code, ...told } = await answer.json()
  return code ? `${answer.status} ${code}` : told
}

describe('planned bottles', () => {
  const slot = (t: string, ml = 120) => ({ t, ml })
  const plan = (...slots: object[]) =>
    send('PUT', 'feed-plans/mira', { slots, milk: 'formula', via: null, tz: 'Europe/Berlin' })
  /** Opens the diary at a time, and tells which bottles are there then. */
  async function bottlesAt(time: string) {
    // The diary is kept between calls, so the result also holds the bottles of earlier runs. ISO
    // times in UTC sort correctly as text.
    vi.setSystemTime(Date.parse(time))
    await runAutoFeedings(Date.now(), diary)
    return (await diary.all('feedings')).map((bottle) => bottle.at).sort()
  }

  it('are entered from the plan on, each once', async () => {
    // The slots come back in order of time, and of the two at 12:00 the first one stays, with 120
    // ml. doneUntil starts at the present moment, so nothing before the plan is filled in.
    expect(await plan(slot('12:00'), slot('06:00'), slot('12:00', 90))).toEqual({
      ...{ babyId: 'mira', slots: [slot('06:00'), slot('12:00')], milk: 'formula', via: null },
      ...{ tz: 'Europe/Berlin', doneUntil: at('08T10:00') },
    })
    // Berlin is an hour ahead of UTC in early March: 12:00 is 11:00 UTC on the 8th, and 06:00 is
    // 05:00 UTC on the 9th. The 06:00 of the 8th was over before the plan began. A bottle due at
    // the very moment of the run is included.
    const first = [at('08T11:00'), at('09T05:00')]
    expect(await bottlesAt(at('09T05:00'))).toEqual(first)
    expect((await diary.all('feedings'))[0]).toMatchObject({ babyId: 'mira', auto: true, createdBy: 'ann' })
    // A change of the plan first enters what the old one owes.
    vi.setSystemTime(Date.parse(at('09T11:30')))
    // The old plan still owes 12:00 in Berlin, 11:00 UTC, and that bottle is entered. The new
    // slot, 10:00 UTC, has already passed today and is not.
    await plan(slot('11:00'))
    expect(await bottlesAt(at('09T11:30'))).toEqual([...first, at('09T11:00')])
    // After a long time without the diary, only the last two days are filled in.
    expect((await bottlesAt(at('20T12:00'))).slice(3)).toEqual([at('19T10:00'), at('20T10:00')])
  })

  it('give way to what a parent entered, and to a family that has stopped feeding by plan', async () => {
    await plan(slot('13:00'), slot('16:00'))
    // The slots fall at 12:00 and 15:00 UTC. The bottle at 11:40 is 20 minutes from the first and
    // takes its place. The one at 13:55 is 65 minutes from the second and does not, nor does
    // Otto's bottle at 15:00, because it is another child's.
    const byHand = (time: string, babyId = 'mira') => ({ id: time, babyId, kind: 'bottle', at: at(time) })
    const entered = [byHand('08T11:40'), byHand('08T13:55'), byHand('08T15:00', 'otto')]
    await diary.keep({
      rows: new Map([['feedings', new Map(entered.map((bottle) => [bottle.id, bottle]))]]),
      meta: new Map(),
    })
    const times = entered.map((bottle) => bottle.at)
    expect(await bottlesAt(at('08T15:30'))).toEqual([...times, at('08T15:00')])

    const switchPlan = (feedPlan: boolean) =>
      diary.keep({ rows: new Map(), meta: new Map([['space', { id: 'home', features: { feedPlan } }]]) })
    // The bottle due at 12:00 UTC on the 9th passes while the feature is off. Switching it on
    // again does not make up for it; the next one entered is that of 15:00.
    await switchPlan(false)
    expect(await bottlesAt(at('09T13:00'))).toHaveLength(4)
    await switchPlan(true)
    expect(await bottlesAt(at('09T14:00'))).toHaveLength(4)
    expect(await bottlesAt(at('09T15:00'))).toHaveLength(5)
  })

  it('come once in the nights when the clocks change', async () => {
    // On 29 March the clocks in Berlin skip from 02:00 to 03:00, at 01:00 UTC. There is no 02:30
    // that night, and 03:30 is 01:30 UTC, so a single bottle is expected. A night later both slots
    // exist, at 00:30 and 01:30 UTC.
    vi.setSystemTime(Date.parse('2026-03-28T12:00Z'))
    await plan(slot('02:30'), slot('03:30'))
    const nights = ['2026-03-29T01:30:00.000Z', '2026-03-30T00:30:00.000Z', '2026-03-30T01:30:00.000Z']
    expect(await bottlesAt('2026-03-29T12:00Z')).toEqual(nights.slice(0, 1))
    expect(await bottlesAt('2026-03-30T12:00Z')).toEqual(nights)
    // Catches up first, so that the count below holds only what the night of the change adds.
    await bottlesAt('2026-10-24T12:00Z')
    const before = (await diary.all('feedings')).length
    // On 25 October 02:30 comes twice in Berlin, at 00:30 and 01:30 UTC. A run follows each of
    // them, so a second bottle for the same slot would show. With 03:30, two are expected in all.
    for (const time of ['2026-10-25T00:45Z', '2026-10-25T01:45Z', '2026-10-25T12:00Z']) await bottlesAt(time)
    expect(await diary.all('feedings')).toHaveLength(before + 2)
  })

  it('are those of this year after the clock of the phone was a year ahead, or behind', async () => {
    await plan(slot('13:00'))
    const bottles = [at('08T12:00'), at('09T12:00'), at('10T12:00')]
    await bottlesAt('2027-03-08T13:00Z')
    // What was entered under the clock of 2027 is gone again, and the slot of this day, 12:00 UTC,
    // is still an hour away.
    expect(await bottlesAt(at('08T11:00'))).toEqual([])
    for (const time of bottles.slice(0, 2)) await bottlesAt(time)
    // With the clock a year behind, nothing is added and the two bottles stay. Back in 2026 the
    // third follows as usual.
    expect(await bottlesAt('2025-03-09T13:00Z')).toEqual(bottles.slice(0, 2))
    expect(await bottlesAt(at('10T12:00'))).toEqual(bottles)
  })
})

it('keeps plans that can be followed', async () => {
  const medicine = { name: 'Vitamin D', times: ['09:00'] }
  const formula = {
    ...{ id: id(1), name: 'Pre', from: '2026-03-01', to: null, sw: 'half', days: 2 },
    ...{ verdict: null, reasons: ['age', 'age'], ok: ['2026-03-03', '2026-03-02', '2026-03-03'] },
  }
  // Among the refused are a medicine without times or schedule, the time 24:00, an empty list of
  // meals, a formula that ends the day before it begins, and one id used twice.
  const refused: [path: string, items: object[]][] = [
    ['med-plans/mira', [{ name: 'Vitamin D' }]],
    ['med-plans/mira', [{ ...medicine, times: ['24:00'] }]],
    ['med-plans/mira', [{ ...medicine, doses: { soon: '1 drop' } }]],
    ['med-plans/mira', [{ ...medicine, sched: { kind: 'hours', every: 5, first: '09:00' } }]],
    ['meal-plans/mira', []],
    ['formula-plans/mira', [{ ...formula, days: 4 }]],
    ['formula-plans/mira', [{ ...formula, sw: null }]],
    ['formula-plans/mira', [{ ...formula, to: '2026-02-28' }]],
    ['formula-plans/mira', [formula, formula]],
  ]
  for (const [path, items] of refused) {
    // Path and items are part of the comparison so that a failure shows which case it was.
    expect([path, items, await send('PUT', path, { items })]).toEqual([path, items, '400 err.invalid'])
  }
  const slots = [{ t: '09:00', ml: 100 }]
  const elsewhere = { slots, milk: null, tz: 'Europe/Atlantis' }
  expect(await send('PUT', 'feed-plans/mira', elsewhere)).toBe('400 err.invalid')
  // An empty list was refused with 400 for Mira, so the 404 shows that the child is looked up
  // before that.
  expect(await send('PUT', 'meal-plans/gone', { items: [] })).toBe('404 err.babyMissing')

  const prn = { name: 'Paracetamol', sched: { kind: 'prn', max: null } }
  // The baseRev equals the rev stored for Mira, so the plan is accepted. Missing doses become null
  // and missing times an empty list.
  expect(await send('PUT', 'med-plans/mira', { items: [medicine, prn], baseRev: 7 })).toEqual({
    babyId: 'mira',
    items: [
      { name: 'Vitamin D', dose: null, times: ['09:00'] },
      { ...prn, dose: null, times: [] },
    ],
    rev: 7,
  })
  // Repeated reasons and dates are dropped, and the dates are put in order.
  expect(await send('PUT', 'formula-plans/mira', { items: [formula] })).toMatchObject({
    items: [{ reasons: ['age'], ok: ['2026-03-02', '2026-03-03'] }],
  })
  const meals = [
    { name: 'Lunch', time: '12:00' },
    { name: 'lunch', time: '13:00' },
  ]
  await send('PUT', 'meal-plans/mira', { items: meals })
  // The two meals differ only in the case of their names, so the first stays. The plan of the
  // child 'gone' has vanished as well, because saving a plan writes back only those of children in
  // the diary.
  expect(await diary.meta('mealPlans')).toEqual([{ babyId: 'mira', items: meals.slice(0, 1) }])
  expect(await send('DELETE', 'meal-plans/mira')).toEqual({ ok: true })
  expect(await diary.meta('mealPlans')).toEqual([])
})

it('counts what a family has left', async () => {
  const count = { id: id(1), at: at('08T08:00'), key: 'diapers', type: 'count', amount: 30 }
  for (const amount of [30, 50]) await send('POST', 'supply-plans/mira', { ...count, amount })
  const tracking = { id: id(2), at: at('08T08:00'), key: 'formula', type: 'tracking', on: true }
  expect(await send('POST', 'supply-plans/mira', tracking)).toBe('400 err.invalid')
  expect(await send('POST', 'supply-plans/otto', count)).toBe('404 err.babyMissing')

  const config = { size: 1, scoopG: 1, scoops: 1, readyMl: 1, remind: false, threshold: 0, enabled: true }
  const configure = { ...count, id: id(3), at: at('08T07:00'), type: 'configure', config }
  // A configure item without its config cannot be read. It is left out, and the rest of the list
  // still counts.
  const broken = { id: id(4), at: at('08T09:00'), key: 'diapers', type: 'configure' }
  await diary.keep({
    rows: new Map([['diapers', new Map([['wet', { id: 'wet', babyId: 'otto', at: at('08T09:00') }]])]]),
    meta: new Map([['supplyPlans', [{ babyId: 'mira', items: [configure, count, broken] }]]]),
  })
  const state = async (path: string) => (await dispatchLocal(path, {}, diary)).json()
  // The stock is in Mira's plan and the diaper is Otto's, yet both see 30 - 1 = 29: children of
  // one family use up the same stock.
  for (const baby of ['mira', 'otto']) {
    expect(await state(`supply-state?baby=${baby}`)).toMatchObject([{ key: 'diapers', amount: 29 }])
  }

  const tin = { key: id(5), at: at('08T07:00') }
  // 3 scoops of 5 g go into 100 ml, so a bottle of 100 ml takes 15 g out of the tin of 400 g and
  // leaves 385.
  const recipe = { ...config, size: 400, scoopG: 5, scoops: 3, readyMl: 100 }
  const items = [
    { ...tin, id: id(6), type: 'configure', config: recipe },
    { ...tin, id: id(7), type: 'buy', size: 400, count: 1 },
  ]
  // The amount 'much' is no number: that bottle takes nothing off the stock and is reported as
  // unknown instead.
  const bottles = [100, 'much'].map((amountMl, index) => {
    const fed = { kind: 'bottle', milk: 'formula', formulaStockId: id(5), at: at('08T08:00') }
    return { id: id(index), babyId: 'mira', ...fed, amountMl }
  })
  await diary.keep({
    rows: new Map([['feedings', new Map(bottles.map((bottle) => [bottle.id, bottle]))]]),
    meta: new Map([['supplyPlans', [{ babyId: 'mira', items }]]]),
  })
  expect(await state('supply-state')).toMatchObject([{ amount: 385, unknown: 1 }])
})
