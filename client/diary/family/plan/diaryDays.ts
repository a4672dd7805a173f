/** What a calendar shows on each day of a child's diary. */

import { diaryDayKey, diaryDayStartMs, nextDayStart } from '../../../core/platform/days'
import { activeCourses, isCourseDose } from '../../rules/medicines'
import {
  type Diaper,
  type Feeding,
  type HealthEntry,
  instantOf,
  type Mark,
  type Portion,
  type Pumping,
  type Sleep,
  type Solid,
  type Time,
  type Vaccination,
  type Weight,
} from '../../rules/records'

type Photographed = { photoId?: string | null }
type Visit = { id?: string; at?: Time; whom?: string | null; planned?: boolean | null }

/** A stretch of a diary, as the calendar answers it. */
export type DiaryCalendar = {
  feedings: readonly Feeding[]
  sleeps: readonly Sleep[]
  diapers: readonly Diaper[]
  weights: readonly Weight[]
  pumpings: readonly Pumping[]
  health: readonly HealthEntry[]
  marks: readonly Mark[]
  portions: readonly Portion[]
  solids: readonly Solid[]
  moments: readonly (Photographed & { at?: Time })[]
  vaccinations: readonly Vaccination[]
  visits: readonly Visit[]
  labs: readonly { at?: Time }[]
  milestones: readonly { date?: string | null }[]
  teeth: readonly { date?: string | null }[]
  illnesses: readonly { id: string; at?: Time; untilAt?: Time }[]
}

export const EMPTY_DIARY: DiaryCalendar = {
  feedings: [],
  sleeps: [],
  diapers: [],
  weights: [],
  pumpings: [],
  health: [],
  marks: [],
  portions: [],
  solids: [],
  moments: [],
  vaccinations: [],
  visits: [],
  labs: [],
  milestones: [],
  teeth: [],
  illnesses: [],
}

/** In the order in which a day shows them. */
const EVENTS = [
  'visit',
  'shot',
  'plan',
  'health',
  'lab',
  'tooth',
  'mil',
  'food',
  'weight',
  'photo',
  'note',
] as const
type EventKind = (typeof EVENTS)[number]

type DayMarks = {
  /** Something was written down for the day. */
  filled: boolean
  /**
   * At most one entry per kind, however often it happened that day.
   */
  events: { k: EventKind; planned: boolean }[]
}

export const isIllnessSymptom = ({ kind, illRef }: HealthEntry): boolean =>
  kind === 'symptom' && Boolean(illRef)

/**
 * Builds the days in two ways: `fill` only notes that something was written down, while `mark`
 * also adds an event to show. Days that nothing touches are absent from the map.
 */
export function dayMarks(diary: DiaryCalendar, now: number): Map<string, DayMarks> {
  const days = new Map<string, DayMarks>()
  // Puts the day into the map on first use and hands out the stored object, so callers change it
  // in place.
  const dayOf = (date: string) => {
    const known = days.get(date) ?? { filled: false, events: [] }
    days.set(date, known)
    return known
  }
  const fill = (date: string | undefined) => {
    if (date) dayOf(date).filled = true
  }
  const mark = (date: string | null | undefined, k: EventKind, planned = false) => {
    if (!date) return
    const day = dayOf(date)
    // A plan alone doesn't fill a day, nor does it empty one that is already filled.
    day.filled ||= !planned
    const known = day.events.find((event) => event.k === k)
    // One event that took place outweighs any number of planned ones of its kind, whichever comes
    // first.
    if (known) known.planned &&= planned
    else day.events.push({ k, planned })
  }

  const timed = [diary.feedings, diary.diapers, diary.pumpings, diary.marks, diary.portions]
  for (const { at, photoId } of timed.flat()) {
    fill(dateOf(at))
    if (photoId) mark(dateOf(at), 'photo')
  }
  // A sleep counts for each day it touches, unlike a feeding, which has one moment.
  for (const date of diary.sleeps.flatMap((sleep) => datesOf(sleep, now))) fill(date)

  // Courses and illness spans are gathered once here and then asked for each entry.
  const isKnown = knownHealth(diary, now)
  for (const entry of diary.health) {
    const date = dateOf(entry.at)
    // Entries known from a course or an illness still fill their day but bring no event of their
    // own; a photo on them is shown all the same.
    if (isKnown(entry, date)) fill(date)
    else mark(date, 'health')
    if (entry.photoId) mark(date, 'photo')
  }

  for (const { at } of diary.weights) mark(dateOf(at), 'weight')
  for (const { at } of diary.solids) mark(dateOf(at), 'food')
  for (const { at, photoId } of diary.moments) mark(dateOf(at), photoId ? 'photo' : 'note')
  for (const { date } of diary.milestones) mark(date, 'mil')
  for (const { date } of diary.teeth) mark(date, 'tooth')
  // The day is cut from the text itself and not worked out from the instant, so a time zone can't
  // move a shot to another date.
  for (const { at, planned } of diary.vaccinations) mark(at?.slice(0, 10), 'shot', Boolean(planned))
  for (const { at, planned } of diary.visits) mark(dateOf(at), 'visit', Boolean(planned))
  for (const { at } of diary.labs) mark(dateOf(at), 'lab')

  // Events were added list by list, so their order is settled only at the end.
  for (const { events } of days.values()) events.sort((a, b) => EVENTS.indexOf(a.k) - EVENTS.indexOf(b.k))
  return days
}

