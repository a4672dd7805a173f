import { useCallback, useRef, useState } from 'preact/hooks'
import type { OwnStory, StoryLibrary } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { dailyVisit, firstActionEvent, orderEvent } from '../../../core/reports/usage'
import { getToken } from '../../../core/session/token'
import { bookVersion } from '../content/bookVersions'
import { putMark } from '../content/writes'
import type { CarryOver, InitialShare, PlayerSource, ShareMode } from '../player/props'
import type { ReviewKind } from '../support/usage'

type PlayerTarget = CarryOver & { id: string; source: PlayerSource; share?: InitialShare }

/** Which story is open in the player, and what the app is told about it. */
export function usePlayerTarget(library: StoryLibrary | undefined, own: OwnStory[]) {
  const [target, setTarget] = useState<PlayerTarget>()
  const [isSharing, setSharing] = useState(false)
  const [closings, setClosings] = useState(0)
  const reviewKind = useRef<ReviewKind>(undefined)
  const isOwn = (id: string) => own.some((story) => story.id === id)
  const countClosing = () => setClosings((count) => count + 1)

  return {
    target,
    /** The player's share sheet is open. */
    isSharing,
    /** Rises whenever the player or its share sheet closes. */
    closings,

    /** A story that somebody chose; it opens in the language this family reads it in. */
    choose(wantedId: string, wantedSource: PlayerSource = 'home') {
      const id = bookVersion(wantedId) ?? wantedId
      const isOfDay = id === library?.ofDay
      if (isOfDay) dailyVisit()
      firstActionEvent('open')
      noteMark(id, { opened: true })
      setTarget({ id, source: wantedSource === 'home' ? homeSource(isOfDay, isOwn(id)) : wantedSource })
    },
    /** The player goes on by itself. */
    moveOn: (id: string, carryOver: CarryOver = {}) => setTarget({ ...carryOver, id, source: 'after' }),
    jumpToShare: (id: string, mode: ShareMode) =>
      setTarget({ id, source: 'own', share: { tab: 'video', mode } }),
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
    noteClosed() {
      setSharing(false)
      countClosing()
    },
  }
}

function homeSource(isOfDay: boolean, isOwn: boolean): PlayerSource {
  if (isOfDay) return 'daily'
  return isOwn ? 'own' : 'home'
}

function noteMark(id: string, fields: { opened?: true; ended?: true }) {
  if (getToken()) void quietly(() => putMark(id, fields))
}
