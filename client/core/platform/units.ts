/** Measures as the family knows them. Whatever they read, the diary keeps millilitres, grams, millimetres and °C. */

import { countryOf, intlLocaleOf, isRtl } from '../../../shared/i18n/languages'
import { type TextKey, translateIn } from '../text/lookup'
import { formatDiary } from './clock'

/** For each kind of measure the metric unit, and the other one. */
const DIMENSIONS = {
  volume: ['ml', 'oz'],
  weight: ['kg', 'lb'],
  length: ['cm', 'in'],
  temp: ['c', 'f'],
  clock: ['24', '12'],
} as const

type Dimension = keyof typeof DIMENSIONS
type Units = { [Name in Dimension]: (typeof DIMENSIONS)[Name][number] }

export const METRIC = 'metric'
const US = 'us'
const US_COUNTRIES = ['us', 'lr', 'mm']

const ML_PER_OZ = 29.5735
const GRAMS_PER_OZ = 28.3495
const MM_PER_INCH = 25.4
const OZ_PER_POUND = 16

/** Reads `metric`, `us` or a list such as `oz,kg,cm,c,24`; anything else is metric. */
export function resolveUnits(value: unknown): Units {
  const chosen = typeof value === 'string' ? value.split(',') : []
  const isList =
    chosen.length === Object.keys(DIMENSIONS).length &&
    Object.values(DIMENSIONS).every((units, index) => units.some((unit) => unit === chosen[index]))
  const pick = <Unit extends string>([metric, other]: readonly [Unit, Unit], index: number): Unit =>
    value === US || (isList && chosen[index] === other) ? other : metric
  return {
    volume: pick(DIMENSIONS.volume, 0),
    weight: pick(DIMENSIONS.weight, 1),
    length: pick(DIMENSIONS.length, 2),
    temp: pick(DIMENSIONS.temp, 3),
    clock: pick(DIMENSIONS.clock, 4),
  }
}

export const isUnitSystem = (value: unknown): value is string =>
  value === METRIC || value === US || value === Object.values(resolveUnits(value)).join()

/** What the family's languages suggest. */
export const defaultUnits = (languages: readonly string[]): string =>
  US_COUNTRIES.includes(countryOf(languages[0] ?? '') ?? '') ? US : METRIC

/** How one measure is entered and shown. */
export type UnitSpec = {
  /** The key of its label. */
  unit?: TextKey
  step: number
  /** Fraction digits of what is entered. */
  digits: number
  toStore: (shown: number) => number
  fromStore: (stored: number) => number
  format: (shown: number, language: string) => string
}

type Scale = Pick<UnitSpec, 'unit' | 'step' | 'digits'> & { factor?: number; leastDigits?: number }

const scaled = ({ unit, step, digits, factor = 1, leastDigits = digits }: Scale): UnitSpec => ({
  unit,
  step,
  digits,
  toStore: (shown) => shown * factor,
  fromStore: (stored) => stored / factor,
  format: (shown, language) => formatNumber(shown, language, leastDigits, digits),
})

const MILLILITRES = scaled({ unit: 'unit.ml', step: 5, digits: 0 })
const FLUID_OUNCES = scaled({ unit: 'unit.oz', step: 0.5, digits: 1, factor: ML_PER_OZ })
const KILOGRAMS = scaled({ unit: 'unit.kg', step: 0.001, digits: 3, leastDigits: 2, factor: 1000 })
const POUNDS: UnitSpec = {
  ...scaled({ step: 1, digits: 0, factor: GRAMS_PER_OZ }),
  format: formatLbOz,
}
const CENTIMETRES = scaled({ unit: 'unit.cm', step: 0.5, digits: 1, factor: 10 })
const INCHES = scaled({ unit: 'unit.in', step: 0.25, digits: 2, factor: MM_PER_INCH })
const CELSIUS = scaled({ unit: 'unit.c', step: 0.1, digits: 1 })
const FAHRENHEIT: UnitSpec = {
  ...scaled({ unit: 'unit.f', step: 0.1, digits: 1 }),
  toStore: (shown) => ((shown - 32) * 5) / 9,
  fromStore: toFahrenheit,
}
const GRAMS = scaled({ unit: 'unit.g', step: 1, digits: 0 })
const OUNCES = scaled({ unit: 'unit.oz', step: 0.1, digits: 1, factor: GRAMS_PER_OZ })

export function toFahrenheit(celsius: number): number {
  return (celsius * 9) / 5 + 32
}

export const volumeUnit = (units: unknown) =>
  resolveUnits(units).volume === 'ml' ? MILLILITRES : FLUID_OUNCES
export const weightUnit = (units: unknown) => (resolveUnits(units).weight === 'kg' ? KILOGRAMS : POUNDS)
export const lengthUnit = (units: unknown) => (resolveUnits(units).length === 'cm' ? CENTIMETRES : INCHES)
export const tempUnit = (units: unknown) => (resolveUnits(units).temp === 'c' ? CELSIUS : FAHRENHEIT)
export const smallWeightUnit = (units: unknown) => (resolveUnits(units).weight === 'kg' ? GRAMS : OUNCES)

/** A stored measure in words. */
export function formatUnit(spec: UnitSpec, stored: number, language: string): string {
  const label = spec.unit && translateIn(language, spec.unit)
  return isolateLtr(
    language,
    [spec.format(spec.fromStore(stored), language), label].filter(Boolean).join(' '),
  )
}

export const formatVolume = (ml: number, units: unknown, language: string) =>
  formatUnit(volumeUnit(units), ml, language)
export const formatSmallWeight = (grams: number, units: unknown, language: string) =>
  formatUnit(smallWeightUnit(units), grams, language)

function formatLbOz(ounces: number, language: string): string {
  const whole = Math.abs(Math.round(ounces))
  const digits = (value: number) => formatNumber(value, language, 0, 0)
  const lb = digits(Math.floor(whole / OZ_PER_POUND))
  const oz = digits(whole % OZ_PER_POUND)
  const text = translateIn(language, 'unit.lbOz', { lb, oz })
  return isolateLtr(language, Math.round(ounces) < 0 ? `-${text}` : text)
}

const formatNumber = (value: number, language: string, least: number, most: number) =>
  value.toLocaleString(intlLocaleOf(language), { minimumFractionDigits: least, maximumFractionDigits: most })

/** The hour and minute of a moment in diary time. */
export function formatClock(date: Date | number, units: unknown, language: string): string {
  const hourCycle = resolveUnits(units).clock === '12' ? 'h12' : 'h23'
  const time = formatDiary(date, intlLocaleOf(language), { hour: '2-digit', minute: '2-digit', hourCycle })
  return isolateLtr(language, time)
}

const ISOLATE = '\u2066'
const END_OF_ISOLATE = '\u2069'

/** Keeps a number before its unit where the text around it runs from right to left. */
const isolateLtr = (language: string, text: string) =>
  isRtl(language) && !text.startsWith(ISOLATE) ? `${ISOLATE}${text}${END_OF_ISOLATE}` : text
