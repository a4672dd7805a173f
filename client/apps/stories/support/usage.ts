/** How the app is used, as this device remembers it: it tells when a parent may be asked what they think of it. */

import { stringsOf } from '../../../core/platform/outside'
import { WEEK_MS } from '../../../core/platform/spans'
import { safeGet, safeSet } from '../../../core/platform/storage'
import { savedStore } from '../../../core/platform/store'
import { askReviewIfDue } from '../../../core/reports/review'
import { FIRST_LAUNCH } from './newcomers'

const LAST_LAUNCH = 'st.poll.seen'
const LAUNCHES = 'st.poll.launches'
const CAME_BACK = 'st.poll.back'
const FIRST_LOVED = 'st.poll.loved'

const CAME_BACK_AFTER_MS = WEEK_MS
const MOST_FINISHED = 40
/** So many different stories make a family that knows the app. */
const ENOUGH_FINISHED = 2

const finished = savedStore('st.finishedStories', stringsOf, [])
export const readFinishedStories = (): string[] => finished.get()

const numberOf = (key: string) => Number(safeGet(key)) || 0
const keep = (key: string, value: number) => safeSet(key, String(value))

/** Times are in ms, and 0 when it never happened. */
export const readUsage = () => ({
  firstLaunchAt: numberOf(FIRST_LAUNCH),
  launches: numberOf(LAUNCHES),
  /** There was a week or more between two launches. */
  cameBack: safeGet(CAME_BACK) !== null,
  lovedAt: numberOf(FIRST_LOVED),
  finished: finished.get().length,
})

let isLaunchNoted = false

/** Once for each page. */
export function notePollLaunch(now = Date.now()) {
  if (isLaunchNoted) return
  isLaunchNoted = true
  const last = numberOf(LAST_LAUNCH)
  if (!numberOf(FIRST_LAUNCH)) keep(FIRST_LAUNCH, now)
  if (last && now - last >= CAME_BACK_AFTER_MS) keep(CAME_BACK, 1)
  keep(LAST_LAUNCH, now)
  keep(LAUNCHES, numberOf(LAUNCHES) + 1)
}

/** The first story that a parent loved. */
export function markStoryLoved(now = Date.now()) {
  if (!numberOf(FIRST_LOVED)) keep(FIRST_LOVED, now)
}

/** What a review would be asked for: a story of the family's own, or many of the library's. */
export type ReviewKind = 'own' | 'listen'

/** Notes a story heard to its end; answers whether a review may be asked for now. */
export function markStoryFinished(
  id: string,
  story: { own: boolean; familyVoice: boolean; kid: boolean },
): ReviewKind | undefined {
  if (story.kid) return undefined
  const others = finished.get()
  const all = others.includes(id) ? others : [...others, id].slice(-MOST_FINISHED)
  finished.set(all)
  if (story.own || story.familyVoice) return 'own'
  return all.length >= ENOUGH_FINISHED ? 'listen' : undefined
}

export const askStoreReview = (kind: ReviewKind): Promise<void> =>
  askReviewIfDue(kind === 'own' ? ENOUGH_FINISHED : finished.get().length, ENOUGH_FINISHED, [
    'st-review-ask',
    `st-review-${kind}`,
  ])
