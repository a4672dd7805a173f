/**
 * How many diapers and how much formula a family has left: everything that happened to a stock is played
 * again, together with what the baby's bottles and diapers took from it.
 */

import type { SupplyConfig, SupplyItem } from '../schemas/supplies'
import { isDiaperUse } from './diapers'
import { type FormulaShare, formulaShares, type PlannedFormula } from './formulaSwitch'
import { byText, type Diaper, type Feeding, instantOf } from './records'
import { type Forecast, supplyForecast, type Usage } from './supplyForecast'
import { DIAPERS, isTracking } from './supplyPlans'

/** Until a family says what its tin says. The scoops count tins; they are no recipe. */
export const SUPPLY_DEFAULTS: SupplyConfig = {
  size: 400,
  scoopG: 4.5,
  scoops: 3,
  readyMl: 100,
  remind: false,
  threshold: 0,
  enabled: true,
}

type Tin = { id: string; number: number; size: number; left: number; opened: boolean; discarded: boolean }

export type Stock = {
  /** `diapers`, or the formula's own key. */
  key: string
  name?: string
  config: SupplyConfig
  /** Whether the family has told how its formula is made; of diapers nobody asks. */
  recipeKnown?: boolean
  jars: Tin[]
  /** Diapers, or grams. */
  amount: number
  /** What was used beyond the stock. */
  missing: number
  /** Bottles that couldn't be counted, and why the last of them couldn't. */
  unknown: number
  unknownReason?: 'transition' | 'recipe'
  /** Diapers when they were last counted or bought. */
  reference?: number
  /** The item that last filled it up. */
  episode: string
  started: boolean
  low: boolean
}

export type SupplyEntry = Stock & Forecast

type Diary = {
  items: readonly SupplyItem[]
  feedings: readonly Feeding[]
  diapers: readonly Diaper[]
  /** The baby's formulas. */
  plan?: readonly PlannedFormula[]
  now?: number
  /** Whether formula is counted when nobody ever switched that. */
  isTracked?: boolean
  /** The zone whose days the formulas change on; UTC when unknown. */
  zone?: string | null
}

/** Grams are kept to four places, so that a sum of many bottles stays exact. */
export const round4 = (value: number): number => Math.round(value * 10_000) / 10_000

type Recipe = Pick<SupplyConfig, 'scoopG' | 'scoops' | 'readyMl'>
const exactGrams = (ml: number, { scoopG, scoops, readyMl }: Recipe) => (ml * scoopG * scoops) / readyMl
export const powderGrams = (ml: number, recipe: Recipe): number => round4(exactGrams(ml, recipe))

export const tinsLeft = ({ jars }: Pick<Stock, 'jars'>): Tin[] =>
  jars.filter(({ left, discarded }) => left > 0 && !discarded)
export const unopenedTins = (stock: Pick<Stock, 'jars'>): Tin[] =>
  tinsLeft(stock).filter(({ opened }) => !opened)

