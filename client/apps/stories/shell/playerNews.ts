import { useCallback, useRef, useState } from 'preact/hooks'
import type { OwnStory, StoryLibrary } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { dailyVisit, firstActionEvent, orderEvent } from '../../../core/reports/usage'
import { getToken } from '../../../core/session/token'
import { bookVersion } from '../content/bookVersions'
import { putMark } from '../content/writes'
import type { CarryOver, InitialShare, PlayerSource } from '../player/props'
import type { ReviewKind } from '../support/usage'

/** The story that an entry of the history shows, and how it begins. */
export type PlayerTarget = CarryOver & { id: string; source: PlayerSource; share?: InitialShare }

/** What the app is told about the stories that open, end and close. */
export function usePlayerNews(library: StoryLibrary | undefined, own: OwnStory[]) {
  const [isSharing, setSharing] = useState(false)
  const [closings, setClosings] = useState(0)
  const reviewKind = useRef<ReviewKind>(undefined)
  const isOwn = (id: string) => own.some((story) => story.id === id)
  const countClosing = () => setClosings((count) => count + 1)

  return {
    /** The player's share sheet is open. */
    isSharing,
    /** Rises whenever the player or its share sheet closes. */
    closings,

    /** A story that somebody chose; it opens in the language this family reads it in. */
    choose(wantedId: string, wantedSource: PlayerSource = 'home'): PlayerTarget {
      const id = bookVersion(wantedId) ?? wantedId
      const isOfDay = id === library?.ofDay
      if (isOfDay) dailyVisit()
      firstActionEvent('open')
      noteMark(id, { opened: true })
      return { id, source: wantedSource === 'home' ? homeSource(isOfDay, isOwn(id)) : wantedSource }
    },
    noteSharing(isOpen: boolean) {
      setSharing(isOpen)
      if (isSharing && !isOpen) countClosing()
    },
    noteEnd(id: string, how: { kid: boolean; familyVoice: boolean }) {
      const own = isOwn(id)
      firstActionEvent('end')
      if (own) orderEvent('end')
      noteMark(id, { ended: true })
      void quietly(async () => {
        const { markStoryFinished } = await import('../support/usage')
        reviewKind.current = markStoryFinished(id, { own, ...how }) ?? reviewKind.current
      })
    },
    /** Hands out, once, what a store review may be asked for. */
    takeReviewKind: useCallback(() => {
      const kind = reviewKind.current
      reviewKind.current = undefined
      return kind
    }, []),
    noteClosed: countClosing,
  }
}

function homeSource(isOfDay: boolean, isOwn: boolean): PlayerSource {
  if (isOfDay) return 'daily'
  return isOwn ? 'own' : 'home'
}

function noteMark(id: string, fields: { opened?: true; ended?: true }) {
  if (getToken()) void quietly(() => putMark(id, fields))
}
