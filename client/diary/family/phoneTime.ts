/** The moment of a time on a day by the phone's own clock, also where that day is an hour longer or shorter. */
export function phoneTime(day: string, minuteOfDay: number): number {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number)
  return new Date(year, month - 1, date, 0, minuteOfDay).getTime()
}
