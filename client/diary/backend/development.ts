/** How a child grows up: its teeth, what it has learned, what it does, and the months that its album can show. */

import { parseDay } from '../../core/platform/days'
import { isRecord, listOf } from '../../core/platform/outside'
import { DAY_MS } from '../../core/platform/spans'
import { teethKey, teethOf } from '../../core/storage/diary'
import { isActivityName, isOwn, OWN, ownActivityName } from '../rules/activities'
import { isDay } from '../rules/calendar'
import { isAirTummy, isRunningMark } from '../rules/marks'
import { instantOf } from '../rules/records'
import { isPrimaryTooth } from '../rules/teeth'
import { type Baby, resolveBaby } from './baby'
import type { Diary } from './draft'
import { parseTime } from './lists'
import { jsonResponse, Refusal, registerHandler } from './router'
import { done, rowsOfBaby } from './rows'

/** When something began to show, and when it was there. */
type Dated = { date?: string | null; since?: string | null }
/**
 * A tooth with a date is there; one with only a beginning is coming.
 */
export type Tooth = Dated & { tooth: number }
export type Milestone = Dated & {
  skill: string
  /**
   * Learned, but on a day that nobody knows: the date is then no real one, and the dashboard
   * leaves such a skill out of its newest.
   */
  undated?: boolean
  note?: string | null
  photoId?: string | null
  /** Of a milestone that the family has thought of. */
  name?: string | null
}

/**
 * Checks only the field that tells entries apart; the others are taken as stored.
 */
const isTooth = (value: unknown): value is Tooth => isRecord(value) && typeof value.tooth === 'number'
const isMilestone = (value: unknown): value is Milestone => isRecord(value) && typeof value.skill === 'string'

/**
 * Makes the refusal without throwing it, so that each caller's throw ends its own path.
 */
const invalid = () => new Refusal(400, 'err.invalid')

/** The days that a request tells, checked; what it doesn't tell is absent. */
function daysIn({ date = null, since }: Record<string, unknown>): {
  date: string | null
  since?: string | null
} {
  if (date !== null && !isDay(date)) throw invalid()
  if (since !== undefined && since !== null && !isDay(since)) throw invalid()
  // A missing beginning and a null one differ: the first keeps what is known, the second clears
  // it. A missing date is simply null.
  return { date, ...(since !== undefined && { since }) }
}

// ---- Teeth ----

export const toothList = async (diary: Diary, { id }: Baby) => (await teethOf(id, diary.meta)).filter(isTooth)

registerHandler('GET', 'teeth', async (request) => {
  const { baby } = await resolveBaby(request)
  const teeth = await toothList(request.diary, baby)
  // With coming=1 the teeth without a date are listed too, and gaps are filled with null.
  if (request.query.get('coming') === '1') {
    return jsonResponse(teeth.map(({ tooth, date = null, since = null }) => ({ tooth, date, since })))
  }
  return jsonResponse(teeth.flatMap(({ tooth, date }) => (date ? { tooth, date } : [])))
})

registerHandler('PUT', 'teeth', async (request) => {
  const { body, diary } = request
  const { baby } = await resolveBaby(request)
  const sent = isRecord(body) ? body : {}
  const { tooth } = sent
  if (!isPrimaryTooth(tooth)) throw invalid()
  const { date, since: told } = daysIn(sent)
  const teeth = await toothList(diary, baby)
  const known = teeth.find((one) => one.tooth === tooth)
  // A request that tells only the date keeps the beginning noted earlier, so both stay together.
  const since = told === undefined ? (known?.since ?? null) : told
  // Days written as year, month and day compare as text in the order of time. The beginning may be
  // the stored one, so a date before it is refused as well.
  if (since && date && since > date) throw invalid()
  // A tooth that came through doesn't go back to coming.
  if (!date && since && known?.date && known.since !== since) return done()
  const others = teeth.filter((one) => one !== known)
  // Asks for what the request told, not for the merged beginning: a request with neither date nor
  // beginning removes the tooth, even if a beginning was known. Otherwise the new entry replaces
  // the old one and moves to the end of the list.
  diary.setMeta(teethKey(baby.id), date || told ? [...others, { tooth, date, since }] : others)
  return done()
})

// ---- Milestones ----

const LONGEST_NAME = 60
/**
 * One list for each child, kept as a single value: a change rewrites the whole list.
 */
const milestonesKey = (babyId: string) => `milestones:${babyId}`

export const milestonesOf = async (diary: Diary, { id }: Baby): Promise<Milestone[]> =>
  listOf(await diary.meta(milestonesKey(id))).filter(isMilestone)

registerHandler('GET', 'milestones', async (request) => {
  const { diary, query } = request
  const { baby } = await resolveBaby(request)
  const all = await milestonesOf(diary, baby)
  // Skills that the family has thought of are told only to a caller that asks for them.
  const milestones = query.get('own') === '1' ? all : all.filter(({ skill }) => !isOwn(skill))
  // The short answer has only what the child has reached, and doesn't tell which dates are
  // unknown.
  if (query.get('trying') !== '1') {
    return jsonResponse(
      milestones.flatMap(({ skill, date, note = null, photoId = null }) =>
        date ? { skill, date, note, photoId } : [],
      ),
    )
  }
  return jsonResponse(
    milestones.map(
      ({ skill, date = null, since = null, undated, note = null, photoId = null, name = null }) => ({
        ...{ skill, date, since, undated: undated === true, note, photoId },
        ...(isOwn(skill) && { name }),
      }),
    ),
  )
})

