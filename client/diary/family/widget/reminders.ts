/** The reminders that the widget sets anew by itself, when something was written down without the app. */

import type { Dashboard } from '../dashboard'
import type { ChildReminder, Running } from '../notices/plan'

type Feeds = {
  planned: readonly ChildReminder[]
  /** The reminder of each child's feeding. */
  feeds: readonly { id: number; baby?: string | null; title: string }[]
  /** By the family's own interval; without one, the widget can't know when the next feeding is due. */
  everyMs?: number | null
  notBefore?: number | null
  /** The widget fills the time in. */
  feedBody: string
  /** What the buttons under a feeding's reminder are registered as. */
  fed: string
}

export function reminderPayload({ planned, feeds, everyMs, notBefore, feedBody, fed }: Feeds) {
  const feeding = everyMs
    ? feeds.map(({ id, baby = null, title }) => ({
        ...{ kind: 'feed', id, baby, everyMs, notBefore: notBefore ?? 0 },
        n: { title, body: feedBody, actionTypeId: fed, ...(baby && { extra: { baby } }) },
      }))
    : []
  return [...feeding, ...planned.flatMap((reminder) => entryOf(reminder, Boolean(everyMs)))]
}

function entryOf({ planned, answer, childId }: ChildReminder, isFeedingSet: boolean): object[] {
  const { id, kind } = planned
  const baby = childId ?? null
  if (kind === 'sleep' || (kind === 'feed' && isFeedingSet)) return []
  if (kind === 'bed') return [{ kind, id, baby, woke: planned.woke }]
  if (kind !== 'ask') return [{ kind: 'quiet', id, baby: null }]
  const entry = runningId(answer, planned.what)
  return entry ? [{ kind, id, baby, what: planned.what, entry }] : []
}

function runningId({ sleep, feedingNow, walk }: Dashboard, what: Running): string | undefined {
  if (what === 'sleep') return sleep && !sleep.endedAt ? sleep.id : undefined
  return (what === 'feed' ? feedingNow : walk)?.id
}
