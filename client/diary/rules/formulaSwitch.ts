/** A baby's formulas, one after the other, and how it is moved from one to the next. */

import { addDays, dayCount } from './calendar'
import { type Feeding, instantOf } from './records'
import { zonedDayKey } from './zoneTime'

/** How a switch is made, and how many days it may take. */
export const SWITCH_DAYS = {
  now: { min: 0, max: 0 },
  half: { min: 1, max: 3 },
  gradual: { min: 6, max: 6 },
  doctor: { min: 1, max: 28 },
}
export const FORMULA_VERDICTS = ['ok', 'bad', 'unsure'] as const
/** Why a formula was changed. */
export const FORMULA_REASONS = [
  'constipation',
  'diarrhea',
  'spitUp',
  'colic',
  'rash',
  'refuses',
  'doctor',
  'age',
  'gone',
  'price',
] as const

/** For so long after a switch, the family watches how the baby takes it. */
const WATCH_DAYS = 7
const HALF = 50
/** Percent of the new formula on each day. */
const GRADUAL = [25, 25, 50, 50, 75, 75]

export type PlannedFormula = {
  id: string
  /** Its stock; the item's own id when absent. */
  stockId?: string
  name?: string
  /** The first day on it, and the last. */
  from: string
  to?: string | null
  sw?: keyof typeof SWITCH_DAYS | null
  days?: number
  verdict?: (typeof FORMULA_VERDICTS)[number] | null
  reasons?: (typeof FORMULA_REASONS)[number][]
  /** The days that went well. */
  ok?: string[]
}

export const stockKey = ({ stockId, id }: Pick<PlannedFormula, 'stockId' | 'id'>): string => stockId || id

/** Which day of the switch it is, and how much of a bottle is the new formula, if that is known. */
export function switchDay(
  { sw, from, days = 0 }: PlannedFormula,
  day: string,
): { n: number; of: number; share: number | null } | null {
  const n = dayCount(from, day)
  if (!sw || !(n >= 1 && n <= days)) return null
  const share = sw === 'half' ? HALF : sw === 'gradual' ? GRADUAL[n - 1] : undefined
  return { n, of: days, share: share ?? null }
}

/** The last day on which the family watches. */
export const switchEndDay = ({ from, days = 0 }: PlannedFormula): string =>
  addDays(from, days + WATCH_DAYS - 1)

/** How much of a bottle came from which stock; null when nobody knows. */
export type FormulaShare = { key: string; share: number | null }

export function formulaShares(
  { at, formulaStockId }: Pick<Feeding, 'at' | 'formulaStockId'>,
  plan: readonly PlannedFormula[],
  zone?: string | null,
): FormulaShare[] {
  const day = zonedDayKey(instantOf(at), zone)
  const current = newest(
    plan.filter(
      (item) =>
        item.from <= day &&
        (!item.to || item.to >= day) &&
        (!formulaStockId || [stockKey(item), item.id].includes(formulaStockId)),
    ),
  )
  if (!current) return formulaStockId ? [{ key: formulaStockId, share: 1 }] : []
  const key = stockKey(current)
  const today = switchDay(current, day)
  if (!today) return [{ key, share: 1 }]

  const before = newest(
    plan.filter((item) => item !== current && item.from <= current.from && item.to && item.to >= day),
  )
  const beforeKey = before && stockKey(before)
  if (beforeKey === key) return [{ key, share: 1 }]
  if (!beforeKey) return [{ key, share: null }]
  const share = today.share === null ? null : today.share / 100
  return [
    { key, share },
    { key: beforeKey, share: share === null ? null : 1 - share },
  ]
}

/** The last to begin; of several, one that is still in use. */
const newest = (items: PlannedFormula[]): PlannedFormula | undefined =>
  items.reduce<PlannedFormula | undefined>((best, item) => {
    if (!best || item.from > best.from) return item
    return item.from === best.from && best.to && !item.to ? item : best
  }, undefined)
