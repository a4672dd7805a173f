/** One day of a child, past and to come: its sleeps, the times between them, and its feedings. */

import { toDiaryWall } from '../../../core/platform/clock'
import { diaryDayStartMs, nextDayStart, parseDay } from '../../../core/platform/days'
import { HOUR_MS, MINUTE_MS } from '../../../core/platform/spans'
import { bedtimeStep } from '../../rules/bedtimeSteps'
import { type DayClock, intervalEstimate } from '../../rules/estimates'
import { feedIntervals, feedSessionTimes, feedStartMs, predictNextFeed } from '../../rules/feedingForecasts'
import { type FeedFrom, feedAnchorTime } from '../../rules/feedings'
import { type FeedPlan, feedPlanSlots } from '../../rules/feedPlan'
import { isNightSleep, nightSessions } from '../../rules/nights'
import { instantOf, type Sleep } from '../../rules/records'
import { wakeWindowForecast } from '../../rules/sleepForecasts'
import { bedtimeBridge, countsAsSleep, sleepLengthRange, wakeWindow } from '../../rules/sleepModels'
import { type Fed, feedDays } from './feedDays'
import { feedPattern, minuteOn, weekSleepPattern } from './patterns'

/**
 * The day's length on the clock; `typicalSleeps` adds or takes it away to move a bedtime or a
 * wake-up to the neighbouring day.
 */
const DAY_MINUTES = 1_440
const NOON = 720
/**
 * Both bounds are inclusive in `wakeSpans`: two sleeps 10 minutes apart leave a wake span between
 * them, two sleeps 9 minutes apart leave none.
 */
const LEAST_WAKE_MS = 10 * MINUTE_MS
const LONGEST_WAKE_MS = 8 * HOUR_MS
/**
 * Caps each forecast loop, so very short steps can't fill the day with endless entries.
 */
const MOST_FORECASTS = 30
const WEEK_DAYS = 7

export type DayPlanInput = {
  /** A day key. */
  day: string
  now: number
  /** Corrected when the child was born early. */
  birthDate: string
  sleeps: readonly Sleep[]
  feedings: readonly Fed[]
  /** Whether to look ahead. */
  forecast: boolean
  feedPlan?: FeedPlan | null
  /** By the id of a sleep, when a parent wants the next one to begin. */
  own?: ReadonlyMap<string, { at: number }>
  ownWakeMs?: number | null
  /**
   * Zero counts as unset, like null: `foreseeFeeds` then falls back to the forecast.
   */
  ownFeedMs?: number | null
  feedFrom?: FeedFrom
  bedGoalMin?: number | null
}

type Span = { from: number; to: number }
type PlannedSleep = Span & { night: boolean }
type PlannedFeed = { at: number; breast: boolean; solid?: boolean }
export type DayPlan = { sleeps: PlannedSleep[]; wakes: Span[]; feeds: PlannedFeed[] }

export function dayPlan(given: DayPlanInput): DayPlan {
  // The running sleep is the one without an end. If its start can't be read, `|| 0` keeps NaN out
  // of `Math.max`, which would otherwise make `now` NaN for the whole plan.
  const running = given.sleeps.find(({ endedAt }) => !endedAt)
  // The clock of the phone that wrote it may be ahead.
  const now = Math.max(given.now, running ? instantOf(running.startedAt) || 0 : 0)
  const input = { ...given, now }
  const from = parseDay(input.day).getTime()
  const to = nextDayStart(from)
  const plan = dayTimeline(input, from, to)
  if (!input.feedPlan) return plan
  const slots = feedPlanSlots(input.feedPlan, Math.max(now, from) - 1, to - 1)
  // Foreseen feeds lie at `now` or later, so this test drops them and the slots of the feed plan
  // take their place; sleeps and wakes stay as they were.
  const recorded = plan.feeds.filter(({ at }) => at < now)
  return { ...plan, feeds: [...recorded, ...slots.map(({ at }) => ({ at, breast: false }))] }
}

