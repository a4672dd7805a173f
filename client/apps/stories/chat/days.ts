import type { FeedbackMessage } from '../../../../shared/chat/records'
import { formatDiary, toDiaryWall } from '../../../core/platform/clock'
import { daysBetween, diaryDayKey, diaryDayStart } from '../../../core/platform/days'
import { capitalize, intlLocale } from '../../../core/text/catalogue'

export type DayEntry = {
  m: FeedbackMessage
  /** The label of the day that begins here. */
  day: string | null
  /** Nobody else has written between this message and the one before it, on the same day, unless it is the first. */
  first: boolean
}

/** The thread by days, and by who speaks. */
export function days(thread: readonly FeedbackMessage[], now = Date.now()): DayEntry[] {
  let before: FeedbackMessage | undefined
  let dayBefore: string | undefined
  return thread.map((m) => {
    const day = diaryDayKey(Date.parse(m.at))
    const isNewDay = day !== dayBefore
    const first = isNewDay || m.fromDev !== before?.fromDev
    before = m
    dayBefore = day
    return { m, day: isNewDay ? chatDayLabel(m.at, now) : null, first }
  })
}

/** The day of a message: today, yesterday, or its date. */
export function chatDayLabel(at: string, now = Date.now()): string {
  const date = new Date(at)
  const ago = daysBetween(diaryDayStart(now), diaryDayStart(date))
  if (ago === 0 || ago === 1) {
    return capitalize(new Intl.RelativeTimeFormat(intlLocale, { numeric: 'auto' }).format(-ago, 'day'))
  }
  const isThisYear = toDiaryWall(date).getUTCFullYear() === toDiaryWall(now).getUTCFullYear()
  return formatDiary(date, intlLocale, {
    day: 'numeric',
    month: 'long',
    ...(!isThisYear && { year: 'numeric' }),
  })
}
