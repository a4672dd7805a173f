/*
 * Plays small made-up diaries through the ledger and compares what is left in each stock and what
 * the forecast says. The helpers build stock items, bottles and diapers at hours counted from one
 * fixed UTC start, and `ledger` hands them over with a fixed `now`, so results don't depend on the
 * real clock or zone. Items from `happens` take up the first minutes, which puts set-up and
 * purchases before the bottles. The last test leaves the ledger aside and checks how items are
 * shared among the babies of a family.
 */
import { describe, expect, test } from 'vitest'
import { HOUR_MS } from '../../core/platform/spans'
import type { SupplyItem } from '../schemas/supplies'
import { formulaShares, type PlannedFormula, switchDay, switchEndDay } from './formulaSwitch'
import type { Diaper, Feeding } from './records'
import { powderGrams, SUPPLY_DEFAULTS, supplyLedger } from './supplies'
import { latestTrackingOn, ledgerItemsFor, spreadTracking } from './supplyPlans'

const DAY = 24
const START = Date.parse('2026-03-01T00:00:00Z')
/**
 * Fractions of an hour work too: `index / 60` in `happens` gives whole minutes.
 */
const at = (hour: number) => new Date(START + hour * HOUR_MS).toISOString()

/**
 * The conditional type goes through the union one item type at a time. A plain `Omit` on the whole
 * union would keep only the fields that all items have in common.
 */
type Fields<Item> = Item extends SupplyItem ? Omit<Item, 'id' | 'at'> & { id?: string } : never
/** What happens to the stocks, an hour after each other. */
const happens = (...items: Fields<SupplyItem>[]): SupplyItem[] =>
  items.map((item, index) => ({ id: `i${index}`, at: at(index / 60), ...item }))

/**
 * The id comes from the hour, so two bottles of one hour count as one row unless `fields` gives
 * another id. `fields` is spread last and can override anything, even the time.
 */
const bottle = (hour: number, amountMl: number | null = 100, fields: Feeding = {}): Feeding => ({
  id: `b${hour}`,
  kind: 'bottle',
  milk: 'formula',
  at: at(hour),
  amountMl,
  ...fields,
})
const diaper = (hour: number, fields: Diaper = {}): Diaper => ({ id: `d${hour}`, at: at(hour), ...fields })
/**
 * The end is left out: from 1 to 192 in steps of 4 gives 48 hours, 1 to 189.
 */
const hours = (from: number, to: number, step = 4) =>
  Array.from({ length: Math.ceil((to - from) / step) }, (_, index) => from + index * step)

const old: PlannedFormula = { id: 'old', from: '2026-01-01', to: '2026-03-06' }
const gradual: PlannedFormula = { id: 'new', from: '2026-03-01', sw: 'gradual', days: 6 }
const alone: PlannedFormula = { id: 'new', from: '2026-01-01' }

/**
 * `as const` keeps `type` a literal, without which these objects wouldn't fit the union of items.
 */
const configure = (key: string) => ({ key, type: 'configure' as const, config: SUPPLY_DEFAULTS })
const buy = (key: string, count = 2) => ({ key, type: 'buy' as const, size: 400, count })
const tracking = (on: boolean) => ({ key: 'formula', type: 'tracking' as const, on })
const count = (amount: number) => ({ key: 'diapers', type: 'count' as const, amount })

/**
 * `now` is midnight UTC after `day` full days, so with the default a bottle of hour 30 still lies
 * in the future.
 */
const ledger = (
  items: SupplyItem[],
  {
    feedings = [],
    diapers = [],
    plan = [alone],
    day = 1,
  }: Partial<Parameters<typeof supplyLedger>[0]> & { day?: number },
) => supplyLedger({ items, feedings, diapers, plan, now: START + day * DAY * HOUR_MS, zone: 'UTC' })

