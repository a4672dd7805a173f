import { useEffect } from 'preact/hooks'
import { useLatest } from './latest'

/** Escape closes what lies on top; the sheet under it doesn't hear of it. */
export function useEscape(close: () => void, isOpen = true) {
  const latest = useLatest(close)
  useEffect(() => {
    if (!isOpen) return
    const typed = (event: KeyboardEvent) => {
      if (event.key !== 'Escape') return
      event.stopImmediatePropagation()
      latest.current()
    }
    addEventListener('keydown', typed, true)
    return () => removeEventListener('keydown', typed, true)
  }, [isOpen])
}
