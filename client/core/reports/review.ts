import { isNative, platform } from '../platform/app'
import { quietly } from '../platform/jobs'
import { reviewPlugin } from '../platform/native/review'
import { safeGet, safeSet } from '../platform/storage'
import { api } from '../request/api'
import { adsReviewAsk } from './ads'
import { funnelEvent, sawCrash } from './funnel'

const DAYS_BETWEEN_ASKS_MS = 3_024_000_000
const QUIET_FROM_HOUR = 23
const QUIET_UNTIL_HOUR = 6
const MIN_DIARY_DAYS = 3
const MIN_RECORDS = 10

/** Where the time of the last ask is kept. */
export const reviewKey = () => (platform() === 'ios' ? 'nuvika.review.ios' : 'nuvika.review')

export const lastReviewAsk = () => Number(safeGet(reviewKey())) || 0

/** Nobody is asked for anything at night. */
export const isQuietHour = (hour: number) => hour >= QUIET_FROM_HOUR || hour < QUIET_UNTIL_HOUR

type Enough = { records?: number; minRecords?: number }

/** Asks for a store review when the family has used the app long enough, and nothing went wrong today. */
export async function askReviewIfDue(
  days: number,
  minDays = MIN_DIARY_DAYS,
  events: string[] = [],
  { records, minRecords = MIN_RECORDS }: Enough = {},
): Promise<void> {
  const now = new Date()
  const isEnough = days >= minDays && (records === undefined || records >= minRecords)
  const isRested = now.getTime() - lastReviewAsk() >= DAYS_BETWEEN_ASKS_MS
  if (!isNative() || sawCrash() || !isEnough || isQuietHour(now.getHours()) || !isRested) return
  noteAsk(now, events)
  await quietly(() => reviewPlugin.ask())
}

/** Asks for a store review on the day the service chose. */
export async function askReviewAt(date: string | null | undefined, now = new Date()): Promise<void> {
  const due = Date.parse(date ?? '')
  const isDue = now.getTime() >= due && lastReviewAsk() < due
  if (!isNative() || sawCrash() || !isDue || isQuietHour(now.getHours())) return
  noteAsk(now, ['review-ask', 'review-dev'])
  await reportShown()
  const askedAt = performance.now()
  const answer = await quietly(() => reviewPlugin.ask())
  await reportShown({ ms: Math.round(performance.now() - askedAt), done: answer?.done === true })
}

function noteAsk(now: Date, events: string[]) {
  safeSet(reviewKey(), String(now.getTime()))
  for (const event of events) funnelEvent(event)
  adsReviewAsk()
}

const reportShown = (outcome?: { ms: number; done: boolean }) =>
  quietly(() =>
    api(
      '/me/review-shown',
      { method: 'POST', ...(outcome && { body: JSON.stringify(outcome) }) },
      { chat: true },
    ),
  )
