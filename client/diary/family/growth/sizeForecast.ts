/** Which clothing size fits a child now, and from which day it will need each of the next ones. */

import { clamp } from '../../../core/platform/numbers'
import { DAY_MS, MONTH_MS } from '../../../core/platform/spans'
import { safeGet } from '../../../core/platform/storage'
import { ageBaseDate, type BornChild } from '../../rules/ages'
import { median } from '../../rules/estimates'
import { inOrder, instantOf, type Weight } from '../../rules/records'
import { SIZE_CHARTS, SIZE_OFFSET_RANGE, type SizeChart, sizeIndex } from '../../rules/sizes'
import { ageMonths, babyAgeMonths, GROWTH_MAX_MONTH, heightAtZ, heightSd, heightZ } from './percentiles'
import type { Sex } from './tables'

type ChartName = keyof typeof SIZE_CHARTS

type Child = BornChild & {
  sex: Sex
  outfit?: { sizeOffset?: number; sizeMinMm?: number; sizeMinAt?: string } | null
}

type SizeStep = {
  label: string
  /** The day from which the size is needed; none for the one to wear now. */
  from: Date | null
  early: Date | null
  late: Date | null
  /** Too far ahead to be sure. */
  rough: boolean
}

export type SizeForecast = {
  heightMm: number
  basis: 'measure' | 'median'
  measuredAt: string | null
  stale: boolean
  /** The next size is near. */
  edge: boolean
  /** The child already wears more than its height tells. */
  sizeOverride?: true
  /** The family's own choice, and the size that the height alone gives. */
  sizeOffset?: number
  baseLabel?: string
  steps: SizeStep[]
}

const STALE_DAYS = 90
const RECENT_DAYS = 60
const RECENT_COUNT = 3
const LOOK_AHEAD_DAYS = 548
const FARTHEST_DAYS = 365
const ROUGH_MS = 6 * MONTH_MS
const ROUGH_AGE = 24
const EDGE_MM = 15
/** Between these many standard deviations lie seven of ten children. */
const SPREAD_Z = 1.0364

/** By how many mm growth differs between children, by the length of the time and the age in months at its start. */
const GROWTH_SPREAD_MM: readonly (readonly [months: number, byStart: number[]])[] = [
  [2, [12, 10, 10, 10, 9, 9, 9, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8, 8]],
  [3, [13, 12, 12, 11, 11, 10, 10, 10, 10, 10, 10, 9, 9, 9, 9, 10, 9, 10, 10, 9, 9, 9]],
  [4, [15, 14, 13, 12, 12, 11, 11, 10, 10, 10, 10, 10, 10, 10, 9, 10, 10, 9, 9, 9, 9]],
  [6, [17, 16, 15, 14, 14, 13, 13, 12, 12, 12, 11, 11, 11, 11, 11, 11, 10, 10, 10]],
]

export function growthSpread(startMonth: number, months: number): number {
  if (!(months > 0)) return 0
  const after = GROWTH_SPREAD_MM.map(([length, byStart]): [number, number] => [
    length,
    byStart[clamp(Math.floor(startMonth), 0, byStart.length - 1)] ?? 0,
  ])
  const upper = after.findIndex(([length]) => months <= length)
  const [lastLength, last] = after.at(-1) ?? [1, 0]
  if (upper < 0) return last * Math.sqrt(months / lastLength)
  const [toLength, to] = after[upper] ?? [1, 0]
  const [fromLength, from] = after[upper - 1] ?? [0, 0]
  return from + ((to - from) * (months - fromLength)) / (toLength - fromLength)
}

/** In months, counted from one day for the whole forecast. */
type AgeAt = (at: number) => number

type Growth = {
  /** How far the child is from the median. */
  z: number
  /** How many measurements say so. */
  sure: number
  anchor: number
  isMeasured: boolean
  isOverride: boolean
}

/** What the last measurements, and the clothes that the child already wears, tell of its height. */
function growthOf(
  { sex, outfit }: Child,
  heights: readonly Weight[],
  offset: number,
  now: number,
  ageAt: AgeAt,
): Growth {
  const anchorAt = instantOf(heights.at(-1)?.at)
  const recent = heights
    .filter(({ at }) => anchorAt - instantOf(at) <= RECENT_DAYS * DAY_MS)
    .slice(-RECENT_COUNT)
    .map(({ at, heightMm }) => heightZ(sex, ageAt(instantOf(at)), heightMm ?? 0))
  const last = recent.at(-1) ?? 0
  const middle = median(recent)
  const z = Math.max(last, middle)
  const measured: Growth = {
    z,
    sure: last > middle ? 1 : recent.length,
    anchor: recent.length > 0 ? anchorAt : now,
    isMeasured: recent.length > 0,
    isOverride: false,
  }

  const wornAt = instantOf(outfit?.sizeMinAt)
  const worn = outfit?.sizeMinMm
  const ageNow = ageAt(now)
  if (offset !== 0 || !worn || Number.isNaN(wornAt) || heightAtZ(sex, ageNow, z) >= worn) return measured
  const wornAge = ageAt(wornAt)
  const isSoundAge = wornAge >= 0 && wornAge <= GROWTH_MAX_MONTH
  const wornZ = heightZ(sex, isSoundAge ? wornAge : ageNow, worn)
  return wornZ > z ? { z: wornZ, sure: 1, anchor: wornAt, isMeasured: true, isOverride: true } : measured
}

