import { toDiaryWall } from '../platform/clock'
import { DAY_MS } from '../platform/spans'
import { pluralIn, translateIn } from './lookup'

const MONTHS_A_YEAR = 12

/** A child's age in words; the birth day is a day key such as 2021-03-09. */
export function ageText(birthDay: string, lang: string, now = new Date()): string {
  const months = fullMonths(birthDay, now)
  if (months < 1) return pluralIn(lang, 'age.days', Math.max(0, daysSince(birthDay, now)))
  if (months < MONTHS_A_YEAR) return pluralIn(lang, 'age.mo', months)
  const years = Math.floor(months / MONTHS_A_YEAR)
  const rest = months % MONTHS_A_YEAR
  if (rest === 0) return pluralIn(lang, 'age.y', years)
  // Some languages say the years with a number's own ending, others shorten them.
  const inWords = pluralIn(lang, 'age.y', years)
  return translateIn(lang, 'age.ym', { y: years, years: inWords, mos: pluralIn(lang, 'age.mo', rest) })
}

/** A month is full on the day of birth, or on the last day of a month that is too short for it. */
export function fullMonths(birthDay: string, now: Date): number {
  const [year, month, day] = partsOf(birthDay)
  const today = toDiaryWall(now)
  const lastDay = new Date(Date.UTC(today.getUTCFullYear(), today.getUTCMonth() + 1, 0)).getUTCDate()
  const months = (today.getUTCFullYear() - year) * MONTHS_A_YEAR + today.getUTCMonth() + 1 - month
  return today.getUTCDate() < Math.min(day, lastDay) ? months - 1 : months
}

function daysSince(birthDay: string, now: Date): number {
  const [year, month, day] = partsOf(birthDay)
  const today = toDiaryWall(now).getTime()
  return Math.floor((today - Date.UTC(year, month - 1, day)) / DAY_MS)
}

function partsOf(dayKey: string): [year: number, month: number, day: number] {
  const [year = 0, month = 1, day = 1] = dayKey.split('-').map(Number)
  return [year, month, day]
}
