/** The days of a child's diary that the widget's calendar and day plan look at. */

import { diaryDayKey, parseDay } from '../../../core/platform/days'
import { localDayKey } from '../../../core/platform/localDay'
import { monthGrid, weekStartOf } from '../../../core/platform/months'
import { isRecord } from '../../../core/platform/outside'
import { api } from '../../../core/request/api'
import { healthWriteCount } from '../../../core/request/writeRules'
import { addDays } from '../../rules/calendar'
import { KEPT_MS } from '../answers'
import { onFamilyLeft } from '../familyWork'
import { type DiaryDays, EMPTY_DIARY } from '../plan/dayMarks'

const WINDOW_DAYS = 61
const DAYS_BACK = 8

/** The whole weeks that cover the month of a day, as day keys. */
export function monthDays(today: string, weekStart: number): string[] {
  const [year = 0, month = 1] = today.split('-').map(Number)
  return monthGrid(year, month - 1, weekStart).map(localDayKey)
}

/** From the beginning of the month as it is shown, or a week ago, until well into the next month. */
export function calendarWindow(now: number, weekStart: number): string[] {
  const today = diaryDayKey(now)
  const [first = today] = [addDays(today, -DAYS_BACK), ...monthDays(today, weekStart).slice(0, 1)].sort()
  return Array.from({ length: WINDOW_DAYS }, (_, index) => addDays(first, index))
}

type Asked = { at: number; day: string; writes: number; answer: Promise<DiaryDays | undefined> }

const asked = new Map<string, Asked>()
const lastGood = new Map<string, DiaryDays>()
onFamilyLeft(() => {
  asked.clear()
  lastGood.clear()
})

/** Who asks while a newer answer is on its way gets the one before. */
export async function loadCalendarWindow(
  babyId: string,
  lang: string,
  now: number,
): Promise<DiaryDays | undefined> {
  const day = diaryDayKey(now)
  const writes = healthWriteCount()
  const known = asked.get(babyId)
  if (known?.day === day && known.writes === writes && now - known.at < KEPT_MS) {
    return lastGood.get(babyId) ?? known.answer
  }

  const load = async () => {
    const before = lastGood.get(babyId)
    try {
      const answer = await api<Partial<DiaryDays>>(pathOf(babyId, lang, now))
      if (!isRecord(answer)) throw new Error('not a calendar')
      const days = { ...EMPTY_DIARY, ...answer }
      // A sign-out may have emptied it meanwhile.
      if (asked.get(babyId) === request) lastGood.set(babyId, days)
      return days
    } catch {
      if (asked.get(babyId) === request) asked.delete(babyId)
      return before
    }
  }
  const request: Asked = { at: now, day, writes, answer: Promise.resolve(undefined) }
  asked.set(babyId, request)
  request.answer = load()
  return request.answer
}

function pathOf(babyId: string, lang: string, now: number): string {
  const days = calendarWindow(now, weekStartOf(lang))
  const startOf = (day: string) => parseDay(day).toISOString()
  const query = new URLSearchParams({
    from: startOf(days[0] ?? ''),
    to: startOf(addDays(days.at(-1) ?? '', 1)),
    baby: babyId,
  })
  return `/calendar?${query}`
}