/**
 * Spans that only touch don't overlap: a sleep that ends exactly at `from` isn't part of the day.
 */
const overlaps = (from: number, to: number) => (span: Span) => span.to > from && span.from < to

/**
 * `night` is set on recorded sleeps only; foreseen ones carry just a `kind`, which may be null.
 */
type Timed = Span & { kind?: Sleep['kind']; night?: boolean }

/**
 * A day that begins after `now` comes from the weekly pattern alone. Any other day starts from the
 * records, and the forecast then adds to the same `sleeps` and `feeds` arrays.
 */
export function dayTimeline(input: DayPlanInput, from: number, to: number): DayPlan {
  const { now, forecast } = input
  if (from > now) return forecast ? typicalDay(input, from) : { sleeps: [], wakes: [], feeds: [] }

  // Nights are grouped from all given sleeps, before the day is cut out, so the edges of the day
  // don't split them.
  const nightIds = new Set(nightSessions(input.sleeps, now).flatMap(({ rows }) => rows.map(({ id }) => id)))
  const sleeps: Timed[] = input.sleeps.flatMap(({ id, startedAt, endedAt, kind }) => {
    const start = instantOf(startedAt)
    // Nothing recorded reaches past `now`. A running sleep ends there for the moment, and
    // `foreseeSleeps` may lengthen it later.
    const end = Math.min(endedAt ? instantOf(endedAt) : now, now)
    // A sleep begun this very moment has no length yet but is still shown; a finished one must end
    // after its start. An unreadable time makes the sum below NaN and drops the row.
    const isShown = !endedAt || end > start
    return isShown && !Number.isNaN(start + end)
      ? { from: start, to: end, kind, night: nightIds.has(id) }
      : []
  })
  const feeds: PlannedFeed[] = feedSessionTimes(input.feedings).map((at) => {
    // One mark stands for a whole feeding session, and the feeding that opened it decides whether
    // it shows as breast or solid.
    const first = input.feedings.find((feeding) => feedStartMs(feeding) === at)
    return { at, breast: first?.kind === 'breast', solid: first?.kind === 'solid' }
  })
  if (forecast && to > now) forecastAfterNow(input, { from, to }, sleeps, feeds)

  // Sorting has to wait until the forecast has added its sleeps, because `wakeSpans` relies on the
  // order of beginning.
  sleeps.sort((a, b) => a.from - b.from)
  // Recorded sleeps follow the nights found above, foreseen ones their `kind`, and only those
  // without either are judged by their hours.
  const isNight = ({ night, kind, ...span }: Timed) =>
    night ?? (kind ? kind === 'night' : isNightSleep(span.from, span.to))
  // Wakes are worked out from all sleeps and filtered afterwards, so one that began the evening
  // before is still found. Spans that cross an edge of the day keep their full length.
  return {
    sleeps: sleeps
      .filter(overlaps(from, to))
      .map((sleep) => ({ from: sleep.from, to: sleep.to, night: isNight(sleep) })),
    wakes: wakeSpans(sleeps, from, to, now).filter(overlaps(from, to)),
    feeds: feeds.filter(({ at }) => from <= at && at < to).sort((a, b) => a.at - b.at),
  }
}

/** The times between sleeps that count as being awake; `sleeps` come in the order of their beginning. */
export function wakeSpans(sleeps: readonly Span[], from: number, to: number, now: number): Span[] {
  const spans: Span[] = []
  // NaN stands for not knowing: both comparisons in `add` are then false, so no wake span is made
  // before the first sleep.
  let awakeSince = Number.NaN
  const add = (until: number) => {
    const ms = until - awakeSince
    if (ms >= LEAST_WAKE_MS && ms <= LONGEST_WAKE_MS) spans.push({ from: awakeSince, to: until })
  }
  for (const sleep of sleeps) {
    add(sleep.from)
    // Overlapping sleeps must not move the waking back. After 10:00–12:00, a sleep of 10:30–11:00
    // leaves it at 12:00. NaN is handled apart because `Math.max` would keep it for good.
    awakeSince = Number.isNaN(awakeSince) ? sleep.to : Math.max(awakeSince, sleep.to)
  }
  // The last span is still open: it runs to `now` if the child woke before, or to the end of the
  // day after a foreseen sleep. A waking exactly at `now` is a sleep still running, so nothing is
  // added.
  if (awakeSince < to && awakeSince !== now) add(awakeSince < now ? now : to)
  return spans.filter((span) => span.to > from)
}