/**
 * A missing or unreadable time gives undefined, which `fill` and `mark` pass over.
 */
function dateOf(at: Time | undefined): string | undefined {
  const instant = instantOf(at)
  return Number.isNaN(instant) ? undefined : diaryDayKey(instant)
}

/** All days that a sleep touches. */
function datesOf({ startedAt, endedAt }: Sleep, now: number): string[] {
  const start = instantOf(startedAt)
  const end = Math.min(endedAt ? instantOf(endedAt) : now, now)
  const dates: string[] = []
  // From 3 March 22:00 to 4 March 07:00 this gives both days. `start <= end` is needed for a sleep
  // that begins later today: the start of its day already lies before `now` and would pass the
  // second test alone.
  for (let day = diaryDayStartMs(start); start <= end && day <= end; day = nextDayStart(day)) {
    dates.push(diaryDayKey(day))
  }
  return dates
}

/** What belongs to a course or an illness is no news of its day. */
function knownHealth({ health, illnesses }: DiaryCalendar, now: number) {
  const courses = activeCourses(health, now)
  const illnessIds = new Set(illnesses.map(({ id }) => id))
  // An illness without an end lasts until today.
  const spans = illnesses.map(({ at, untilAt }) => ({
    from: dateOf(at),
    to: dateOf(untilAt) ?? diaryDayKey(now),
  }))
  // The keys run from year to day with fixed widths, so comparing them as text compares the dates.
  // Both ends count: an illness from 7 to 8 March covers a fever on the 8th, but not a rash on the
  // 12th.
  return (entry: HealthEntry, date: string | undefined) =>
    isCourseDose(entry, courses) ||
    illnessIds.has(entry.id ?? '') ||
    spans.some(({ from, to }) => from && date && from <= date && date <= to)
}

const MONTHS_A_YEAR = 12

/** The age in months, on the days on which a family celebrates it: each month of the first year, then each year. */
export function monthBirthdayOn(birthDate: string, date: string): number | null {
  const [birthYear = 0, birthMonth = 0, birthDay = 0] = birthDate.split('-').map(Number)
  const [year = 0, month = 0, day = 0] = date.split('-').map(Number)
  // Months count from 0 here while `month` counts from 1, so day 0 is the last day of `month`
  // itself: 2025 and 2 give 28.
  const monthDays = new Date(Date.UTC(year, month, 0)).getUTCDate()
  // A child born on the 31st is celebrated on the last day of shorter months.
  if (day !== Math.min(birthDay, monthDays)) return null
  const months = MONTHS_A_YEAR * (year - birthYear) + month - birthMonth
  // Months 0 to 11 count, then 12, 24 and so on; dates before the birth are negative and give
  // null.
  const isCelebrated = months >= 0 && (months < MONTHS_A_YEAR || months % MONTHS_A_YEAR === 0)
  return isCelebrated ? months : null
}