/**
 * An empty text counts as none.
 */
const textIn = (value: unknown) => (typeof value === 'string' && value ? value : null)

// Replaces the milestone as a whole: a note or photo that isn't sent again is lost. Only the
// beginning is carried over when the request leaves it out.
registerHandler('PUT', 'milestones', async (request) => {
  const { body, diary } = request
  const { baby } = await resolveBaby(request)
  const sent = isRecord(body) ? body : {}
  const { skill } = sent
  if (typeof skill !== 'string') throw invalid()
  // Trimmed before it is cut, so spaces in front don't use up the length. Anything but a text
  // gives an empty name.
  const name = textIn(sent.name)?.trim().slice(0, LONGEST_NAME) ?? ''
  const { date, since: told } = daysIn(sent)
  // A name is needed only where something will be stored; removing a milestone works without one.
  if (isOwn(skill) && (date || told) && !name) throw invalid()

  const milestones = await milestonesOf(diary, baby)
  const known = milestones.find((one) => one.skill === skill)
  const since = told === undefined ? (known?.since ?? null) : told
  if (date && told && told > date) throw invalid()
  // What a child can do already it doesn't begin to learn.
  if (!date && told && known?.date) return done()
  const others = milestones.filter((one) => one !== known)
  const learned: Milestone = {
    skill,
    date,
    since,
    undated: date !== null && !!sent.undated,
    note: textIn(sent.note),
    photoId: textIn(sent.photoId),
    ...(isOwn(skill) && { name }),
  }
  // As with teeth, a request with neither a date nor a beginning removes the entry.
  diary.setMeta(milestonesKey(baby.id), date || told ? [...others, learned] : others)
  return done()
})

// ---- What a child does ----

registerHandler('GET', 'marks/tummy/today', async (request) => {
  const { diary, now, query } = request
  const { baby } = await resolveBaby(request)
  // Without a start from the caller this is the last 24 hours, not the calendar day.
  const from = parseTime(query.get('from')) ?? now - DAY_MS
  const marks = (await rowsOfBaby(diary, 'marks', baby)).filter(
    (mark) =>
      mark.kind === 'tummy' && !isAirTummy(mark) && !isRunningMark(mark) && instantOf(mark.at) >= from,
  )
  // A duration that is no number adds nothing to the time, but its mark is still counted.
  const totalMs = marks.reduce(
    (sum, { durationMs }) => sum + (typeof durationMs === 'number' ? durationMs : 0),
    0,
  )
  return jsonResponse({ totalMs, count: marks.length })
})

registerHandler('POST', 'marks/activity/rename', async (request) => {
  const { body, diary } = request
  const { baby } = await resolveBaby(request)
  const { from, to } = isRecord(body) ? body : {}
  // The old name must be valid as it stands, since it is compared exactly with the marks. The new
  // one only needs the prefix here, because it is tidied first.
  if (!isOwn(from) || !isActivityName(from) || !isOwn(to)) throw invalid()
  // A long name is cut, and not refused.
  const name = ownActivityName(to.slice(OWN.length))
  // Checked after tidying, as this is the text that will be stored.
  if (!isActivityName(name)) throw invalid()
  // Nothing to write when tidying leads back to the old name.
  if (name === from) return jsonResponse({ ok: true, count: 0 })
  const marks = (await rowsOfBaby(diary, 'marks', baby)).filter(
    (mark) => mark.kind === 'activity' && mark.name === from,
  )
  // put replaces the whole row, so the other fields of the mark are copied along.
  for (const mark of marks) diary.put('marks', { ...mark, name })
  return jsonResponse({ ok: true, count: marks.length })
})

// ---- The album ----

/** The months of life, from 1, of which there is something to see. */
async function ageMonthsWithRecords(diary: Diary, baby: Baby): Promise<number[]> {
  const birth = parseDay(String(baby.birthDate))
  // Sleeps are placed by when they began; the other kinds by their own time.
  const dated = await Promise.all(
    (['feedings', 'diapers', 'weights', 'marks', 'moments', 'sleeps'] as const).map(async (kind) =>
      (await rowsOfBaby(diary, kind, baby)).map((row) => (kind === 'sleeps' ? row.startedAt : row.at)),
    ),
  )
  const learned = [...(await toothList(diary, baby)), ...(await milestonesOf(diary, baby))]
  // The day of birth is among the times, so month 1 is there even in a diary without entries.
  const times = [baby.birthDate, ...dated.flat(), ...learned.map(({ date }) => date)]
  const months = times.flatMap((time) => {
    // Without a text there is no day: the count becomes NaN, fails the comparison below and adds
    // no month.
    const day = typeof time === 'string' ? parseDay(time) : new Date(Number.NaN)
    // Calendar months, less one if the day of birth hasn't been reached in the month. Born on 31
    // January, a child has 2 - 1 = 1 month behind it on 3 March, which is in month 2.
    const passed =
      (day.getFullYear() - birth.getFullYear()) * 12 +
      (day.getMonth() - birth.getMonth()) -
      Number(day.getDate() < birth.getDate())
    // What is dated before the birth belongs to no month.
    return passed >= 0 ? passed + 1 : []
  })
  // Sorted as numbers; the default order goes by text and would put 14 before 2.
  return [...new Set(months)].sort((a, b) => a - b)
}

registerHandler('GET', 'album', async (request) => {
  const { baby } = await resolveBaby(request)
  return jsonResponse(await ageMonthsWithRecords(request.diary, baby))
})
