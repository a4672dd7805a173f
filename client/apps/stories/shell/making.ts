import { useEffect } from 'preact/hooks'
import type { OwnStory } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { getToken } from '../../../core/session/token'
import { fetchMyStories } from '../content/reads'
import { orderNote, readOwnStories, takeOrdered, useIsOrdered } from '../order/note'

const LOOK_AGAIN_MS = 6_000

/**
 * Follows own stories that are being written, drawn or read in, also one that was ordered before the app was closed.
 * The order form looks after its story itself while it is open.
 */
export function useMaking(own: OwnStory[], isOrdering: boolean, onOwn: (own: OwnStory[]) => void) {
  const isOrdered = useIsOrdered()
  const isFollowed = (isOrdered || own.some(isBeingMade)) && !isOrdering
  useEffect(() => {
    if (!isFollowed) return
    let isStopped = false
    const look = async () => {
      // A kept copy can't have a story that nobody has seen yet.
      const now = await quietly(orderNote() ? readOwnStories : fetchMyStories)
      if (!now || isStopped) return
      takeOrdered(now)
      onOwn(now)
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
