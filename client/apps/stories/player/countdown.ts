import { useEffect, useState } from 'preact/hooks'
import { SECOND_MS } from '../../../core/platform/spans'
import { useLatest } from '../../../kit/latest'
import { AUTO_NEXT_HIDDEN_DELAY } from './preferences'

export const COUNTDOWN_SECONDS = 5

/**
 * A page in the dark gets its timers once a minute. When they are later still, it has slept, and whoever wakes it no
 * longer waits for a story.
 */
const SLEPT_MS = 90 * SECOND_MS

type CountdownActions = {
  onStart: () => void
  onOver: () => void
  /** The page has slept through it: the next story waits for a tap. */
  onMissed: () => void
  /** Nobody could see the seconds: the next story opens soon all the same. */
  isUnseen?: () => boolean
  /** The seconds wait for a parent who is on the way out of a locked book. */
  isHeld?: boolean
}

/** The seconds left before the next story opens by itself, while that is due; it begins anew with another `phase`. */
export function useCountdown(isDue: boolean, actions: CountdownActions, phase?: unknown): number | undefined {
  const latest = useLatest(actions)
  const [seconds, setSeconds] = useState<number>()

  useEffect(() => {
    if (!isDue) return
    latest.current.onStart()
    const isUnseen = latest.current.isUnseen?.()
    let left = isUnseen ? 1 : COUNTDOWN_SECONDS
    let wasHeld = false
    let tickedAt = Date.now()
    if (!isUnseen) setSeconds(left)

    const tick = () => {
      const { isHeld = false, onOver, onMissed } = latest.current
      const hasSlept = Date.now() - tickedAt > SLEPT_MS
      tickedAt = Date.now()
      if (hasSlept) {
        stop()
        return onMissed()
      }
      // The lock opens a moment after the hold has ended.
      const isWaiting = isHeld || wasHeld
      wasHeld = isHeld
      if (isWaiting) return
      left -= 1
      if (!isUnseen) setSeconds(left)
      if (left > 0) return
      stop()
      onOver()
    }
    const timer = setInterval(tick, isUnseen ? AUTO_NEXT_HIDDEN_DELAY : SECOND_MS)
    const stop = () => {
      clearInterval(timer)
      setSeconds(undefined)
    }
    return stop
  }, [isDue, phase])

  return seconds
}
