/** Everything that was written down about a child in a stretch of days. */

import { DAY_MS } from '../../core/platform/spans'
import type { Kind } from '../../core/storage/diary'
import { isRunningMark } from '../rules/marks'
import { byText, instantOf } from '../rules/records'
import { type Baby, resolveBaby } from './baby'
import { milestonesOf, toothList } from './development'
import type { Diary } from './draft'
import { newestFirstById, parseTime } from './lists'
import { jsonResponse, Refusal, registerHandler } from './router'
import { rowsOfBaby, withoutOwner } from './rows'

/**
 * A stretch of just this length is still answered.
 */
const LONGEST_MS = 62 * DAY_MS
/** Days are written with four digits. */
const FIRST = Date.parse('1000-01-02T00:00:00Z')
/**
 * The end must lie before this, so that the day added to it stays within the year 9999. Beyond
 * that, toISOString writes a sign and six digits, and cutting off ten characters no longer gives a
 * day.
 */
const LAST = Date.parse('9999-12-31T00:00:00Z')

/**
 * Kinds that are placed by the single instant in at. Sleeps have two ends and vaccinations go by
 * day, so both are filtered apart.
 */
const TIMED_KINDS = [
  'feedings',
  'diapers',
  'weights',
  'pumpings',
  'health',
  'marks',
  'solids',
  'portions',
  'moments',
  'visits',
  'labs',
] as const satisfies Kind[]

/**
 * The instants run from from up to but not including to, while both days are included.
 */
type Range = { from: number; to: number; fromDay: string; toDay: string }

/** The stretch that a request names, and its days with one more at each end: the reader's own may be later or earlier. */
export function calendarRange(fromText: string | null, toText: string | null): Range | undefined {
  const from = parseTime(fromText)
  const to = parseTime(toText)
  if (from === undefined || to === undefined || to <= from || to - from > LONGEST_MS) return undefined
  if (from < FIRST || to >= LAST) return undefined
  // The day from 2026-03-08T00:00Z to 2026-03-09T00:00Z gives 2026-03-07 and 2026-03-10.
  const dayOf = (instant: number) => new Date(instant).toISOString().slice(0, 10)
  return { from, to, fromDay: dayOf(from - DAY_MS), toDay: dayOf(to + DAY_MS) }
}

registerHandler('GET', 'calendar', async (request) => {
  const { diary, query } = request
  // Settled before the child is looked up, so a bad range answers 400 even in a diary without
  // children.
  const range = calendarRange(query.get('from'), query.get('to'))
  if (!range) throw new Refusal(400, 'err.invalid')
  const { baby } = await resolveBaby(request)
  return jsonResponse(await calendarOf(diary, baby, range))
})

async function calendarOf(diary: Diary, baby: Baby, { from, to, fromDay, toDay }: Range) {
  // Days of the form 2026-03-08 sort as text just as they do in time, so no parsing is needed.
  const isDayInside = (day: unknown) => typeof day === 'string' && fromDay <= day && day <= toDay
  // The arguments are swapped to put the latest day first; entries of the same day are ordered by
  // name, also backwards, which keeps their order stable between requests.
  const latestDay = <Row extends { date?: string | null }>(nameOf: (row: Row) => string) => {
    return (a: Row, b: Row) => byText(b.date ?? '', a.date ?? '') || byText(nameOf(b), nameOf(a))
  }

  const timed = await Promise.all(
    TIMED_KINDS.map(async (kind) => {
      const rows = (await rowsOfBaby(diary, kind, baby)).filter((row) => {
        const at = instantOf(row.at)
        // Running marks and those of kind 'meal' stay out, as do solids flagged as earlier.
        const isShown = kind !== 'marks' || (!isRunningMark(row) && row.kind !== 'meal')
        return from <= at && at < to && isShown && !(kind === 'solids' && row.earlier)
      })
      return [kind, newestFirstById(rows).map(withoutOwner)] as const
    }),
  )
  // A sleep counts when it overlaps the stretch, so one that crosses midnight shows on both days.
  // One that ends exactly at the start does not, and one without an end is taken as still going
  // on.
  const sleeps = (await rowsOfBaby(diary, 'sleeps', baby)).filter(
    ({ startedAt, endedAt }) => instantOf(startedAt) < to && (!endedAt || instantOf(endedAt) > from),
  )
  // The first ten characters serve both a plain day and a full time. String keeps a value that is
  // not text from throwing: 7 becomes '7', which sorts after toDay and drops out.
  const vaccinations = (await rowsOfBaby(diary, 'vaccinations', baby)).filter(({ at }) =>
    isDayInside(String(at).slice(0, 10)),
  )
  // An illness may have ended up to a day before the start: for 8 March 00:00, an end at 04:00 on
  // the 7th still counts. Without untilAt it shows in each later stretch as well.
  const illnesses = (await rowsOfBaby(diary, 'health', baby)).filter(
    ({ kind, illRef, at, untilAt }) =>
      kind === 'symptom' && illRef && instantOf(at) < to && !(untilAt && instantOf(untilAt) < from - DAY_MS),
  )
  const milestones = (await milestonesOf(diary, baby)).filter(
    ({ date, undated }) => !undated && isDayInside(date),
  )
  const teeth = (await toothList(diary, baby)).filter(({ date }) => isDayInside(date))

  // Milestones, teeth and illnesses are rebuilt from named fields, so a field added to their rows
  // does not reach the reader until it is listed here. The sorts change only the arrays that the
  // filters above have made.
  return {
    ...Object.fromEntries(timed),
    sleeps: newestFirstById(sleeps, 'startedAt').map(withoutOwner),
    vaccinations: newestFirstById(vaccinations).map(withoutOwner),
    milestones: milestones
      .sort(latestDay(({ skill }) => skill))
      .map(({ skill, date, note = null, photoId = null, name }) => ({
        ...{ skill, date, note, photoId },
        ...(name && { name }),
      })),
    teeth: teeth.sort(latestDay(({ tooth }) => String(tooth))).map(({ tooth, date }) => ({ tooth, date })),
    illnesses: newestFirstById(illnesses).map(
      ({ id, at, untilAt = null, symptom = null, illRef, note = null }) => ({
        ...{ id, at, untilAt, symptom, illRef, note },
      }),
    ),
  }
}
