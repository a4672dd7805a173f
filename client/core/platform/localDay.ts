/** The date on the device's calendar, as 2026-03-09. */
export const localDayKey = (date = new Date()): string =>
  dayKeyOf(date.getFullYear(), date.getMonth(), date.getDate())

/** The month counts from 0. */
export function dayKeyOf(year: number, month: number, day: number): string {
  const digits = (value: number, length: number) => String(value).padStart(length, '0')
  return [digits(year, 4), digits(month + 1, 2), digits(day, 2)].join('-')
}