/** The stocks, in the order in which the family began them. */
export function supplyLedger(diary: Diary): SupplyEntry[] {
  const { plan = [], now = Date.now(), zone } = diary
  const known = <Row extends { id?: string; at?: string | null }>(rows: readonly Row[]) =>
    oncePerId(rows)
      .map((row) => ({ row, at: instantOf(row.at) }))
      .filter(({ at }) => at <= now)
  const items = known(diary.items)
  const voided = voidedIds(items.map(({ row }) => row))
  const valid = items.filter(({ row }) => !voided.has(row.id))
  const diapers = known(diary.diapers)
  const bottles = known(diary.feedings)
    .filter(({ row }) => row.kind !== 'breast' && row.milk !== 'breast')
    .map((bottle) => ({ ...bottle, shares: formulaShares(bottle.row, plan, zone) }))

  const stocks = new Map<string, Stock>()
  const switches = items.flatMap(({ row, at }) => (isTracking(row) ? [{ row, at }] : [])).sort(byTime)
  let isTracked = switches[0] ? !switches[0].row.on : (diary.isTracked ?? true)
  const events = [
    ...valid.map(({ row, at }) => ({
      row,
      at,
      rank: RANKS.get(row.type) ?? OTHER_ITEM,
      happen() {
        if (isTracking(row)) isTracked = row.on
        else applyItem(stocks, row)
      },
    })),
    ...diapers.map(({ row, at }) => ({ row, at, rank: USE, happen: () => useDiaper(stocks, row) })),
    ...bottles.map(({ row, at, shares }) => ({
      row,
      at,
      rank: USE,
      happen: () => isTracked && useFormula(stocks, row, shares),
    })),
  ]
  for (const { happen } of events.sort(byTime)) happen()

  return [...stocks.values()].map((stock) => {
    const entry = closed(stock, isTracked)
    const usage = stock.key === DIAPERS ? diapers.map(diaperUsage) : bottles.flatMap(bottleUsage(entry))
    return { ...entry, ...supplyForecast(entry, { usage, items: valid, plan, now, zone }) }
  })
}

/** A later row replaces an earlier one with its id. */
function oncePerId<Row extends { id?: string }>(rows: readonly Row[]): Row[] {
  return [...new Map(rows.map((row) => [row.id ?? row, row])).values()]
}

function voidedIds(items: SupplyItem[]): Set<string> {
  const byId = new Map(items.map((item) => [item.id, item]))
  const targets = items.flatMap((item) => {
    const target = item.type === 'void' ? byId.get(item.target) : undefined
    return target && target.type !== 'void' && target.key === item.key ? [target.id] : []
  })
  return new Set(targets)
}

/** At one moment a stock is set up first, then filled, then changed, then used. */
const RANKS = new Map<string, number>([
  ['configure', 0],
  ['product', 0],
  ['buy', 1],
])
const OTHER_ITEM = 2
const USE = 3

type Event = { row: { id?: string; at?: string | null }; at: number; rank?: number }

const byTime = (one: Event, other: Event): number =>
  one.at - other.at ||
  (one.rank ?? 0) - (other.rank ?? 0) ||
  byText(one.row.at ?? '', other.row.at ?? '') ||
  byText(one.row.id ?? '', other.row.id ?? '')

// ---- What happens to a stock ----

const begun = ({ id, key }: SupplyItem, config: SupplyConfig): Stock => ({
  key,
  config,
  jars: [],
  amount: 0,
  missing: 0,
  unknown: 0,
  episode: id,
  started: false,
  low: false,
})

function applyItem(stocks: Map<string, Stock>, item: SupplyItem): void {
  const stock = stocks.get(item.key)
  if (item.type === 'product') {
    if (stock) stock.name = item.name
    else stocks.set(item.key, { ...begun(item, SUPPLY_DEFAULTS), name: item.name, recipeKnown: false })
  } else if (item.type === 'configure') {
    if (stock) Object.assign(stock, { config: item.config, recipeKnown: true })
    else stocks.set(item.key, begun(item, item.config))
  } else if (stock) {
    changeStock(stock, item)
  }
}

const ALL_KNOWN = { missing: 0, unknown: 0, unknownReason: undefined }

function changeStock(stock: Stock, item: SupplyItem): void {
  const filledUp = { started: true, episode: item.id }
  switch (item.type) {
    case 'count':
      Object.assign(stock, { ...filledUp, ...ALL_KNOWN, amount: item.amount, reference: item.amount })
      break
    case 'add': {
      const amount = stock.amount + item.amount
      Object.assign(stock, { ...filledUp, amount, reference: Math.max(0, amount) })
      break
    }
    case 'buy': {
      const { id, size, count } = item
      for (let index = 0; index < count; index++) {
        const number = stock.jars.length + 1
        stock.jars.push({ id: `${id}:${index}`, number, size, left: size, opened: false, discarded: false })
      }
      Object.assign(stock, filledUp)
      break
    }
    case 'adjust':
    case 'open':
    case 'discard':
      changeTin(stock, item)
  }
}

