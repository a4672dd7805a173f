/** What a calendar shows of a diary: which days have entries, and what was special on them. */

import { diaryDayKey, diaryDayStartMs, nextDayStart } from '../../../core/platform/days'
import { addDays } from '../../rules/calendar'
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

type Row = { id?: string; at?: Time; photoId?: string | null }
type Planned = { planned?: boolean | null }
type Dated = { date?: string | null }

/** The rows of some days, as the diary answers them for a calendar. */
export type DiaryDays = {
  feedings: readonly Feeding[]
  sleeps: readonly Sleep[]
  diapers: readonly Diaper[]
  weights: readonly Weight[]
  pumpings: readonly Pumping[]
  health: readonly HealthEntry[]
  marks: readonly Mark[]
  portions: readonly Portion[]
  solids: readonly Solid[]
  moments: readonly Row[]
  vaccinations: readonly Vaccination[]
  visits: readonly (Row & Planned & { whom?: string | null })[]
  labs: readonly Row[]
  milestones: readonly Dated[]
  teeth: readonly Dated[]
  /** Each from its first day on; without an end while it lasts. */
  illnesses: readonly { id: string; at?: Time; untilAt?: Time }[]
}

export const EMPTY_DIARY: DiaryDays = {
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
const DAY_EVENTS = [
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
export type DayEvent = { kind: (typeof DAY_EVENTS)[number]; planned: boolean }
/**
 * A day with nothing but planned events is listed too, with filled false.
 */
export type DayMarks = { filled: boolean; events: DayEvent[] }

export const isIllnessSymptom = ({ kind, illRef }: HealthEntry): boolean =>
  kind === 'symptom' && Boolean(illRef)

/** By day key. */
export function dayMarks(diary: DiaryDays, now: number): Map<string, DayMarks> {
  // Holds only the days that some row touches; the inner map gives each kind its planned flag.
  const days = new Map<string, { filled: boolean; events: Map<DayEvent['kind'], boolean> }>()
  const dayAt = (day: string) => {
    const known = days.get(day) ?? { filled: false, events: new Map() }
    days.set(day, known)
    return known
  }
  const mark = (day: string | null | undefined, kind?: DayEvent['kind'], planned = false) => {
    if (!day) return
    const { events } = dayAt(day)
    if (!planned) dayAt(day).filled = true
    // One event per kind, and what took place wins in either order: a planned visit sets true and
    // a done one then sets false; after a done one, a planned one finds false and keeps it.
    if (kind) events.set(kind, planned && events.get(kind) !== false)
  }
  const markRow = ({ at, photoId }: Row, kind?: DayEvent['kind'], planned = false) => {
    const day = dayOf(at)
    mark(day, kind, planned)
    if (photoId) mark(day, 'photo')
  }

  // These rows are everyday ones: they fill their day and give no event, except for a photo.
  const { feedings, diapers, pumpings, marks, portions } = diary
  for (const row of [...feedings, ...diapers, ...pumpings, ...marks, ...portions]) markRow(row)
  for (const sleep of diary.sleeps) for (const day of sleptDays(sleep, now)) mark(day)
  markHealth(diary, now, markRow)
  for (const row of diary.weights) markRow(row, 'weight')
  for (const row of diary.solids) markRow(row, 'food')
  // For a moment with a photo markRow marks the photo twice, which changes nothing, as a day keeps
  // one event per kind.
  for (const row of diary.moments) markRow(row, row.photoId ? 'photo' : 'note')
  for (const { date } of diary.milestones) mark(date, 'mil')
  for (const { date } of diary.teeth) mark(date, 'tooth')
  // A vaccination has a day; its time says nothing.
  for (const { at, planned } of diary.vaccinations) mark(at?.slice(0, 10), 'shot', planned === true)
  for (const visit of diary.visits) markRow(visit, 'visit', visit.planned === true)
  for (const row of diary.labs) markRow(row, 'lab')

  // Goes through DAY_EVENTS, not the map, so the order of the rows doesn't matter. The flag is
  // tested against undefined because false is a real value: the event took place.
  const shown = ({ filled, events }: { filled: boolean; events: Map<DayEvent['kind'], boolean> }) => ({
    filled,
    events: DAY_EVENTS.flatMap((kind) => {
      const planned = events.get(kind)
      return planned === undefined ? [] : [{ kind, planned }]
    }),
  })
  return new Map([...days].map(([day, found]) => [day, shown(found)]))
}

function dayOf(time: Time | undefined): string | undefined {
  const at = instantOf(time)
  return Number.isNaN(at) ? undefined : diaryDayKey(at)
}

/**
 * Lists the diary days the sleep touches, up to now at the latest. From 1 March 22:00 to 2 March
 * 07:00 the loop takes the starts of the 1st and the 2nd and stops at that of the 3rd. A sleep
 * that starts after now gives no days.
 */
function sleptDays({ startedAt, endedAt }: Sleep, now: number): string[] {
  const start = instantOf(startedAt)
  const end = Math.min(now, endedAt ? instantOf(endedAt) : now)
  const days: string[] = []
  for (let day = diaryDayStartMs(start); start <= end && day <= end; day = nextDayStart(day)) {
    days.push(diaryDayKey(day))
  }
  return days
}

/** What belongs to an illness or is given every day is nothing special on its day. */
function markHealth(
  { health, illnesses }: DiaryDays,
  now: number,
  markRow: (row: HealthEntry, kind?: 'health') => void,
) {
  const courses = activeCourses(health, now)
  const illnessIds = new Set(illnesses.map(({ id }) => id))
  // Whole days, both ends included, with today as the end of an illness that lasts. Day keys
  // compare correctly as text because they run year, month, day. An illness without a readable
  // start gets an empty from, which matches no row.
  const spans = illnesses.map(({ at, untilAt }) => ({
    from: dayOf(at) ?? '',
    to: dayOf(untilAt) ?? diaryDayKey(now),
  }))
  for (const row of health) {
    const day = dayOf(row.at) ?? ''
    const isUsual =
      isCourseDose(row, courses) ||
      (row.id !== undefined && illnessIds.has(row.id)) ||
      spans.some(({ from, to }) => from !== '' && from <= day && day <= to)
    // Even a usual row goes to markRow, so that its day is filled and its photo shown.
    markRow(row, isUsual ? undefined : 'health')
  }
}

/**
 * How many months old a child is on a day on which that is celebrated: each month of the first year, then each
 * year. Both are day keys.
 */
export function monthBirthdayOn(birthDate: string, day: string): number | null {
  const [birthYear = 0, birthMonth = 0, birthDay = 0] = birthDate.split('-').map(Number)
  const [year = 0, month = 0, date = 0] = day.split('-').map(Number)
  // Short months have no 31st, so a child born then is celebrated on their last day: 30 April
  // counts, as 31 > 30, and 29 April doesn't.
  const isLastDay = addDays(day, 1).endsWith('-01')
  if (date !== birthDay && !(isLastDay && birthDay > date)) return null
  // Days can be left out, as the check above has settled them: from 2026-01-31 to 2026-04-30 it is
  // 4 - 1 = 3.
  const months = 12 * (year - birthYear) + month - birthMonth
  // Lets through 0 to 11, then 12, 24 and so on; 13 or a month before birth gives null.
  return months >= 0 && (months < 12 || months % 12 === 0) ? months : null
}
