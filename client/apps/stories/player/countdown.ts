import { useEffect, useState } from 'preact/hooks'
import { useLatest } from '../../../kit/latest'
import { AUTO_NEXT_HIDDEN_DELAY } from './preferences'

export const COUNTDOWN_SECONDS = 5

type CountdownActions = {
  onStart: () => void
  onOver: () => void
  /** Nobody could see the seconds: the next story opens soon all the same. */
  isUnseen?: () => boolean
}

/** The seconds left before the next story opens by itself, while that is due; it begins anew with another `phase`. */
export function useCountdown(isDue: boolean, actions: CountdownActions, phase?: unknown): number | undefined {
  const latest = useLatest(actions)
  const [seconds, setSeconds] = useState<number>()

  useEffect(() => {
    if (!isDue) return
    latest.current.onStart()
    if (latest.current.isUnseen?.()) {
      const timer = setTimeout(() => latest.current.onOver(), AUTO_NEXT_HIDDEN_DELAY)
      return () => clearTimeout(timer)
    }
    let left = COUNTDOWN_SECONDS
    setSeconds(left)
    const timer = setInterval(() => {
      left -= 1
      setSeconds(left || undefined)
      if (left > 0) return
      clearInterval(timer)
      latest.current.onOver()
    }, 1_000)
    return () => {
      clearInterval(timer)
      setSeconds(undefined)
    }
  }, [isDue, phase])

  return seconds
}
