/** The widget's month, and what comes next: visits, vaccinations, leaps and birthdays. */

import { intlLocaleOf } from '../../../../shared/i18n/languages'
import { formatDiary } from '../../../core/platform/clock'
import { diaryDayKey } from '../../../core/platform/days'
import { weekStartOf } from '../../../core/platform/months'
import { formatClock } from '../../../core/platform/units'
import { capitalize, commaList, formatRange } from '../../../core/text/locale'
import { pluralIn, textOf } from '../../../core/text/lookup'
import { correctedBirthDate } from '../../rules/ages'
import { LEAPS, leapRange } from '../../rules/leaps'
import { byText, instantOf } from '../../rules/records'
import { diaryText } from '../../texts'
import type { Dashboard, FamilyChild } from '../dashboard'
import { type DayMarks, type DiaryDays, dayMarks, monthBirthdayOn } from '../plan/dayMarks'
import { calendarWindow, monthDays } from './calendarWindow'

/**
 * A day with three events shows two and has 1 in `more`.
 */
const DAY_EVENTS = 2
const NEXT_ITEMS = 5
/**
 * The texts are found by the number of days ahead, so there are 63, with today at 0.
 */
const LAST_RELATIVE_DAY = 62
const DAYS_A_WEEK = 7
const MONTHS_A_YEAR = 12

/** `p` marks what is only planned. */
type DayMark = { k: DayMarks['events'][number]['kind']; p?: true }
/**
 * Flags that don't hold are left out rather than set to false.
 */
type Day = { ev: DayMark[]; more: number; leap?: true; born?: true }
type Item = {
  day: string
  k: 'visit' | 'shot' | 'leap' | 'born'
  p?: true
  /** The last day of a leap. */
  end?: string
  title: string
  when: string
}
/** By its first and last day. */
type LeapDays = { title: string; from: string; to: string }

/**
 * One window of days limits the marked days, the next leap and the next birthday, while
 * appointments reach as far as the calendar given. What is over is dropped before the list is cut
 * to its length, so past visits take no places. Sorting keeps the order of items on the same day:
 * visit, vaccination, leap, birthday.
 */
export function calendarPayload(
  calendar: DiaryDays,
  { baby }: Dashboard,
  lang: string,
  units: unknown,
  now: number,
  showLeaps: boolean,
) {
  if (!baby) return null
  const weekStart = weekStartOf(lang)
  // Day keys are compared as text throughout, which works because year, month and day stand in
  // this order with leading zeros.
  const today = diaryDayKey(now)
  const window = calendarWindow(now, weekStart)
  // An empty list takes the leaps out of both the marked days and what comes next.
  const leaps = showLeaps ? leapsOf(baby, lang) : []
  return {
    title: diaryText(lang, 'vac.calendar'),
    month: capitalize(formatDiary(now, intlLocaleOf(lang), { month: 'long' }), intlLocaleOf(lang)),
    grid: monthDays(today, weekStart),
    weekStart,
    weekdays: weekdayNames(lang, weekStart),
    days: shownDays(window, dayMarks(calendar, now), leaps, baby),
    next: [
      ...appointments(calendar, lang, units),
      ...nextLeap(leaps, lang, today, window),
      ...nextBirthday(baby, lang, today, window),
    ]
      .filter(({ day, end = day }) => end >= today)
      .sort((a, b) => byText(a.day, b.day))
      .slice(0, NEXT_ITEMS),
    rel: relativeDays(lang, LAST_RELATIVE_DAY),
    ongoing: diaryText(lang, 'leap.now'),
    empty: diaryText(lang, 'widget.calEmpty'),
  }
}

/** Today, and each day as far as this many days ahead, or back when it is less than 0. */
export function relativeDays(lang: string, last: number): string[] {
  const formatter = new Intl.RelativeTimeFormat(intlLocaleOf(lang), { numeric: 'auto' })
  const step = Math.sign(last)
  // For -2 this counts 0, -1, -2. The check of `index` keeps the first one a plain 0, where 0 * -1
  // would give -0.
  return Array.from({ length: Math.abs(last) + 1 }, (_, index) =>
    formatter.format(index && index * step, 'day'),
  )
}

const leapsOf = (baby: FamilyChild, lang: string): LeapDays[] =>
  LEAPS.map((leap) => {
    // Leaps count from the corrected birth date, birthdays from birthDate as it stands.
    const { from, to } = leapRange(correctedBirthDate(baby), leap)
    return { title: textOf(lang, leap.name), from: diaryDayKey(from), to: diaryDayKey(to) }
  })