/** Nothing for a child older than five. */
export function sizeForecast(
  child: Child,
  rows: readonly Weight[],
  chart: SizeChart,
  now = Date.now(),
): SizeForecast | undefined {
  const { sex, outfit } = child
  if (babyAgeMonths(child, now) > GROWTH_MAX_MONTH) return undefined
  const heights = inOrder(rows, ({ at }) => at).filter(
    ({ at, heightMm }) => heightMm && babyAgeMonths(child, instantOf(at)) >= 0,
  )
  const wished = Number.isInteger(outfit?.sizeOffset) ? (outfit?.sizeOffset ?? 0) : 0
  const offset = clamp(wished, SIZE_OFFSET_RANGE.min, SIZE_OFFSET_RANGE.max)
  // The age of a child born early jumps on its second birthday. The child doesn't.
  const baseDay = ageBaseDate(child, instantOf(heights.at(-1)?.at) || now)
  const ageAt = (at: number) => ageMonths(baseDay, at)
  const growth = growthOf(child, heights, offset, now, ageAt)
  const days = daysAhead(sex, growth, now, ageAt)

  const heightMm = heightAtZ(sex, ageAt(now), growth.z)
  const ofHeight = sizeIndex(chart, heightMm)
  const current = clamp(ofHeight + offset, 0, chart.length - 1)
  const labelOf = (index: number) => chart[index]?.label ?? ''
  const steps: SizeStep[] = [{ label: labelOf(current), from: null, early: null, late: null, rough: false }]
  for (let ahead = 1; current + ahead < chart.length && ofHeight + ahead - 1 < chart.length; ahead += 1) {
    const bound = chart[ofHeight + ahead - 1]?.toMm ?? 0
    const dayWhen = (isOver: (day: Day) => boolean) => days.find(isOver)?.date ?? null
    const from = dayWhen(({ height }) => height > bound)
    if (!from || from.getTime() - now > FARTHEST_DAYS * DAY_MS) break
    steps.push({
      label: labelOf(current + ahead),
      from,
      early: dayWhen(({ height, spread }) => height + spread > bound),
      late: dayWhen(({ height, spread }) => height - spread > bound),
      rough: from.getTime() - growth.anchor > ROUGH_MS || ageAt(from.getTime()) > ROUGH_AGE,
    })
  }

  const measuredAt = heights.at(-1)?.at ?? null
  const isNearNext = ofHeight < chart.length - 1 && (chart[ofHeight]?.toMm ?? 0) - heightMm < EDGE_MM
  return {
    heightMm,
    basis: heights.length > 0 ? 'measure' : 'median',
    measuredAt,
    stale: measuredAt !== null && now - instantOf(measuredAt) > STALE_DAYS * DAY_MS,
    edge: isNearNext,
    ...(growth.isOverride && { sizeOverride: true }),
    ...(offset !== 0 && { sizeOffset: current - ofHeight, baseLabel: labelOf(ofHeight) }),
    steps,
  }
}

type Day = { date: Date; height: number; spread: number }

/** The height that is expected on each of the next days, and how far it may be off. */
function daysAhead(sex: Sex, growth: Growth, now: number, ageAt: AgeAt): Day[] {
  const today = new Date(now)
  const anchorAge = ageAt(growth.anchor)
  const days: Day[] = []
  for (let ahead = 0; ahead <= LOOK_AHEAD_DAYS; ahead += 1) {
    const date = new Date(today.getFullYear(), today.getMonth(), today.getDate() + ahead)
    const age = ageAt(date.getTime())
    if (age > GROWTH_MAX_MONTH) break
    const months = (date.getTime() - growth.anchor) / MONTH_MS
    const sd = SPREAD_Z * heightSd(sex, age)
    const spread = growth.isMeasured
      ? Math.hypot(growthSpread(anchorAge, months), (sd * 0.5) / Math.sqrt(growth.sure))
      : sd
    days.push({ date, height: heightAtZ(sex, age, growth.z), spread })
  }
  return days
}

export const sizeForecastFor = (child: Child, heights: readonly Weight[], chart: ChartName) =>
  sizeForecast(child, heights, SIZE_CHARTS[chart])

const isChartName = (name: string | null): name is ChartName =>
  name !== null && Object.hasOwn(SIZE_CHARTS, name)

/** The chart that the family has chosen. */
export function savedSizeChart(): ChartName | undefined {
  const saved = safeGet('nuvika.sizeChart')
  return isChartName(saved) ? saved : undefined
}
