/** What a usual day of the last week was like: when the child was fed, and when it slept. */

import { diaryDayKey, diaryDayStartMs, minuteOfDay, parseDay } from '../../../core/platform/days'
import { HOUR_MS, MINUTE_MS } from '../../../core/platform/spans'
import { addDays } from '../../rules/calendar'
import { intervalEstimate } from '../../rules/estimates'
import { FEED_GAP_MAX_MS } from '../../rules/feedings'
import { nightSessions } from '../../rules/nights'
import { instantOf, type Sleep } from '../../rules/records'
import { sleepLengths, wakeGaps } from '../../rules/sleepModels'
import type { FeedDay } from './feedDays'

const DAY_MINUTES = 1_440
const NOON = 720
const LEAST_FEED_DAYS = 3
const LONGEST_SLEEP_MS = 16 * HOUR_MS
const LEAST_VALUES = 5
const MOST_NAPS = 16
const LAST_NAP_BEFORE_BED = 30
const LEAST_NAP = 15
const WEEK_DAYS = 7

/**
 * An even count takes the rounded mean of the middle two: 1, 2, 3, 4 gives 2.5 and so 3. An empty
 * list gives 0, which callers can't tell from a real 0.
 */
export function medianRounded(values: readonly number[]): number {
  const sorted = [...values].sort((a, b) => a - b)
  const middle = sorted.length >> 1
  const upper = sorted[middle] ?? 0
  return sorted.length % 2 ? upper : Math.round(((sorted[middle - 1] ?? 0) + upper) / 2)
}

/** Between which values half of them lie; nothing when there are too few. */
export function quartilesOf(values: readonly number[]): [number, number] | null {
  if (values.length < LEAST_VALUES) return null
  const sorted = [...values].sort((a, b) => a - b)
  // Takes the nearest value that was really there, without a mean: of five sorted values, those at
  // index 1 and 3.
  const at = (share: number) => sorted[Math.round(share * (sorted.length - 1))] ?? 0
  return [at(0.25), at(0.75)]
}

/** The moment of a minute of the day, on the day that holds another moment. */
export function minuteOn(moment: number): (minute: number) => number {
  const day = diaryDayKey(moment)
  return (minute) => {
    // Minutes may lie outside the day: -180 gives the day before and a rest of 1_260, so 21:00
    // there.
    const date = addDays(day, Math.floor(minute / DAY_MINUTES))
    // `%` keeps the sign in JavaScript, so the length of the day is added before the second
    // remainder.
    const rest = ((minute % DAY_MINUTES) + DAY_MINUTES) % DAY_MINUTES
    // The moment is read from a date and a clock time instead of adding milliseconds to midnight,
    // so a day of 23 or 25 hours doesn't shift it.
    const clock = [Math.floor(rest / 60), rest % 60].map((part) => String(part).padStart(2, '0')).join(':')
    return parseDay(`${date}T${clock}`).getTime()
  }
}

// ---- Feedings ----

export function feedPattern(days: readonly FeedDay[]) {
  // Days on which nothing was written down would pull the medians towards 0, so they are left out;
  // fewer than three others make no pattern.
  const fed = days.filter(({ count }) => count > 0)
  if (fed.length < LEAST_FEED_DAYS) return null
  const medianOf = (numberIn: (day: FeedDay) => number) => medianRounded(fed.map(numberIn))
  const total = (numberIn: (day: FeedDay) => number) => fed.reduce((sum, day) => sum + numberIn(day), 0)
  const feeds = medianOf(({ count }) => count)
  // Lines up the first feed of each day, then the second and so on. A slot stays when at least
  // half of the days reach it: with counts 6, 6, 6, 5, 4 the sixth is there on three of five days
  // and stays. It is a breast slot only by a clear majority, not at a tie.
  const slots = Array.from({ length: feeds }, (_, index) => fed.flatMap(({ marks }) => marks[index] ?? []))
    .filter((marks) => marks.length * 2 >= fed.length)
    .map((marks) => ({
      min: medianRounded(marks.map(({ at }) => minuteOfDay(at))),
      breast: marks.filter(({ breast }) => breast).length * 2 > marks.length,
    }))

  // Only gaps with both feeds in the daytime count, so the long one of the night doesn't stretch
  // the usual interval.
  const dayGaps = fed.flatMap(({ marks }) =>
    marks.flatMap((mark, index) => {
      const next = marks[index + 1]
      return next && !mark.night && !next.night ? [next.at - mark.at] : []
    }),
  )
  // Amounts of 0 are dropped like missing ones, so they don't lower the usual bottle.
  const volumes = fed.flatMap(({ rows }) => rows.flatMap(({ amountMl }) => amountMl || []))
  // The longest gap of each day stands for its night. The first feed of the next fed day is added
  // so that a gap across midnight is seen; gaps above the limit are left out, and a day with none
  // left gives no value.
  const nightGaps = fed.flatMap(({ marks }, index) => {
    const times = [...marks, ...(fed[index + 1]?.marks.slice(0, 1) ?? [])].map(({ at }) => at)
    const gaps = times.slice(1).map((at, before) => at - (times[before] ?? at))
    const sound = gaps.filter((gap) => gap <= FEED_GAP_MAX_MS)
    return sound.length > 0 ? [Math.max(...sound)] : []
  })
  return {
    feeds,
    ml: medianOf(({ ml }) => ml),
    breastMs: medianOf(({ breastMs }) => breastMs),
    nightFeeds: medianOf(({ nightCount }) => nightCount),
    gapMs: medianRounded(dayGaps),
    perMl: medianRounded(volumes),
    nightGapMs: medianRounded(nightGaps),
    firstMin: medianOf(({ marks }) => minuteOfDay(marks[0]?.at ?? 0)),
    lastMin: medianOf(({ marks }) => minuteOfDay(marks.at(-1)?.at ?? 0)),
    weekFeeds: total(({ count }) => count),
    weekMl: total(({ ml }) => ml),
    weekBreastMs: total(({ breastMs }) => breastMs),
    slots,
  }
}

