/** The widget's plan of today and tomorrow: what was, what is expected, and the visits. */

import { diaryDayKey, diaryDayStartMs, historyStart, parseDay } from '../../../core/platform/days'
import { MINUTE_MS } from '../../../core/platform/spans'
import { resolveUnits } from '../../../core/platform/units'
import { verbLabel } from '../../../core/text/labels'
import { ageBaseDate } from '../../rules/ages'
import { addDays } from '../../rules/calendar'
import { featureOn } from '../../rules/features'
import { mealsAsFeedings } from '../../rules/meals'
import { instantOf, type Time } from '../../rules/records'
import { diaryText } from '../../texts'
import type { Dashboard } from '../dashboard'
import { bedShifts } from '../plan/bedShifts'
import type { DiaryDays } from '../plan/dayMarks'
import { dayPlan } from '../plan/dayPlan'

/**
 * The clock of the plan moves in steps of five minutes, so runs within the same step plan from the
 * same moment unless a sleep has begun since.
 */
const STEP_MS = 5 * MINUTE_MS

export type Switches = Readonly<Record<string, unknown>> | undefined

/** `g` marks what is only expected. */
type Guessed<Part> = Part & { g?: true }
type Span = { from: number; to: number }

/**
 * Gives null without a baby. Rows of the dashboard and of the calendar are first merged into one
 * list each, a list staying empty where its feature is off; then dayPlan runs once per day, and
 * the spans of both days are joined before anything is marked as expected.
 */
export function planPayload(
  calendar: DiaryDays,
  dashboard: Dashboard,
  lang: string,
  features: Switches,
  units: unknown,
  now: number,
) {
  const { baby, since } = dashboard
  if (!baby) return null
  const isFed = featureOn(features, 'feeding') || featureOn(features, 'breastfeeding')
  // Divides the two sources: from this moment on only the dashboard's rows count, so a later row
  // that only the calendar has is left out.
  const seenFrom = historyStart(now).getTime()
  const sleeps = featureOn(features, 'sleep')
    ? withOlder(since?.sleeps, calendar.sleeps, ({ startedAt }) => startedAt, seenFrom)
    : []
  const portions = withOlder(since?.portions, calendar.portions, ({ at }) => at, seenFrom)
  const feedings = isFed
    ? [
        ...withOlder(since?.feedings, calendar.feedings, ({ at, startedAt }) => at ?? startedAt, seenFrom),
        ...mealsAsFeedings(portions),
      ]
    : []

  // The start of a sleep without an end. When there is none, the result may be NaN, which would
  // spoil Math.max below; `|| 0` makes it harmless.
  const running = instantOf(sleeps.find(({ endedAt }) => !endedAt)?.startedAt)
  // At 10:07 the plan is made for 10:05. A sleep begun at 10:06 moves it to 10:06, as otherwise
  // the running sleep would lie ahead of planTime and be marked as expected.
  const planTime = Math.max(now - (now % STEP_MS), running || 0)
  const today = diaryDayKey(planTime)
  const days = [today, addDays(today, 1)].map((day) =>
    dayPlan({
      day,
      now: planTime,
      birthDate: ageBaseDate(baby, planTime),
      sleeps,
      feedings,
      forecast: true,
      feedPlan: dashboard.feedPlan,
      own: bedShifts(),
      ownWakeMs: inMs(baby.wakeOwnMin),
      ownFeedMs: inMs(baby.feedOwnMin),
      feedFrom: dashboard.feedFrom,
      bedGoalMin: baby.bedGoalMin,
    }),
  )
  // The start alone decides: a span that began before planTime and ends after it stays unmarked,
  // and so does one that begins exactly then. The mark is left out rather than set to false.
  const guessed = <Part extends object>(part: Part, at: number): Guessed<Part> =>
    at > planTime ? { ...part, g: true } : part

  // The sleeps have to be joined before the wakes are cut, since afterSleep needs the full length
  // of a night that both days tell of.
  const asleep = joined(days.flatMap((day) => day.sleeps))
  const awake = joined(days.flatMap((day) => day.wakes)).flatMap((wake) => afterSleep(wake, asleep))

  return {
    sleeps: asleep.map((sleep) => guessed(sleep, sleep.from)),
    wakes: awake.map((wake) => guessed(wake, wake.from)),
    feeds: days.flatMap((day) => day.feeds).map((feed) => guessed(feed, feed.at)),
    events: visitsFrom(calendar, lang, now),
    h12: resolveUnits(units).clock === '12',
    title: diaryText(lang, 'plan.open'),
    sleep: diaryText(lang, 'hist.sleep'),
    night: diaryText(lang, 'plan.night'),
    nextSleep: diaryText(lang, 'widget.nextSleep'),
    wake: diaryText(lang, 'plan.wake'),
    feed: diaryText(lang, 'plan.nextFeed'),
    awake: verbLabel(lang, baby.sex, 'awake'),
    overdue: diaryText(lang, 'wake.overdue'),
    feedDue: diaryText(lang, 'tile.feedDue'),
    now: diaryText(lang, 'lbl.now'),
    few: diaryText(lang, 'plan.few'),
  }
}