function shownDays(
  window: readonly string[],
  marks: ReadonlyMap<string, DayMarks>,
  leaps: readonly LeapDays[],
  { birthDate }: FamilyChild,
): Record<string, Day> {
  const days = window.map((date): [string, Day] => {
    // A day without marks may still lie in a leap or be a birthday.
    const events = marks.get(date)?.events ?? []
    const isLeap = leaps.some(({ from, to }) => from <= date && date <= to)
    return [
      date,
      {
        ev: events
          .slice(0, DAY_EVENTS)
          .map(({ kind, planned }) => ({ k: kind, ...(planned && { p: true }) })),
        more: Math.max(0, events.length - DAY_EVENTS),
        ...(isLeap && { leap: true }),
        ...(isBirthday(birthDate, date) && { born: true }),
      },
    ]
  })
  // `more` needs no check, as it is above 0 only when `ev` is full. A day missing from the result
  // has nothing to show.
  return Object.fromEntries(days.filter(([, { ev, leap, born }]) => ev.length > 0 || leap || born))
}

const isBirthday = (birthDate: string, date: string) => Boolean(monthBirthdayOn(birthDate, date))

// ---- What comes next ----

const DATE: Intl.DateTimeFormatOptions = { weekday: 'short', day: 'numeric', month: 'short' }

const formatters = new Map<string, Intl.DateTimeFormat>()

/** Names a day key. To make a formatter takes a phone longer than all that it then formats. */
function dayFormatter(lang: string, options: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  // The time zone isn't part of the key because it is the same for all formatters here.
  const key = JSON.stringify([lang, options])
  // A day key is parsed as midnight UTC, so it must be formatted in UTC too; a zone to the west
  // would name the day before.
  const known =
    formatters.get(key) ?? new Intl.DateTimeFormat(intlLocaleOf(lang), { ...options, timeZone: 'UTC' })
  formatters.set(key, known)
  return known
}
const dayText = (lang: string, day: string) => dayFormatter(lang, DATE).format(Date.parse(day))

/**
 * Past appointments are returned as well; calendarPayload drops them.
 */
function appointments({ visits, vaccinations }: DiaryDays, lang: string, units: unknown): Item[] {
  const planned = (row: { planned?: boolean | null }) => (row.planned ? { p: true as const } : {})
  const visiting = visits.flatMap((visit): Item[] => {
    const at = instantOf(visit.at)
    // One visit with an unreadable time is left out, and the rest stay.
    if (Number.isNaN(at)) return []
    const day = diaryDayKey(at)
    return [
      {
        day,
        k: 'visit',
        ...planned(visit),
        title: visit.whom || diaryText(lang, 'vac.appointment'),
        when: commaList([dayText(lang, day), formatClock(at, units, lang)], lang),
      },
    ]
  })
  // A vaccination has a day; its time says nothing.
  const shots = vaccinations.flatMap((shot): Item[] => {
    // The day is taken as written, without a shift to the phone's zone: "2026-03-29T12:00:00.000Z"
    // gives "2026-03-29".
    const day = shot.at?.slice(0, 10)
    if (!day || Number.isNaN(Date.parse(day))) return []
    return [{ day, k: 'shot', ...planned(shot), title: shot.name ?? '', when: dayText(lang, day) }]
  })
  return [...visiting, ...shots]
}

function nextLeap(
  leaps: readonly LeapDays[],
  lang: string,
  today: string,
  window: readonly string[],
): Item[] {
  // The first leap that isn't over may already be running, so this relies on LEAPS being in order
  // of age.
  const leap = leaps.find(({ to }) => to >= today)
  // A leap that starts after the window is not announced yet; an empty window announces none.
  if (!leap || leap.from > (window.at(-1) ?? '')) return []
  const { title, from, to } = leap
  const days = dayFormatter(lang, { day: 'numeric', month: 'short' })
  const range = formatRange(lang, days, new Date(from), new Date(to))
  const when = commaList([diaryText(lang, 'cal.leap'), range], lang)
  // A running leap keeps its first day, which sorts it ahead of today's items, and its `end` keeps
  // it from being dropped as past.
  return [{ day: from, end: to, k: 'leap', title, when }]
}

function nextBirthday(
  { birthDate }: FamilyChild,
  lang: string,
  today: string,
  window: readonly string[],
): Item[] {
  // The window begins before today, so birthdays already over must be skipped here.
  const day = window.find((date) => date >= today && isBirthday(birthDate, date))
  const months = day && monthBirthdayOn(birthDate, day)
  if (!day || !months) return []
  return [{ day, k: 'born', title: birthdayAgeText(lang, months), when: dayText(lang, day) }]
}

/**
 * 11 is told in months, 12 as one year and 24 as two.
 */
const birthdayAgeText = (lang: string, months: number) =>
  months < MONTHS_A_YEAR
    ? pluralIn(lang, 'vac.age.months', months)
    : pluralIn(lang, 'vac.age.years', months / MONTHS_A_YEAR)

function weekdayNames(lang: string, weekStart: number): string[] {
  // The day number is the week's first day itself: 1 gives Monday, and 0 gives 31 December 2023, a
  // Sunday.
  const formatter = dayFormatter(lang, { weekday: 'short' })
  // 1 January 2024 was a Monday.
  return Array.from({ length: DAYS_A_WEEK }, (_, index) =>
    formatter.format(Date.UTC(2024, 0, weekStart + index)),
  )
}
