/** All that the first screen of a diary tells about a child at a glance. */

import { quietly } from '../../../core/platform/jobs'
import { clamp } from '../../../core/platform/numbers'
import { isCloudOwner } from '../../../core/storage/diary'
import { normFeedFrom } from '../../rules/feedings'
import { stashExpiresAt } from '../../rules/milk'
import { isoOf, numberOf } from '../../rules/records'
import { normDayOrder } from '../../rules/sleepDays'
import { isFeedPlanOn, runAutoFeedings } from '../autoFeedings'
import { type Baby, babiesOf, type LocalSpace, resolveBaby } from '../baby'
import { milestonesOf, toothList } from '../development'
import type { Diary } from '../draft'
import { parseTime } from '../lists'
import { feedPlansOf } from '../planLists'
import { jsonResponse, type LocalRequest, Refusal, registerHandler } from '../router'
import { storedStash } from '../stash'
import { openTodoCount } from '../todoList'
import { lastAtByKind, openWearMarks, runningActivities, runningWalk } from './activities'
import { growthOf, nextCareOf } from './care'
import { newest } from './dated'
import { entriesSince, NOTHING_SINCE, usualSummary } from './days'
import { type Entries, entriesOf, guessText } from './entries'
import { feedingPart } from './feeding'
import { dashboardScene } from './scene'
import { sleepPart } from './sleep'

/** How far back a screen may ask for single entries. */
const SHOWN_MS = 172_800_000

/**
 * Sent as a normal answer when there is no child, so that a screen finds the fields it reads as
 * null and the lists of since as empty instead of an error.
 */
const NO_CHILD = {
  baby: null,
  lastFeeding: null,
  feedingNow: null,
  lastDiaper: null,
  sleep: null,
  lastWeight: null,
  weightGain: null,
  lastHeightAt: null,
  nextCare: null,
  wake: null,
  since: NOTHING_SINCE,
}

registerHandler('GET', 'dashboard', async (request) => {
  // A refusal means that there is no child to show. Any other failure is thrown again, or a broken
  // store would look like an empty diary.
  const child = await resolveBaby(request).catch((failure: unknown) => {
    if (failure instanceof Refusal) return undefined
    throw failure
  })
  if (!child) return jsonResponse(NO_CHILD)
  const { diary, store, now } = request
  // A full disk must not keep a parent from reading.
  if (!(await isCloudOwner(diary.meta))) await quietly(() => runAutoFeedings(now, store))
  // Has to come after the planned bottles were entered, as it reads the feedings and should find
  // the new ones among them.
  return jsonResponse(await dashboardOf(request, child))
})

/** A time that a screen asks with: never long ago, never ahead. */
function recentTime(text: string | null, now: number): number | undefined {
  // An absent or unreadable time stays undefined, which leaves out the parts that depend on it.
  const instant = parseTime(text)
  // A start of three days ago becomes two days ago, and a time one hour ahead becomes now. This
  // also limits how many entries one answer can hold.
  return instant === undefined ? undefined : clamp(instant, now - SHOWN_MS, now)
}

type Child = { baby: Baby; space: LocalSpace }

async function dashboardOf({ diary, query, now }: LocalRequest, { baby, space }: Child) {
  const from = recentTime(query.get('from'), now)
  const today = recentTime(query.get('today'), now)
  const moment = { now, today }
  const feedFrom = normFeedFrom(space.feedFrom)
  const dayWay = normDayOrder(space.dayWay)

  // The entries are read once here and handed to each part below, so that all parts speak of the
  // same state.
  const entries = await entriesOf(diary, baby)
  const { marks, weights, asleep } = entries
  // With the plan switched off the list is empty, the child finds no plan in it, and the forecast
  // has to do without one.
  const plans = isFeedPlanOn(space) ? await feedPlansOf(diary) : []
  const rhythm = {
    feedFrom,
    plan: plans.find(({ babyId }) => babyId === baby.id),
    ownMinutes: numberOf(baby.feedOwnMin),
  }
  // Feeding and sleep each bring their own ask. Both are taken out here, since the parts are
  // spread into the answer below and a key named ask would replace the other; they are put
  // together there with the walk's.
  const { ask: feedingAsk, ...feeding } = feedingPart(entries, rhythm, moment)
  // The last sleep is kept out of the answer too and goes only to the scene.
  const { ask: sleepAsk, last: lastSleep, ...sleep } = sleepPart(entries, baby, moment)
  const running = runningWalk(marks)
  // Takes the book out of what is sent; every other field of the child goes to the screen as it
  // is.
  const { book: _, ...shown } = baby
  return {
    baby: shown,
    dayWay,
    feedFrom,
    pause: space.pause ?? null,
    since: from === undefined ? NOTHING_SINCE : entriesSince(entries, from, moment),
    usual: today === undefined ? null : usualSummary(entries, dayWay, today, now),
    ...feeding,
    ...sleep,
    ask: { sleep: sleepAsk, feeding: feedingAsk, walk: running ? guessText(running.ask) : null },
    asleep: (await babiesOf(diary)).map(({ id }) => id).filter((id) => asleep.has(id)),
    lastDiaper: lastDiaperOf(entries),
    todos: await openTodoCount(diary, now, today),
    stashSoonestAt: await soonestMilk(diary, now),
    ...growthOf(weights),
    nextCare: nextCareOf(entries, now),
    walk: running?.walk ?? null,
    runs: runningActivities(marks, now),
    wear: openWearMarks(marks, baby.wear),
    lastAt: lastAtByKind(entries),
    scene: dashboardScene({
      ...entries,
      teeth: await toothList(diary, baby),
      milestones: await milestonesOf(diary, baby),
      lastSleep,
      now,
    }),
  }
}

/**
 * Takes the row with the latest time, and among equal times the one whose id sorts last.
 */
function lastDiaperOf({ diapers }: Entries) {
  const last = newest(diapers)?.row
  if (!last) return null
  const { id, kind, at, potty, bare } = last
  // The two marks appear only when they are set. Spreading undefined or false adds no key, so a
  // screen never gets potty: false.
  return { id, kind, at, ...(potty && { potty: true }), ...(bare && { bare: true }) }
}

/** Until when the stored milk that spoils first is good. */
async function soonestMilk(diary: Diary, now: number) {
  // Milk that has already expired is left out, or it would stay the soonest for as long as it is
  // in the stash.
  const ends = (await storedStash(diary)).map(stashExpiresAt).filter((end) => end > now)
  // Without any milk left, Math.min gives Infinity, so isoOf must cope with a time that is no
  // date.
  return isoOf(Math.min(...ends))
}