// ---- Sleep ----

type NapSlot = { startMin: number; endMin: number; ms: number }

export type SleepPattern = {
  bedMin: number
  upMin: number
  /**
   * Null with fewer than five nights. The first value can be the larger one, as with 23:30 to
   * 00:30, which is 1_410 and 30.
   */
  bedSpread: [number, number] | null
  upSpread: [number, number] | null
  nightMs: number
  dayMs: number
  totalMs: number
  naps: number
  napSlots: NapSlot[]
  napRange: [number, number] | null
  napLen: [number, number] | null
}

/** Minutes from noon on belong to the next day: 21:00 is three hours before it. */
const bedMinute = (moment: number) => {
  // Without the shift, bedtimes of 23:00 and 01:00 would be 1_380 and 60, with a median at noon;
  // as -60 and 60 they meet at midnight.
  const minute = minuteOfDay(moment)
  return minute >= NOON ? minute - DAY_MINUTES : minute
}
/**
 * Turns such a minute back into one of the clock, so -180 becomes 1_260.
 */
const onClock = (bed: number) => (bed < 0 ? bed + DAY_MINUTES : bed)

/** `days` are the sleeps of one calendar day each, the last one of today. */
export function sleepPattern(
  days: readonly (readonly Sleep[])[],
  { now }: { now: number },
): SleepPattern | null {
  const endOf = (sleep: Sleep) => (sleep.endedAt ? instantOf(sleep.endedAt) : now)
  // A sleep that touches two days may be listed under both; the map keeps it once.
  const byId = new Map(days.flat().map((sleep) => [sleep.id, sleep]))
  // Sleeps of 16 hours or more are left out before anything is measured. The order of beginning
  // matters too: it makes the first nap of one day comparable with the first of another.
  const sleeps = [...byId.values()]
    .filter((sleep) => endOf(sleep) - instantOf(sleep.startedAt) < LONGEST_SLEEP_MS)
    .sort((a, b) => instantOf(a.startedAt) - instantOf(b.startedAt))

  const sessions = nightSessions(sleeps, now)
  // A night is over only from 8:00 on its date, so an early waking today doesn't yet count as the
  // usual one.
  const isOver = (date: string) => now >= minuteOn(parseDay(date).getTime())(8 * 60)
  const nights = sessions.filter(({ date, open }) => !open && isOver(date))
  // Without a single finished night there is no pattern at all, not even for naps.
  if (nights.length === 0) return null
  const complete = new Set(nights.map(({ date }) => date))
  // Taken from all sessions, also those still open, so the sleeps of an unfinished night don't
  // pass for naps.
  const nightIds = new Set(sessions.flatMap(({ rows }) => rows.map(({ id }) => id)))

  const beds = nights.map(({ from }) => bedMinute(from))
  const ups = nights.map(({ to }) => minuteOfDay(to))
  const bedMin = onClock(medianRounded(beds))
  const upMin = medianRounded(ups)
  const bedSpread = quartilesOf(beds)

  const naps = new Map<string, { start: number; ms: number }[]>()
  for (const sleep of sleeps) {
    // A nap still running has no length yet.
    if (!sleep.endedAt || nightIds.has(sleep.id)) continue
    const start = instantOf(sleep.startedAt)
    const day = diaryDayKey(start)
    naps.set(day, [...(naps.get(day) ?? []), { start, ms: endOf(sleep) - start }])
  }
  // Naps are counted only on days between two finished nights: 3 March needs those dated 3 and 4
  // March. A day in progress would otherwise lower the count.
  const wholeDays = [...complete].filter((date) => {
    const next = addDays(date, 1)
    return complete.has(next) && now >= parseDay(next).getTime()
  })
  // A whole day without naps counts as 0 and isn't skipped.
  const napsOf = (date: string) => naps.get(date) ?? []
  const counts = wholeDays.map((date) => napsOf(date).length)
  const napTotals = wholeDays.map((date) => napsOf(date).reduce((sum, { ms }) => sum + ms, 0))
  const count = medianRounded(counts)
  const nightMs = medianRounded(nights.map(({ sleepMs }) => sleepMs))
  const dayMs = medianRounded(napTotals)

  // The fallback when stepping through the day finds no nap: the median start and end of the first
  // nap of each day, then of the second, up to the usual count.
  const usual = (): NapSlot[] =>
    Array.from({ length: count }, (_, index) => [...naps.values()].flatMap((some) => some[index] ?? []))
      .filter((some) => some.length > 0)
      .map((some) => {
        const startMin = medianRounded(some.map(({ start }) => minuteOfDay(start)))
        const endMin = medianRounded(
          some.map(({ start, ms }) => minuteOfDay(start) + Math.round(ms / MINUTE_MS)),
        )
        return { startMin, endMin, ms: Math.max(0, endMin - startMin) * MINUTE_MS }
      })
  const foreseen =
    count > 0 ? typicalNapSlots(sleeps, nightIds, { upMin, bedMin, day: diaryDayKey(now) }) : []
  return {
    bedMin,
    upMin,
    bedSpread: bedSpread && [onClock(bedSpread[0]), onClock(bedSpread[1])],
    upSpread: quartilesOf(ups),
    nightMs,
    dayMs,
    totalMs: nightMs + dayMs,
    naps: count,
    napSlots: foreseen.length > 0 ? foreseen : usual(),
    napRange: quartilesOf(counts),
    napLen: quartilesOf([...naps.values()].flat().map(({ ms }) => Math.round(ms / MINUTE_MS))),
  }
}

