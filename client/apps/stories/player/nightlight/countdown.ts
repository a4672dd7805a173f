/** How the evening goes on when the story is over. */
import { useEffect, useRef, useState } from 'preact/hooks'
import { AUTO_NEXT_HIDDEN_DELAY } from '../preferences'

export const COUNTDOWN_SECONDS = 5

/** Whether the next story is about to open by itself; a stop holds until a story plays again. */
export function usePending(isDue: boolean, ended: boolean) {
  const [isStopped, setStopped] = useState(false)
  if (isStopped && !ended) setStopped(false)
  return { isPending: ended && isDue && !isStopped, stop: () => setStopped(true) }
}

type CountdownActions = { onStart: () => void; onOver: () => void }

/** The seconds left before the next story opens; none when nobody could see them, and it opens soon all the same. */
export function useCountdown(isPending: boolean, isOut: boolean, actions: CountdownActions) {
  const latest = useRef(actions)
  latest.current = actions
  const [seconds, setSeconds] = useState<number>()

  useEffect(() => {
    if (!isPending) return
    latest.current.onStart()
    if (isOut || document.hidden) {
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
  }, [isPending, isOut])

  return seconds
}