describe('formula', () => {
  const tins = happens(configure('new'), buy('new'))

  // By the defaults 100 ml take 4.5 × 3 = 13.5 g, so 120 ml take 16.2 g and leave 383.8 g of the
  // 400. The first use also opens the tin.
  test('a bottle takes its powder from the open tin', () => {
    expect(powderGrams(150, SUPPLY_DEFAULTS)).toBe(20.25)
    const [stock] = ledger(tins, { feedings: [bottle(2, 120)] })
    expect(stock?.amount).toBe(783.8)
    expect(stock?.jars.map(({ left, opened }) => [left, opened])).toEqual([
      [383.8, true],
      [400, false],
    ])
  })

  // 3,000 ml need 405 g and the only tin holds 400. An empty stock is reported as `history`,
  // although the missing 5 g alone would make it `uncertain`.
  test('powder that no tin had is missing, not less than nothing', () => {
    const [stock] = ledger(happens(configure('new'), buy('new', 1)), { feedings: [bottle(2, 3_000)] })
    expect([stock?.amount, stock?.missing, stock?.forecastReason]).toEqual([0, 5, 'history'])
  })

  test('one tin is open at a time', () => {
    // Jar ids are the id of the purchase and an index from 0; `i1` is the second item of
    // `happens`.
    const open = (tin: number) => ({ key: 'new', type: 'open' as const, jarId: `i1:${tin}` })
    const items = happens(configure('new'), buy('new'), open(1), open(0))
    const [stock] = ledger(items, { feedings: [bottle(2, 3_000)] })
    // The second opening is ignored while tin 1 is open. Tin 1 gives its 400 g first, and the last
    // 5 g come from tin 0.
    expect(stock?.jars.map(({ left }) => left)).toEqual([395, 0])
  })

  // Counting stops at minute 3, before the bottle of hour 2.
  const switched = happens(configure('new'), buy('new'), tracking(true), tracking(false))
  test.each<[why: string, feedings: Feeding[], items: SupplyItem[]]>([
    ['breast milk', [bottle(2, 100, { milk: 'breast' }), bottle(3, 100, { kind: 'breast' })], tins],
    ['a bottle that nobody counts', [bottle(2)], switched],
    ['a bottle of tomorrow', [bottle(30)], tins],
    ['a bottle without a time', [bottle(2, 100, { at: null })], tins],
  ])('%s takes nothing', (_, feedings, items) => {
    expect(ledger(items, { feedings })[0]).toMatchObject({ amount: 800, missing: 0, unknown: 0 })
  })

  // A void works only if its key is that of its target, so the one for `diapers` leaves both tins
  // in place.
  test('a purchase that was taken back was never made', () => {
    const back = (key: string) => ({ key, type: 'void' as const, target: 'i1' })
    expect(ledger(happens(configure('new'), buy('new'), back('new')), {})[0]?.jars).toEqual([])
    expect(ledger(happens(configure('new'), buy('new'), back('diapers')), {})[0]?.jars).toHaveLength(2)
  })
})

describe('a switch between two formulas', () => {
  // A bottle of 100 ml takes 13.5 g, of which the new formula gets 25, 50 and 75 percent. Hour
  // `day * DAY - 1` is 23:00 of that day, just inside it.
  test.each([
    [1, 3.375, 10.125],
    [3, 6.75, 6.75],
    [6, 10.125, 3.375],
  ])('on day %d a bottle takes %d g of the new one', (day, ofNew, ofOld) => {
    const items = happens(configure('new'), buy('new', 1), configure('old'), buy('old', 1))
    const stocks = ledger(items, { feedings: [bottle(day * DAY - 1)], plan: [old, gradual], day })
    // Stocks come in the order in which they were set up, the new formula first.
    expect(stocks.map(({ amount }) => amount)).toEqual([400 - ofNew, 400 - ofOld])
  })

  test('nobody counts what a doctor mixes, until the tin is looked at', () => {
    const plan: PlannedFormula[] = [{ ...gradual, sw: 'doctor', days: 2 }]
    const items = happens(configure('new'), buy('new', 1))
    const [stock] = ledger(items, { feedings: [bottle(2)], plan, day: 4 })
    expect(stock).toMatchObject({ unknown: 1, unknownReason: 'transition', forecastReason: 'uncertain' })
    // Weighing a tin clears the unknown bottle. The reason then becomes `history`, because a
    // bottle from the switch isn't wholly of this formula and so gives no usage to forecast from.
    const look: SupplyItem = { id: 'a', at: at(50), key: 'new', type: 'adjust', jarId: 'i1:0', amount: 300 }
    const [seen] = ledger([...items, look], { feedings: [bottle(2)], plan, day: 4 })
    expect(seen).toMatchObject({ amount: 300, unknown: 0, forecastReason: 'history' })
  })

  // The sixth and last mixed day is March 6; the end day comes seven days later.
  test('has its days, and some to watch the baby', () => {
    const shares = ['2026-03-01', '2026-03-03', '2026-03-06', '2026-03-07'].map(
      (day) => switchDay(gradual, day)?.share,
    )
    expect(shares).toEqual([25, 50, 75, undefined])
    expect(switchEndDay(gradual)).toBe('2026-03-13')
  })

  // The named formula needn't be in the plan.
  test('a bottle that names its formula is all of that', () => {
    const named = bottle(2, 100, { formulaStockId: 'other' })
    expect(formulaShares(named, [old, gradual], 'UTC')).toEqual([{ key: 'other', share: 1 }])
  })
})

