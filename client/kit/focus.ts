import type { RefObject } from 'preact'
import { useLayoutEffect } from 'preact/hooks'

/** Takes the focus into a dialog, and gives it back to where it was. */
export function useFocusWithin(panel: RefObject<HTMLElement | null>) {
  useLayoutEffect(() => {
    const before = document.activeElement
    if (!panel.current?.contains(before)) panel.current?.focus({ preventScroll: true })
    return () => {
      if (before instanceof HTMLElement) before.focus({ preventScroll: true })
    }
  }, [panel])
}
