/** How a child is fed: the feeding that goes on, the last one, and when the next is due. */

import { DAY_MS } from '../../../core/platform/spans'
import { breastEndGuess } from '../../rules/breastTimer'
import { predictNextFeed } from '../../rules/feedingForecasts'
import { type FeedFrom, ownFeedEstimate, withFeedStart } from '../../rules/feedings'
import { type FeedPlan, feedPlanSlots } from '../../rules/feedPlan'
import { isWater, latestMeal, mealsAsFeedings } from '../../rules/meals'
import { isoOf } from '../../rules/records'
import { newest, rowsIn, since } from './dated'
import { type Entries, FORECAST_MS, guessText, type Moment } from './entries'
import { feedingView, portionView } from './views'

const PLANNED_AHEAD_MS = 2 * DAY_MS

type Rhythm = {
  feedFrom: FeedFrom
  /** None unless the family feeds by plan. */
  plan: FeedPlan | undefined
  /** The interval that the family set itself. */
  ownMinutes: number | null
}

export function feedingPart(
  { feedings, portions }: Entries,
  { feedFrom, plan, ownMinutes }: Rhythm,
  { now, today }: Moment,
) {
  const open = feedings.find(({ row }) => row.kind === 'breast' && !row.endedAt)?.row
  const ended = newest(feedings, ({ kind, endedAt }) => kind === 'bottle' || Boolean(endedAt))
  const last = ended ? feedingView(ended.row) : null
  const lastMeal = latestMeal(last, lastDayOf(portions).map(portionView))
  const lately = rowsIn(since(feedings, now - FORECAST_MS)).map(feedingView)

  const forecast = () => {
    if (open) return null
    if (plan) return nextPlanned(plan, now)
    const own = lastMeal && ownFeedEstimate(lastMeal, feedFrom, ownMinutes)
    if (own) return own
    const meals = mealsAsFeedings(rowsIn(since(portions, now - FORECAST_MS)).map(portionView))
    return predictNextFeed([...lately, ...meals], { origin: today, now })
  }
  return {
    feedNext: forecast(),
    feedPlan: plan ?? null,
    lastMeal,
    lastFeeding: last && withFeedStart(last, feedFrom),
    feedingNow: open ? feedingView(open) : null,
    ask: open ? guessText(breastEndGuess(feedingView(open), lately)) : null,
  }
}

/** Nobody eats a meal for longer than a day: the older portions have no part in the last one. */
function lastDayOf(portions: Entries['portions']) {
  const last = newest(portions, (portion) => !isWater(portion))
  return last ? rowsIn(since(portions, last.at - DAY_MS)) : []
}

function nextPlanned(plan: FeedPlan, now: number) {
  const [next] = feedPlanSlots(plan, now, now + PLANNED_AHEAD_MS)
  if (!next) return null
  const at = isoOf(next.at)
  return { at, lo: at, hi: at, plan: true }
}
