import { pluralIn, translateIn } from './lookup'

const DAY_MS = 86_400_000
const MONTHS_A_YEAR = 12

/** A child's age in words; the birth day is a day key such as 2021-03-09. */
export function ageText(birthDay: string, lang: string, now = new Date()): string {
  const months = fullMonths(birthDay, now)
  if (months < 1) return pluralIn(lang, 'age.days', Math.max(0, daysSince(birthDay, now)))
  if (months < MONTHS_A_YEAR) return pluralIn(lang, 'age.mo', months)
  const years = Math.floor(months / MONTHS_A_YEAR)
  const rest = months % MONTHS_A_YEAR
  if (rest === 0) return pluralIn(lang, 'age.y', years)
  return translateIn(lang, 'age.ym', { y: years, mos: pluralIn(lang, 'age.mo', rest) })
}

/** A month is full on the day of birth, or on the last day of a month that is too short for it. */
function fullMonths(birthDay: string, now: Date): number {
  const [year, month, day] = partsOf(birthDay)
  const lastDay = new Date(now.getFullYear(), now.getMonth() + 1, 0).getDate()
  const months = (now.getFullYear() - year) * MONTHS_A_YEAR + now.getMonth() + 1 - month
  return now.getDate() < Math.min(day, lastDay) ? months - 1 : months
}

function daysSince(birthDay: string, now: Date): number {
  const [year, month, day] = partsOf(birthDay)
  const today = Date.UTC(now.getFullYear(), now.getMonth(), now.getDate())
  return Math.round((today - Date.UTC(year, month - 1, day)) / DAY_MS)
}

function partsOf(dayKey: string): [year: number, month: number, day: number] {
  const [year = 0, month = 1, day = 1] = dayKey.split('-').map(Number)
  return [year, month, day]
}