function changeTin(stock: Stock, item: Extract<SupplyItem, { jarId: string }>): void {
  const tin = stock.jars.find(({ id, discarded }) => id === item.jarId && !discarded)
  if (!tin) return
  if (item.type === 'discard') {
    Object.assign(tin, { discarded: true, left: 0 })
  } else if (item.type === 'adjust') {
    tin.left = Math.min(item.amount, tin.size)
    Object.assign(stock, ALL_KNOWN)
  } else if (!tinsLeft(stock).some(({ opened }) => opened)) {
    // One tin is open at a time.
    tin.opened = true
  }
}

function useDiaper(stocks: Map<string, Stock>, diaper: Diaper): void {
  const stock = stocks.get(DIAPERS)
  if (stock?.started && stock.config.enabled && isDiaperUse(diaper)) stock.amount -= 1
}

function useFormula(stocks: Map<string, Stock>, bottle: Feeding, shares: FormulaShare[]): void {
  for (const { key, share } of shares) {
    const stock = stocks.get(key)
    if (!stock?.started || key === DIAPERS) continue
    if (share === null || stock.recipeKnown === false) {
      stock.unknown += 1
      stock.unknownReason = share === null ? 'transition' : 'recipe'
      continue
    }
    if (!isCertain(bottle)) stock.unknown += 1
    if (isMilkKnown(bottle)) takePowder(stock, round4(powderGrams(madeMl(bottle), stock.config) * share))
  }
}

const isMilkKnown = ({ milk, formulaStockId }: Feeding) => milk === 'formula' || Boolean(formulaStockId)
const isCertain = (bottle: Feeding) => isMilkKnown(bottle) && bottle.amountMl != null
/** What the baby drank, and what was left in the bottle. */
const madeMl = ({ amountMl, formulaWasteMl }: Feeding) =>
  Math.max(0, amountMl ?? 0) + Math.max(0, formulaWasteMl ?? 0)

/** From the open tins first, then from the oldest. */
function takePowder(stock: Stock, grams: number): void {
  const tins = tinsLeft(stock).sort((a, b) => Number(b.opened) - Number(a.opened) || a.number - b.number)
  let needed = grams
  for (const tin of tins) {
    if (needed <= 0) return
    const taken = Math.min(tin.left, needed)
    tin.opened = true
    tin.left = round4(tin.left - taken)
    needed = round4(needed - taken)
  }
  stock.missing = round4(stock.missing + needed)
}

// ---- What is left ----

function closed(stock: Stock, isTracked: boolean): Stock {
  const isDiapers = stock.key === DIAPERS
  const grams = round4(tinsLeft(stock).reduce((sum, { left }) => sum + left, 0))
  const { config, started } = stock
  const entry = isDiapers
    ? { ...stock, missing: Math.max(0, -stock.amount), amount: Math.max(0, stock.amount) }
    : { ...stock, amount: grams, config: { ...config, enabled: isTracked } }
  const rest = isDiapers ? entry.amount : unopenedTins(stock).length
  return { ...entry, low: started && entry.config.enabled && config.remind && rest <= config.threshold }
}

const diaperUsage = ({ row, at }: { row: Diaper; at: number }): Usage => ({
  at,
  worth: isDiaperUse(row) ? 1 : 0,
  isCertain: true,
})

/** Only bottles that were wholly of this formula tell how much a day takes. */
const bottleUsage =
  ({ key, config }: Stock) =>
  ({ row, at, shares }: { row: Feeding; at: number; shares: FormulaShare[] }): Usage[] =>
    shares.some((one) => one.key === key && one.share === 1)
      ? [{ at, worth: exactGrams(madeMl(row), config), isCertain: isCertain(row) }]
      : []
