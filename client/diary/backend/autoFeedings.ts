/** Bottles of a feeding plan: each is entered when its time has come, unless a parent has entered one. */

import { newUuid } from '../../core/platform/app'
import { singleFlight } from '../../core/platform/jobs'
import { recordOf } from '../../core/platform/outside'
import { HOUR_MS } from '../../core/platform/spans'
import { featureOn } from '../rules/features'
import { type FeedPlan, feedPlanSlots } from '../rules/feedPlan'
import { instantOf } from '../rules/records'
import type { Diary, DiaryStore, RowOf } from './draft'
import { feedPlansOf, plansOf } from './planLists'
import { bumpWriteCount, changeDiary } from './router'

const LOOK_BACK_MS = 172_800_000
/** A bottle that a parent entered so near to a planned one is that one. */
const SAME_BOTTLE_MS = HOUR_MS

/** Enters the bottles that are due, between two writes; answers how many. */
export const runAutoFeedings = singleFlight(async (now: number, store: DiaryStore): Promise<number> => {
  const count = await changeDiary((diary) => enterPlannedBottles(diary, now), store)
  if (count > 0) bumpWriteCount()
  return count
})

/** Whether the family feeds by plan. */
export function isFeedPlanOn(space: unknown): boolean {
  const switches = recordOf(recordOf(space).features)
  return featureOn(switches, 'feedPlan') && featureOn(switches, 'feeding')
}

export async function enterPlannedBottles(diary: Diary, now: number): Promise<number> {
  const plans = await feedPlansOf(diary)
  const due = plans.flatMap((plan) => {
    const { babyId, milk, via } = plan
    return dueSlots(plan, now).map(({ at, ml }) => ({ at, bottle: { babyId, amountMl: ml, milk, via } }))
  })
  // The phone's clock was ahead when that was written. Left as it is, no bottle would come until then.
  const isAhead = plans.some(({ doneUntil }) => instantOf(doneUntil) > now)
  if (due.length === 0 && !isAhead) return 0
  if (isAhead) await takeBackAhead(diary, plans, now)

  const entered =
    due.length > 0 && isFeedPlanOn(await diary.meta('space'))
      ? missingFrom(await diary.all('feedings'), due)
      : []
  const { id: user } = recordOf(await diary.meta('user'))
  for (const { at, bottle } of entered) {
    const { via, ...told } = bottle
    diary.put('feedings', {
      id: newUuid(),
      kind: 'bottle',
      ...told,
      ...(via && { via }),
      at: new Date(at).toISOString(),
      auto: true,
      createdBy: user ?? '',
      createdAt: new Date(now).toISOString(),
    })
  }
  const doneUntil = new Date(now).toISOString()
  diary.setMeta(
    'feedPlans',
    (await plansOf(diary, 'feedPlans')).map((plan) => ({ ...plan, doneUntil })),
  )
  return entered.length
}

/**
 * Takes back the bottles that were entered while the clock was ahead. Other feedings that lie ahead as well
 * say that it is behind now: then all of them are right.
 */
async function takeBackAhead(diary: Diary, plans: readonly FeedPlan[], now: number) {
  const runs = new Set<unknown>(plans.map(({ doneUntil }) => doneUntil))
  const ahead = (await diary.all('feedings')).filter(({ at }) => instantOf(at) > now)
  if (!ahead.every(({ auto, createdAt }) => auto && runs.has(createdAt))) return
  for (const { id } of ahead) diary.remove('feedings', id)
}

function dueSlots(plan: FeedPlan, now: number) {
  const done = instantOf(plan.doneUntil) || 0
  return feedPlanSlots(plan, Math.max(done, now - LOOK_BACK_MS), now)
}

type DueBottle = { at: number; bottle: { babyId: string } }

function missingFrom<Due extends DueBottle>(feedings: readonly RowOf<'feedings'>[], due: readonly Due[]) {
  const earliest = Math.min(...due.map(({ at }) => at)) - SAME_BOTTLE_MS
  const bottles = feedings
    .filter(({ kind }) => kind === 'bottle')
    .map(({ babyId, auto, at }) => ({ babyId, auto, at: instantOf(at) }))
    .filter(({ at }) => at >= earliest)
  return due.filter(({ at, bottle }) => {
    const isThere = (other: (typeof bottles)[number]) =>
      other.auto ? other.at === at : Math.abs(other.at - at) <= SAME_BOTTLE_MS
    return !bottles.some((other) => other.babyId === bottle.babyId && isThere(other))
  })
}
