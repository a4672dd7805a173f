import { intlLocaleOf } from '../../../shared/i18n/languages'
import { clamp } from '../../core/platform/numbers'

export const TEMPERATURE_PLACES = ['armpit', 'mouth', 'ear', 'forehead', 'rectal'] as const

const USUAL_DAYS = 30
const MOST_DAYS = 61

/** How many days back a view of a child's health looks. */
export const healthDays = (asked: unknown): number =>
  clamp(Math.trunc(Number(asked)) || USUAL_DAYS, 1, MOST_DAYS)

/** Temperatures are kept in tenths of a degree. */
export const temperatureText = (tenths: number, lang: string): string =>
  new Intl.NumberFormat(intlLocaleOf(lang), { minimumFractionDigits: 1, maximumFractionDigits: 1 }).format(
    tenths / 10,
  )