/**
 * Zero counts as not set, just like null: 90 gives 5,400,000 and 0 gives null.
 */
const inMs = (minutes: number | null | undefined) => (minutes ? minutes * MINUTE_MS : null)

/** What the dashboard tells, and from the calendar what is older than that. */
function withOlder<Row extends { id?: string }>(
  recent: readonly Row[] | undefined = [],
  all: readonly Row[],
  timeOf: (row: Row) => Time | undefined,
  seenFrom: number,
): Row[] {
  // A recent row may have begun before seenFrom, and then the calendar has it too; its id keeps it
  // from being listed twice, and the dashboard's row wins.
  const known = new Set(recent.map(({ id }) => id))
  return [...all.filter((row) => instantOf(timeOf(row)) < seenFrom && !known.has(row.id)), ...recent]
}

/** Both days tell of a night between them; it is one. */
function joined<Part extends Span>(parts: readonly Part[]): Part[] {
  // Sorting works on a copy, and a merged span is a new object, so the caller's parts stay as they
  // were.
  const spans: Part[] = []
  for (const part of [...parts].sort((a, b) => a.from - b.from)) {
    // After sorting by start, only the last span can still touch the next part. 20:00–06:00 and
    // 22:00–07:00 become 20:00–07:00, with the other fields of the earlier one. Spans that merely
    // meet are joined too, and Math.max keeps the end when the later part lies wholly inside.
    const last = spans.at(-1)
    if (last && part.from <= last.to) spans.splice(-1, 1, { ...last, to: Math.max(last.to, part.to) })
    else spans.push(part)
  }
  return spans
}

/** This night may be foreseen as longer than the one that usually ends before tomorrow: nobody is awake in it. */
function afterSleep<Part extends Span>(wake: Part, sleeps: readonly Span[]): Part[] {
  // With a sleep of 20:00–07:30, a wake of 07:00–09:00 becomes 07:30–09:00, and one of 07:00–07:20
  // vanishes. Only the start is looked at: a wake that begins before a sleep and runs into it is
  // kept whole.
  const sleep = sleeps.find(({ from, to }) => from < wake.from && wake.from < to)
  const from = sleep?.to ?? wake.from
  return from < wake.to ? [{ ...wake, from }] : []
}

/**
 * Covers two diary days, with the visits of today that are already over. For a day key of the 3rd
 * the end is what parseDay gives for the 5th, itself excluded.
 */
function visitsFrom({ visits }: DiaryDays, lang: string, now: number) {
  const from = diaryDayStartMs(now)
  const to = parseDay(addDays(diaryDayKey(now), 2)).getTime()
  // Times are turned into instants first, so that the filter and the sort compare plain numbers; a
  // visit without `whom` gets the general word for an appointment.
  return visits
    .map(({ at, whom }) => ({ at: instantOf(at), label: whom || diaryText(lang, 'vac.appointment') }))
    .filter(({ at }) => at >= from && at < to)
    .sort((a, b) => a.at - b.at)
}
