import { useEffect } from 'preact/hooks'
import type { OwnStory } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { getToken, sessionChanges } from '../../../core/session/token'
import { fetchMyStories } from '../content/reads'
import { lookForOrdered, orderNote, takeOrdered, useIsOrdered } from '../order/note'

const LOOK_AGAIN_MS = 6_000

/**
 * Follows own stories that are being written, drawn or read in, also one that was ordered before the app was closed.
 * The order form looks after its story itself while it is open.
 */
export function useMaking(own: OwnStory[], isOrdering: boolean, onOwn: (own: OwnStory[]) => void) {
  const isOrdered = useIsOrdered()
  const isFollowed = (isOrdered || own.some(isBeingMade)) && !isOrdering
  useEffect(() => {
    takeOrdered(own)
  }, [own])
  useEffect(() => {
    if (!isFollowed) return
    let isStopped = false
    const look = async () => {
      const session = sessionChanges.get()
      // A kept copy can't have a story that nobody has seen yet.
      const now = await quietly(async () => (orderNote() ? (await lookForOrdered()).own : fetchMyStories()))
      // Another family's list is nothing to show.
      if (now && !isStopped && session === sessionChanges.get()) onOwn(now)
    }
    const timer = setInterval(() => getToken() && void look(), LOOK_AGAIN_MS)
    return () => {
      isStopped = true
      clearInterval(timer)
    }
  }, [isFollowed, onOwn])
}

const isBeingMade = ({ drawing, audio = [] }: OwnStory) =>
  drawing === true || audio.some(({ status }) => status === 'queued')