function forecastAfterNow(input: DayPlanInput, window: Span, sleeps: Timed[], feeds: PlannedFeed[]) {
  const clock: DayClock = { origin: diaryDayStartMs(input.now) }
  foreseeSleeps(input, window, sleeps, clock)
  foreseeFeeds(input, window.to, feeds, clock)
}

function foreseeSleeps(input: DayPlanInput, { from, to }: Span, sleeps: Timed[], clock: DayClock) {
  const { birthDate, now, own, ownWakeMs, bedGoalMin } = input
  const rows = [...input.sleeps].sort((a, b) => instantOf(a.startedAt) - instantOf(b.startedAt))
  const running = rows.findLast(({ endedAt }) => !endedAt)
  // A running sleep goes before any finished one; with neither there is nothing to count from, and
  // no sleep is foreseen.
  const last = running ?? rows.findLast(countsAsSleep)
  if (!last) return

  const step = bedtimeStep(bedGoalMin, input.sleeps, diaryDayStartMs(now))
  const window = wakeWindowForecast(birthDate, input.sleeps, last, {
    ...clock,
    now,
    ownMs: ownWakeMs,
    bedtime: step?.at,
  })
  let wake = instantOf(last.endedAt)
  if (running) {
    const start = instantOf(running.startedAt)
    if (window.sleepMs === null) return
    // A sleep that outlasts its estimate ends now at the earliest: begun at 13:00 with 60 minutes
    // expected, at 14:20 it is drawn until 14:20, not 14:00.
    wake = Math.max(now, start + window.sleepMs)
    // Lengthens the entry already in the shared array, so the running sleep and its foreseen rest
    // stay one span.
    const shown = sleeps.find((sleep) => sleep.from === start)
    if (shown) shown.to = wake
  }
  // A parent's wish belongs to the finished sleep it follows, so it is ignored while the child
  // sleeps.
  const wished = running ? undefined : own?.get(last.id ?? '')?.at
  // A start that has passed moves up to now: wished for 15:00, at 15:10 the next sleep begins at
  // 15:10.
  let start = Math.max(now, wished ?? wake + window.usualMs)

  const bedMin = weekSleepPattern(input.sleeps, now)?.bedMin
  // A bedtime before noon on the clock, such as 00:30, would land on the morning of the shown day,
  // so it isn't used. 1_170 gives 19:30 of that day.
  const usualBed = bedMin !== undefined && bedMin >= NOON ? minuteOn(from)(bedMin) : undefined
  const bedtime = step?.at ?? usualBed
  for (let count = 0; count < MOST_FORECASTS && start < to; count += 1) {
    // The first start already comes from the wish or the wake window forecast; only later ones are
    // fitted to the bedtime.
    if (count > 0 && bedtime !== undefined) {
      start = bedtimeBridge(input.sleeps, { lastWake: wake, nextSleep: start, bedtime }, clock) ?? start
    }
    const isNight = step !== null && start >= step.at
    // When the step towards the goal lies before the usual bedtime, the length is looked up at the
    // usual one: a night foreseen at 19:10 with a usual bedtime of 19:45 gets the length expected
    // at 19:45.
    const length = sleepLengthRange(input.sleeps, isNight ? Math.max(start, usualBed ?? start) : start, clock)
    if (!length) return
    const hour = toDiaryWall(start).getUTCHours()
    // Starts from 5:00 until just before noon are day sleeps. Null leaves the others to
    // `isNightSleep`, which looks at both ends.
    const dayKind = hour >= 5 && hour < 12 ? 'day' : null
    wake = start + length.ms
    sleeps.push({ from: start, to: wake, kind: isNight ? 'night' : dayKind })
    start = wake + (ownWakeMs || wakeWindow(birthDate, input.sleeps, wake, { ...clock, now }).usualMs)
  }
}

