/** A child's day as the widget draws it: what goes on, what there was today, and what is usual. */

import { diaryDayStartMs, parseDay } from '../../../core/platform/days'
import { formatSmallWeight, formatVolume, METRIC } from '../../../core/platform/units'
import { ageText } from '../../../core/text/age'
import { textOf } from '../../../core/text/lookup'
import { correctedBirthDate } from '../../rules/ages'
import { isDiaperUse } from '../../rules/diapers'
import { featureOn } from '../../rules/features'
import { feedAnchorTime, isFeedStale, normFeedFrom } from '../../rules/feedings'
import { currentLeap } from '../../rules/leaps'
import { feedingsWithMeals, lastMealOf } from '../../rules/meals'
import { instantOf, isoOf } from '../../rules/records'
import { type DayOrder, todaySleepView } from '../../rules/sleepDays'
import { isWakeStale } from '../../rules/sleepModels'
import type { Dashboard, Sex } from '../dashboard'
import type { DueCheck } from '../growth/checks'
import { babyAgeMonths, percentileText } from '../growth/percentiles'
import type { Switches } from './dayPlanCard'
import { widgetLabels } from './labels'

/**
 * What the snapshot needs besides the dashboard. `features` decides about `breastOn` and the
 * leap's name, and `sex` goes to the labels.
 */
type Asked = {
  sex: Sex
  /** What the family should see to first. */
  due?: Pick<DueCheck, 'kind' | 'at'>
  features: Switches
  /** Whether the widget may tell the child's name. */
  showName: boolean
  /**
   * Only undefined falls back to METRIC; null would be passed on as it is.
   */
  units?: unknown
  /** The feeding that goes on still has something to send. */
  feedNowQueued: boolean
}

/**
 * Joins the core fields with those that depend on the family's choices. The start of the day and
 * the ages of entries all come from the same `now`, so pass it on when adding a field. The labels
 * are spread last and would win over a field of the same name.
 */
export function widgetSnapshot(
  dashboard: Dashboard,
  lang: string,
  { sex, due, features, showName, units = METRIC, feedNowQueued }: Asked,
  now = Date.now(),
) {
  const { baby } = dashboard
  return {
    ...snapshotCore(dashboard, lang, units, diaryDayStartMs(now), now),
    leapName: currentLeapName(dashboard, lang, features, now),
    babyName: (showName && baby?.name) || null,
    breastOn: featureOn(features, 'breastfeeding'),
    feedNowQueued,
    birthDate: baby ? parseDay(baby.birthDate).toISOString() : null,
    dueKind: due?.kind ?? null,
    dueAt: due ? isoOf(due.at) : null,
    ...widgetLabels(lang, sex, baby?.name ?? '', baby?.id ?? null),
  }
}

/** The moment that the time since the last meal counts from. */
function lastFedAt(dashboard: Dashboard): number {
  const meal = lastMealOf(dashboard)
  // NaN stands for no meal, so that the result stays a number.
  return meal ? feedAnchorTime(meal, normFeedFrom(dashboard.feedFrom)) : Number.NaN
}

/**
 * Facts, such as the last feeding or an open sleep, are given whatever their age. Forecasts are
 * given only while there is something recent or planned to base them on, and a pause withholds
 * them all.
 */
export function snapshotCore(
  dashboard: Dashboard,
  lang: string,
  units: unknown,
  todayStart: number,
  now = Date.now(),
) {
  const { baby, sleep, wake, walk, feedingNow, lastFeeding, feedNext, lastDiaper, lastWeight } = dashboard
  const paused = Boolean(dashboard.pause)
  // The dashboard's `sleep` may be open or closed. `sleepId` is set for an open one and
  // `lastClosedSleepId` for a closed one, never both.
  const isAsleep = Boolean(sleep && !sleep.endedAt)

  // How long the child usually stays awake means something only while the child is awake and the
  // waking isn't too long ago: 2 hours pass, 13 don't.
  const isWakeKnown = !isAsleep && !paused && !isWakeStale(instantOf(sleep?.endedAt), now)
  // This counts from `lastFeeding` alone, while `lastFeedingAt` below takes the meal from
  // `lastMealOf`, so the two moments can differ.
  const fedAt = lastFeeding ? feedAnchorTime(lastFeeding, normFeedFrom(dashboard.feedFrom)) : Number.NaN
  // A feeding that goes on, or a plan, keeps the next time however old the last feeding is.
  // `feedNextPlan` can therefore skip this check.
  const isFeedKnown = Boolean(feedingNow || feedNext?.plan) || !isFeedStale(fedAt, now)

  // In `lastAt`, the dashboard's own last diaper and weight are spread later and replace what was
  // noted there.
  return {
    lastFeedingAt: isoOf(lastFedAt(dashboard)),
    sleepStartedAt: isAsleep ? (sleep?.startedAt ?? null) : null,
    sleepId: isAsleep ? (sleep?.id ?? null) : null,
    sleepEndedAt: sleep?.endedAt ?? null,
    lastClosedSleepId: sleep?.endedAt ? sleep.id : null,
    lastWeightAt: lastWeight?.at ?? null,
    lastAt: {
      ...dashboard.lastAt,
      ...(lastDiaper && { diaper: lastDiaper.at }),
      ...(lastWeight && { weight: lastWeight.at }),
    },
    ageText: baby ? ageText(baby.birthDate, lang, new Date(now)) : null,
    weightCentile: weightCentile(dashboard, lang),
    wakeUsualMs: isWakeKnown ? (wake?.usualMs ?? null) : null,
    bedWindowMs: isWakeKnown ? (wake?.bedWindow ?? null) : null,
    walkId: walk?.id ?? null,
    walkStartedAt: walk?.at ?? null,
    feedNextAt: paused || !isFeedKnown ? null : (feedNext?.at ?? null),
    feedNextPlan: !paused && feedNext?.plan === true,
    paused,
    ...todayCounts(dashboard.since, todayStart, dashboard.dayWay, now),
    todayStart: isoOf(todayStart),
    ...feedingFields(dashboard, lang, units),
    ...volumeFields(dashboard, lang, units, todayStart),
    ...usualFields(dashboard.usual),
  }
}

