/** The weeks of a month, as calendars show them. Weekdays count from 1, Monday, to 7, Sunday. */

const DAYS_A_WEEK = 7
const MONDAY = 1

type WeekInfo = { firstDay?: number }

/** The day on which a locale's week begins. */
export function weekStartOf(lang: string): number {
  try {
    const locale: Intl.Locale & { getWeekInfo?: () => WeekInfo; weekInfo?: WeekInfo } = new Intl.Locale(lang)
    return (locale.getWeekInfo?.() ?? locale.weekInfo)?.firstDay ?? MONDAY
  } catch {
    return MONDAY
  }
}

/** The whole weeks that cover a month, with the days of its neighbours at both ends. */
export function monthGrid(year: number, month: number, firstWeekday: number): Date[] {
  const offset = (new Date(year, month, 1).getDay() - firstWeekday + DAYS_A_WEEK) % DAYS_A_WEEK
  const lastDay = new Date(year, month + 1, 0).getDate()
  const cells = Math.ceil((offset + lastDay) / DAYS_A_WEEK) * DAYS_A_WEEK
  return Array.from({ length: cells }, (_, index) => new Date(year, month, 1 - offset + index))
}
