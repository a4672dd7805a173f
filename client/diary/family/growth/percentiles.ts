/** Where a child's measurement lies among children of the same sex and age. */

import { parseDay } from '../../../core/platform/days'
import { clamp } from '../../../core/platform/numbers'
import { MONTH_MS } from '../../../core/platform/spans'
import { ageBaseDate, type BornChild } from '../../rules/ages'
import { diaryText } from '../../texts'
import { DS_LMS, type Sex, WHO_HEIGHT_MS, WHO_PERCENTILES, WHO_PERCENTILES_FROM_24 } from './tables'

export type Measure = keyof typeof DS_LMS

export const GROWTH_MAX_MONTH = 60
/** From this month on children are measured standing. */
export const LENGTH_TO_HEIGHT_MONTH = 24

export const PERCENTILE_LEVELS = [3, 15, 50, 85, 97]
const PERCENTILE_Z = [-1.880794, -1.036433, 0, 1.036433, 1.880794]

/** The diary keeps grams and millimetres, the tables have kilograms and centimetres. */
export const GROWTH_UNIT_DIVISORS: Readonly<Record<Measure, number>> = {
  weight: 1000,
  height: 10,
  head: 10,
  bmi: 1,
}

/** Months of equal length since the midnight that began a day. */
export const ageMonths = (day: string, at: number | string): number =>
  (new Date(at).getTime() - parseDay(day).getTime()) / MONTH_MS

export const babyAgeMonths = (baby: BornChild, at: number | string): number =>
  ageMonths(ageBaseDate(baby, at), at)

type Row = readonly number[]

/** The row for an age between two rows. */
function between(rows: readonly Row[], index: number): number[] {
  const low = clamp(Math.floor(index), 0, Math.max(0, rows.length - 2))
  const share = index - low
  const [lower = [], upper = lower] = rows.slice(low, low + 2)
  return lower.map((value, column) => value + ((upper[column] ?? value) - value) * share)
}

// ---- The reference of all children, and of those with Down syndrome ----

/** The measurement that lies so many standard deviations from the median. */
export const lmsValue = (l: number, m: number, s: number, z: number): number =>
  Math.abs(l) < 1e-9 ? m * Math.exp(s * z) : m * (1 + l * s * z) ** (1 / l)

export function dsPercentileValues(measure: Measure, sex: Sex, month: number): number[] {
  const rows = DS_LMS[measure][sex]
  const months = rows.map(([at = 0]) => at)
  const asked = clamp(month, months[0] ?? 0, months.at(-1) ?? 0)
  const lower = Math.max(
    0,
    months.findLastIndex((at) => at <= asked),
  )
  const [from = 0, to = from] = months.slice(lower, lower + 2)
  const [, l = 0, m = 0, s = 0] = between(
    rows.slice(lower, lower + 2),
    to === from ? 0 : (asked - from) / (to - from),
  )
  return PERCENTILE_Z.map((z) => lmsValue(l, m, s, z))
}

function whoPercentileValues(measure: Measure, sex: Sex, month: number): number[] {
  const asked = clamp(month, 0, GROWTH_MAX_MONTH)
  if ((measure === 'height' || measure === 'bmi') && asked >= LENGTH_TO_HEIGHT_MONTH) {
    return between(WHO_PERCENTILES_FROM_24[measure][sex], asked - LENGTH_TO_HEIGHT_MONTH)
  }
  return between(WHO_PERCENTILES[measure][sex], asked)
}

/** From which age there is something to compare with. */
export const standardStartMonth = (measure: Measure, isDs: boolean): number =>
  isDs ? (DS_LMS[measure].m[0]?.[0] ?? 0) : 0

/** What the 3rd, 15th, 50th, 85th and 97th of a hundred children of this age measure. */
export const referenceValues = (measure: Measure, sex: Sex, month: number, isDs = false): number[] =>
  isDs ? dsPercentileValues(measure, sex, month) : whoPercentileValues(measure, sex, month)

/** A whole percentile from 3 to 97; nothing for what lies outside. */
export function percentileOf(
  measure: Measure,
  sex: Sex,
  month: number,
  stored: number,
  isDs = false,
): number | undefined {
  if (!(month >= standardStartMonth(measure, isDs))) return undefined
  const value = stored / GROWTH_UNIT_DIVISORS[measure]
  const bounds = referenceValues(measure, sex, month, isDs)
  const above = bounds.findIndex((bound) => value <= bound)
  const high = bounds[above]
  const low = bounds[above - 1] ?? high
  if (high === undefined || low === undefined || value < low) return undefined
  const [from = 3, to = from] = PERCENTILE_LEVELS.slice(Math.max(0, above - 1), above + 1)
  const share = high === low ? 0 : (value - low) / (high - low)
  return Math.round(from + (to - from) * share)
}

export function percentileText(
  lang: string,
  measure: Measure,
  sex: Sex,
  month: number,
  stored: number,
  isDs = false,
): string {
  const family = isDs ? 'ds' : 'who'
  if (month > GROWTH_MAX_MONTH) return diaryText(lang, `${family}.overAge`)
  if (!(month >= standardStartMonth(measure, isDs))) return ''
  const p = percentileOf(measure, sex, month, stored, isDs)
  if (p !== undefined) return diaryText(lang, `${family}.percentile`, { p })
  const [least = 0] = referenceValues(measure, sex, month, isDs)
  const isBelow = stored / GROWTH_UNIT_DIVISORS[measure] < least
  return diaryText(lang, isBelow ? `${family}.below` : `${family}.above`)
}

// ---- How far a height is from the median ----

/** The median height of an age, in cm, and how much heights differ. */
export function heightMS(sex: Sex, month: number): { m: number; s: number } {
  const asked = clamp(month, 0, GROWTH_MAX_MONTH)
  const isLying = asked < LENGTH_TO_HEIGHT_MONTH
  const rows = WHO_HEIGHT_MS[isLying ? 'length' : 'height'][sex]
  const [m = 0, s = 0] = between(rows, isLying ? asked : asked - LENGTH_TO_HEIGHT_MONTH)
  return { m, s }
}

export function heightZ(sex: Sex, month: number, mm: number): number {
  const { m, s } = heightMS(sex, month)
  return (mm / 10 / m - 1) / s
}

export function heightAtZ(sex: Sex, month: number, z: number): number {
  const { m, s } = heightMS(sex, month)
  return m * (1 + s * z) * 10
}

export function heightSd(sex: Sex, month: number): number {
  const { m, s } = heightMS(sex, month)
  return m * s * 10
}
