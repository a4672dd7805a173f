import { useEffect } from 'preact/hooks'
import { DAY_MS } from '../../../core/platform/spans'
import { askReviewAt } from '../../../core/reports/review'
import { askStoreReview, type ReviewKind } from '../support/usage'
import type { AppScreen } from './app'

/** What closes gets to leave the screen first. */
const SETTLE_MS = 600

/** Asks for a store review once the player has closed, unless something else opens at once. */
export function useReviewAfterStory(
  overlay: AppScreen['overlay'] | undefined,
  takeKind: () => ReviewKind | undefined,
  ask = askStoreReview,
) {
  useEffect(() => {
    const kind = overlay === 'player' ? undefined : takeKind()
    if (!kind) return
    const timer = setTimeout(() => void ask(kind), SETTLE_MS)
    return () => clearTimeout(timer)
  }, [overlay])
}

/** Asks for a store review when the day that the service chose has come; looks again every day. */
export function useReviewDate(date: string | null | undefined) {
  useEffect(() => {
    const due = Date.parse(date ?? '')
    if (Number.isNaN(due)) return
    const waitMs = Math.min(Math.max(due - Date.now(), 0), DAY_MS)
    const timer = setTimeout(() => void askReviewAt(date), waitMs + SETTLE_MS)
    return () => clearTimeout(timer)
  }, [date])
}