function foreseeFeeds(input: DayPlanInput, to: number, feeds: PlannedFeed[], clock: DayClock) {
  const { feedings, feedFrom = 'start', now, ownFeedMs } = input
  // Every foreseen feed takes over the breast flag of the latest one known. The copy keeps the
  // sort from reordering the shared array.
  const breast = [...feeds].sort((a, b) => a.at - b.at).at(-1)?.breast ?? false
  const add = (first: number, gapAfter: (at: number) => number | undefined) => {
    // An overdue feed is expected now, and the ones after it count from there.
    let at = Math.max(now, first)
    for (let count = 0; count < MOST_FORECASTS && at < to; count += 1) {
      feeds.push({ at, breast })
      const gap = gapAfter(at)
      // Without a gap, or with one of 0, the next feed would fall on the same moment, so the chain
      // ends.
      if (!gap) return
      at += gap
    }
  }
  // The parent's interval replaces the forecast: last fed at 12:00 with three hours between, at
  // 13:00 the feeds are 15:00, 18:00 and 21:00. Unreadable times go first, as a single NaN would
  // spoil `Math.max`.
  if (ownFeedMs) {
    const times = feedings
      .map((feeding) => feedAnchorTime(feeding, feedFrom))
      .filter((at) => !Number.isNaN(at))
    if (times.length > 0) add(Math.max(...times) + ownFeedMs, () => ownFeedMs)
    return
  }
  const next = instantOf(predictNextFeed(feedings, { ...clock, now })?.at)
  if (Number.isNaN(next)) return
  const intervals = feedIntervals(feedings)
  add(next, (at) => intervalEstimate(intervals, at, clock)?.ms)
}

/** A day that hasn't begun, as the days of the last week were. */
export function typicalDay({ sleeps, feedings, now }: DayPlanInput, dayStart: number): DayPlan {
  const at = minuteOn(dayStart)
  const pattern = weekSleepPattern(sleeps, now)
  const feeds = feedPattern(feedDays(feedings, { days: WEEK_DAYS, now }))?.slots ?? []
  const spans = pattern ? typicalSleeps(pattern, at) : []
  return {
    sleeps: spans,
    wakes: spans.flatMap((sleep, index) => {
      // Only the time between two sleeps counts; what lies before the first or after the last of
      // them gives no wake span.
      const next = spans[index + 1]
      return next && next.from > sleep.to ? [{ from: sleep.to, to: next.from }] : []
    }),
    feeds: feeds.map(({ min, breast }) => ({ at: at(min), breast })),
  }
}

function typicalSleeps(
  { bedMin, upMin, napSlots }: NonNullable<ReturnType<typeof weekSleepPattern>>,
  at: (minute: number) => number,
): PlannedSleep[] {
  const night = (bed: number, up: number) => ({ from: at(bed), to: at(up), night: true })
  // A day usually holds the end of one night and the start of another. With bed at 1_260 and up at
  // 420 these run from -180 to 420 and from 1_260 to 1_860. A bedtime after midnight, such as 30,
  // gives one night that lies within the day.
  const nights =
    bedMin < upMin
      ? [night(bedMin, upMin)]
      : [night(bedMin - DAY_MINUTES, upMin), night(bedMin, upMin + DAY_MINUTES)]
  const naps = napSlots.map(({ startMin, ms }) => ({
    from: at(startMin),
    to: at(startMin) + ms,
    night: false,
  }))
  return [...nights, ...naps].sort((a, b) => a.from - b.from)
}
