/** For how many days a stock will last, or why nobody can tell. */

import { DAY_MS } from '../../core/platform/spans'
import type { SupplyItem } from '../schemas/supplies'
import { type PlannedFormula, stockKey, switchDay } from './formulaSwitch'
import { DIAPERS, isTracking } from './supplyPlans'
import { zonedDayKey } from './zoneTime'

/**
 * Fewer full days than this give no forecast; usage older than `MOST_DAYS` has no say in the
 * average.
 */
const LEAST_DAYS = 3
const MOST_DAYS = 7

export type Forecast =
  | { forecast: { perDay: number; sampleDays: number; days: number }; forecastReason?: undefined }
  | {
      forecast?: undefined
      forecastReason: 'paused' | 'history' | 'uncertain' | 'inactive' | 'gaps' | 'transition'
      /** The day of a switch between two formulas. */
      transition?: { n: number; of: number }
    }

/**
 * Only the fields read here, so nothing has to be imported from `supplies.ts`, which itself
 * imports this module.
 */
type Stock = {
  key: string
  config: { enabled: boolean }
  amount: number
  missing: number
  unknown: number
  recipeKnown?: boolean
  started: boolean
}

/** What one bottle or diaper took from the stock. */
export type Usage = { at: number; worth: number; isCertain: boolean }

type Past = {
  usage: readonly Usage[]
  /** What happened to all stocks, but for what was taken back. */
  items: readonly { row: SupplyItem; at: number }[]
  plan: readonly PlannedFormula[]
  now: number
  zone?: string | null
}

/**
 * The first reason that applies wins, so the order matters: an empty stock says `history` even if
 * some powder is missing. Only formula has a plan and a switch to doubt.
 */
export function supplyForecast(stock: Stock, past: Past): Forecast {
  if (!stock.config.enabled) return { forecastReason: 'paused' }
  if (!stock.started || stock.amount === 0) return { forecastReason: 'history' }
  if (stock.unknown > 0 || stock.missing > 0 || stock.recipeKnown === false) {
    return { forecastReason: 'uncertain' }
  }
  return (stock.key === DIAPERS ? undefined : formulaDoubt(stock, past)) ?? usualDays(stock.amount, past)
}

/**
 * Undefined means that nothing speaks against a forecast.
 */
function formulaDoubt({ key }: Stock, { items, plan, now, zone }: Past): Forecast | undefined {
  const today = zonedDayKey(now, zone)
  const own = plan.filter((item) => stockKey(item) === key)
  // A formula with an end date is never in use here, and of several open ones the last in the plan
  // wins.
  const inUse = own.findLast(({ from, to }) => !to && from <= today)
  if (!inUse) return { forecastReason: own.length > 0 ? 'inactive' : 'history' }
  const day = switchDay(inUse, today)
  if (day) return { forecastReason: 'transition', transition: { n: day.n, of: day.of } }

  // While nobody counted, the tins went on being used.
  const switchedAt = (on: boolean) =>
    Math.max(...items.flatMap(({ row, at }) => (isTracking(row) && row.on === on ? at : [])))
  // Without such a switch this is minus infinity, which `isFinite` below reads as never switched
  // off.
  const [offAt, onAt] = [switchedAt(false), switchedAt(true)]
  // A tin weighed between off and on isn't enough; it must happen at or after the later of the
  // two.
  const isRecounted = items.some(
    ({ row, at }) => row.key === key && ['adjust', 'count'].includes(row.type) && at >= Math.max(offAt, onAt),
  )
  return Number.isFinite(offAt) && !isRecounted ? { forecastReason: 'uncertain' } : undefined
}

/** By the last days, counted back from now; each must have its entries. */
function usualDays(amount: number, { usage, now }: Past): Forecast {
  // Starting from `now` gives zero days when there is no usage. Part of a day is dropped: 51 hours
  // make two days.
  const earliest = usage.reduce((first, { at }) => Math.min(first, at), now)
  const sampleDays = Math.min(MOST_DAYS, Math.floor((now - earliest) / DAY_MS))
  if (sampleDays < LEAST_DAYS) return { forecastReason: 'history' }
  let total = 0
  for (let day = 0; day < sampleDays; day++) {
    // Windows of 24 hours end at `now`, not at midnight. The start belongs to a window and the end
    // doesn't, so no entry counts twice.
    const [from, to] = [now - (day + 1) * DAY_MS, now - day * DAY_MS]
    const ofDay = usage.filter(({ at }) => at >= from && at < to)
    // An entry worth nothing still fills its day.
    if (ofDay.length === 0) return { forecastReason: 'gaps' }
    if (ofDay.some(({ isCertain }) => !isCertain)) return { forecastReason: 'uncertain' }
    total += ofDay.reduce((sum, { worth }) => sum + worth, 0)
  }
  const perDay = total / sampleDays
  // Days whose entries took nothing add up to zero, and dividing by that would give no usable
  // number of days.
  return total > 0
    ? { forecast: { perDay, sampleDays, days: amount / perDay } }
    : { forecastReason: 'history' }
}
