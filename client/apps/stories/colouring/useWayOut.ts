import type { RefObject } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'
import { useNestedBack } from '../../../kit/back'

/** A painting is never closed by a child's swipe or key: a parent holds the way out. */
export function useWayOut(frame: RefObject<HTMLElement | null>, isPainting: boolean, onClose: () => void) {
  const isWanted = useRef(false)
  const [isLeaving, setLeaving] = useState(false)
  /** How often to show where the way out is. */
  const [hints, setHints] = useState(0)
  const back = useNestedBack(isPainting && !isLeaving, () => {
    if (!isWanted.current) return setHints((shown) => shown + 1)
    setLeaving(true)
    onClose()
  })

  useEffect(() => {
    const typed = (event: KeyboardEvent) => {
      const isCovered = frame.current?.querySelector('[role=dialog]') != null
      if (event.key === 'Escape' && !event.defaultPrevented && !isCovered && !isPainting) onClose()
    }
    addEventListener('keydown', typed)
    return () => removeEventListener('keydown', typed)
  }, [isPainting, onClose])

  return {
    hints,
    leave() {
      isWanted.current = true
      back()
    },
  }
}