describe('diapers', () => {
  // The potty entry takes no diaper, which leaves 47. In the second row both entries of hour 4
  // share an id and count once, so four are used of two.
  test.each([
    [50, [diaper(1), diaper(2), diaper(3), diaper(4, { potty: true })], 47, 0],
    [2, [diaper(1), diaper(2), diaper(3), diaper(4), diaper(4)], 0, 2],
  ])('of %d counted, some are left', (counted, diapers, amount, missing) => {
    const config = { ...SUPPLY_DEFAULTS, remind: true, threshold: 10 }
    const items = happens({ key: 'diapers', type: 'configure', config }, count(counted))
    expect(ledger(items, { diapers })[0]).toMatchObject({ amount, missing, low: amount <= 10 })
  })
})

describe('how long it lasts', () => {
  const tins = happens(configure('new'), buy('new'))
  const forecast = (feedings: Feeding[], items = tins, plan = [alone]) => {
    // The feedings go in backwards to show that their order doesn't matter.
    const [stock] = ledger(items, { feedings: feedings.toReversed(), plan, day: 8 })
    return stock?.forecastReason ?? stock?.forecast
  }
  // 48 bottles of 6.75 g, six in each 24 hours.
  const week = hours(1, 8 * DAY).map((hour) => bottle(hour, 50))
  // Off at 21:30 UTC and on again at 22:00 UTC. No bottle falls in between, so the grams stay the
  // same and only the forecast is in doubt.
  const switches: SupplyItem[] = [false, true].map((on, index) => ({
    id: `t${index}`,
    // The later one sorts first as a text.
    at: on ? '2026-03-02T01:00:00+03:00' : '2026-03-01T21:30:00Z',
    key: 'formula',
    type: 'tracking',
    on,
  }))
  // Comes after counting was switched on again, which lifts that doubt.
  const look: SupplyItem = { id: 'a', at: at(30), key: 'new', type: 'adjust', jarId: 'i1:0', amount: 400 }

  // The last 13 bottles span 51 hours, two full days. Dropping indexes 24 to 29 empties exactly
  // the window from hour 96 to 120. A plan with an end date counts as inactive even before that
  // date.
  test.each<[why: string, found: unknown, expected: unknown]>([
    ['two days are too few', forecast(week.slice(-13)), 'history'],
    ['a day without a bottle', forecast(week.filter((_, index) => index < 24 || index > 29)), 'gaps'],
    ['a bottle without an amount', forecast([...week, bottle(100, null)]), 'uncertain'],
    ['nobody drinks it any more', forecast(week, tins, [{ ...alone, to: '2026-03-20' }]), 'inactive'],
    ['it wasn’t counted for a while', forecast(week, [...tins, ...switches]), 'uncertain'],
  ])('nobody can tell: %s', (_, found, expected) => expect(found).toBe(expected))

  test('by the bottles of a week', () => {
    // Six bottles of 50 ml a day; 48 were drunk.
    const days = (800 - 48 * 6.75) / 40.5
    // Seven full days fit between hour 1 and hour 192, and their 42 bottles make 283.5 g.
    expect(forecast(week)).toEqual({ perDay: 40.5, sampleDays: 7, days: expect.closeTo(days) })
    // Only the daily use is compared, since the weighing at hour 30 fills the tin up again and
    // changes the days left.
    expect(forecast(week, [...tins, ...switches, look])).toMatchObject({ perDay: 40.5 })
  })
})

test('the formula switch and the diapers belong to the whole family', () => {
  const [on, off] = happens(tracking(true), tracking(false))
  const [own, others] = happens(buy('new'), count(5)).map((item) => ({ ...item, id: `x${item.id}` }))
  // Narrows the types for the lines below and stops the test if an item is absent.
  if (on?.type !== 'tracking' || off?.type !== 'tracking' || !own || !others) throw new Error('no items')
  const plans = [
    { babyId: 'ann', items: [own, on] },
    { babyId: 'gone', items: [] },
  ]
  // `ben` had no plan and starts with the switch that `ann` already had; `gone` isn't among the
  // babies and drops out.
  const spread = spreadTracking(plans, ['ben', 'ann'], off)
  expect(spread).toEqual([
    { babyId: 'ann', items: [own, on, off] },
    { babyId: 'ben', items: [on, off] },
  ])
  expect([latestTrackingOn(spread, true), latestTrackingOn([], true)]).toEqual([false, true])
  // The diaper count comes over from `ben`, and the purchase that both lists hold appears once.
  expect(ledgerItemsFor([{ babyId: 'ben', items: [others, own] }, ...plans], 'ann')).toEqual([
    others,
    own,
    on,
  ])
})
