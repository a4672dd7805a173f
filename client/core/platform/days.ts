/** The days of the family's diary, by keys such as 2026-03-09. */

const OLDEST_CHILD_YEARS = 9
const DAY_KEY = /^(\d{4})-(\d{2})-(\d{2})$/

/** The day that holds a moment. */
export function diaryDayKey(moment: Date | number): string {
  const date = new Date(moment)
  const digits = (value: number, length: number) => String(value).padStart(length, '0')
  return [digits(date.getFullYear(), 4), digits(date.getMonth() + 1, 2), digits(date.getDate(), 2)].join('-')
}

/** A day key is the midnight that begins the day; any other text is read as a date with its time. */
export function parseDay(text: string): Date {
  const [, year, month, day] = DAY_KEY.exec(text) ?? []
  return year ? new Date(Number(year), Number(month) - 1, Number(day)) : new Date(text)
}

/** The earliest birth date of a child that the app is for. */
export function minBirthDay(now = new Date()): string {
  return diaryDayKey(new Date(now.getFullYear() - OLDEST_CHILD_YEARS, now.getMonth(), now.getDate()))
}