/** The naps of the day after, one after the other, each as long after the last as the child stays awake. */
function typicalNapSlots(
  sleeps: readonly Sleep[],
  nightIds: ReadonlySet<string | undefined>,
  { upMin, bedMin, day }: { upMin: number; bedMin: number; day: string },
): NapSlot[] {
  // The slots are laid out on tomorrow, a day that lies wholly ahead, and then returned as minutes
  // of the day.
  const tomorrow = parseDay(addDays(day, 1)).getTime()
  const at = minuteOn(tomorrow)
  const clock = { origin: tomorrow }
  const nightTimes = sleeps
    .filter(({ id }) => nightIds.has(id))
    .map(({ startedAt, endedAt }) => ({ from: instantOf(startedAt), to: instantOf(endedAt) }))
  // Awake in the night is no wake window of the day.
  const gaps = wakeGaps(sleeps).filter(
    ({ at: from, ms }) =>
      !(nightTimes.some(({ to }) => to === from) && nightTimes.some((night) => night.from === from + ms)),
  )
  // Night sleeps are kept out, so they can't lengthen the expected naps.
  const lengths = sleepLengths(sleeps.filter(({ id }) => !nightIds.has(id)))
  // A bedtime after midnight belongs to the following day: bed at 30 and up at 420 give minute
  // 1_470.
  const bedtime = at(bedMin < upMin ? bedMin + DAY_MINUTES : bedMin)
  const minuteAt = (moment: number) => Math.round((moment - diaryDayStartMs(tomorrow)) / MINUTE_MS)

  const slots: NapSlot[] = []
  let moment = at(upMin)
  while (slots.length < MOST_NAPS) {
    const gap = intervalEstimate(gaps, moment, clock)
    // A nap must begin at least 30 minutes before bed. With bed at 19:30, a child awake since
    // 16:00 for 3 hours 15 minutes would begin at 19:15, so the day ends without it.
    if (!gap || moment + gap.ms > bedtime - LAST_NAP_BEFORE_BED * MINUTE_MS) break
    const start = moment + gap.ms
    const length = intervalEstimate(lengths, start, clock)
    if (!length) break
    const lastGap = intervalEstimate(gaps, start + length.ms, clock)?.ms ?? 0
    // The nap is cut short to leave room for the last wake window: from 16:30 for 90 minutes, with
    // two hours awake before a bedtime of 19:30, it ends at 17:30 instead of 18:00.
    const end = Math.min(start + length.ms, bedtime - lastGap)
    // A nap cut below 15 minutes is dropped, and no later one is tried. This also stops the loop
    // when the end falls before the start.
    if (end - start < LEAST_NAP * MINUTE_MS) break
    slots.push({ startMin: minuteAt(start), endMin: minuteAt(end), ms: end - start })
    moment = end
  }
  return slots
}

/** The pattern of the last seven calendar days. */
export function weekSleepPattern(sleeps: readonly Sleep[], now: number): SleepPattern | null {
  // Today is one of the seven, so the week begins six days back: on 10 March, with 4 March.
  const from = parseDay(addDays(diaryDayKey(now), 1 - WEEK_DAYS)).getTime()
  // A sleep that began before the week but ended within it still counts; one that starts after
  // `now` doesn't.
  const recent = sleeps.filter(({ startedAt, endedAt }) => {
    const end = endedAt ? instantOf(endedAt) : now
    return end > from && instantOf(startedAt) <= now
  })
  // The whole week goes in as a single list, which works because `sleepPattern` joins its lists
  // and finds the days from the times.
  return sleepPattern([recent], { now })
}