function weightCentile({ baby, lastWeight }: Dashboard, lang: string): string | null {
  if (!baby || !lastWeight) return null
  const { grams, at } = lastWeight
  // The age on the day of weighing, not today's: an old weight must be compared with children of
  // that age.
  const months = babyAgeMonths(baby, instantOf(at))
  // A child without a recorded sex is measured as 'm', and an empty text becomes null.
  return percentileText(lang, 'weight', baby.sex ?? 'm', months, grams, baby.dsGrowth) || null
}

/** The leap that the child is in. */
export function currentLeapName(
  { baby }: Dashboard,
  lang: string,
  features: Switches,
  now = Date.now(),
): string | null {
  // Null has three causes: no child, the feature turned off, or no leap at this moment.
  if (!baby || !featureOn(features, 'leaps')) return null
  const { current } = currentLeap(correctedBirthDate(baby), now)
  return current ? textOf(lang, current.name) : null
}

export function todayCounts(
  since: Dashboard['since'] = {},
  todayStart: number,
  dayOrder: DayOrder | undefined,
  now: number,
) {
  const { feedings = [], sleeps = [], diapers = [], portions = [], bed } = since
  // A moment that can't be read as a time gives NaN, which fails the comparison, so the entry
  // isn't counted.
  const isToday = ({ at }: { at?: string | null }) => instantOf(at) >= todayStart
  // The widget adds the sleep that goes on by itself.
  const running = sleeps.filter(({ endedAt }) => !endedAt).map(({ startedAt }) => instantOf(startedAt))
  // The earliest start of an open sleep, or infinity when there is none, so that nothing is cut.
  // One NaN left in would turn the whole sum into NaN.
  const counted = Math.min(...running.filter((at) => !Number.isNaN(at)), Number.POSITIVE_INFINITY)
  const spans = todaySleepView(dayOrder, sleeps, { bed, now })?.spans ?? []
  // Each span is cut at the start of the open sleep, and one that begins later adds 0 instead of a
  // negative time. With a nap from 13:00 to 14:00 and a sleep open since 21:00, the sum is one
  // hour.
  return {
    todayFeedings: feedingsWithMeals({ feedings, portions }).filter(isToday).length,
    todaySleepMs: spans.reduce((sum, { from, to }) => sum + Math.max(0, Math.min(to, counted) - from), 0),
    todayDiapers: diapers.filter((diaper) => isToday(diaper) && isDiaperUse(diaper)).length,
  }
}

export function feedingFields(dashboard: Dashboard, lang: string, units: unknown) {
  const { feedingNow } = dashboard
  const last = lastMealOf(dashboard)
  // Not every meal has `grams`, hence the check. Where there are some, the weight is shown in
  // place of the volume; 0 grams falls back to the volume.
  const grams = last && 'grams' in last ? last.grams : null
  const volume = last?.amountMl ? formatVolume(last.amountMl, units, lang) : null
  return {
    feedNowId: feedingNow?.id ?? null,
    feedNowSide: feedingNow?.side ?? null,
    feedNowResumedAt: feedingNow?.resumedAt ?? null,
    feedNowMs: feedingNow?.durationMs ?? 0,
    feedNowStartedAt: feedingNow?.startedAt ?? null,
    lastFeedKind: last?.kind ?? null,
    lastFeedSide: last?.side ?? null,
    lastFeedMs: last?.durationMs ?? null,
    lastFeedVolume: grams ? formatSmallWeight(grams, units, lang) : volume,
  }
}

export function volumeFields({ since, usual }: Dashboard, lang: string, units: unknown, todayStart: number) {
  // Takes the plain feedings, without the portions that `todayCounts` adds, since only millilitres
  // are summed here.
  const today = (since?.feedings ?? []).filter(({ at }) => instantOf(at) >= todayStart)
  const todayMl = today.reduce((sum, { amountMl }) => sum + (amountMl ?? 0), 0)
  // A usual amount of 0 stays a number but gets no text, just like today's.
  const usualMl = usual?.day?.ml ?? null
  return {
    todayMl,
    todayVolume: todayMl ? formatVolume(todayMl, units, lang) : null,
    usualMl,
    usualVolume: usualMl ? formatVolume(usualMl, units, lang) : null,
  }
}

function usualFields(usual: Dashboard['usual']) {
  // Any group may be lacking, and each of its fields then becomes null. A real 0 stays 0.
  const { day, night, nightUsual, napMs } = usual ?? {}
  return {
    usualSleepMs: day?.wakeSleepMs ?? null,
    usualDiapers: day?.diapers ?? null,
    usualFeedings: day?.feedings ?? null,
    nightSleepMs: night?.sleepMs ?? null,
    nightWakeups: night?.wakeups ?? null,
    nightFeedings: night?.feedings ?? null,
    usualNightSleepMs: nightUsual?.sleepMs ?? null,
    usualNightWakeups: nightUsual?.wakeups ?? null,
    usualNightFeedings: nightUsual?.feedings ?? null,
    napMs: napMs ?? null,
  }
}
