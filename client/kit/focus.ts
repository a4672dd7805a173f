import type { RefObject } from 'preact'
import { useLayoutEffect } from 'preact/hooks'

/** Takes the focus into a dialog; `useInertBehind`, called before, gives it back. */
export function useFocusWithin(panel: RefObject<HTMLElement | null>) {
  useLayoutEffect(() => {
    if (!panel.current?.contains(document.activeElement)) panel.current?.focus({ preventScroll: true })
  }, [panel])
}

/** A button that can't be pressed for a moment loses the focus, and has it back when the work is done. */
export function useFocusKept(isBusy: boolean) {
  useLayoutEffect(() => (isBusy ? rememberFocus() : undefined), [isBusy])
}

/** Where the focus was before the dialogs that leave in this turn, the outermost dialog first. */
let returns: Element[] = []

/** Remembers where the focus is. Answers how to give it back there, unless it has gone elsewhere by itself. */
export function rememberFocus(): () => void {
  // A dialog that takes another's place owes the focus to where that one had it from.
  const before = takeReturn() ?? document.activeElement
  return () => {
    if (before) returns.push(before)
    queueMicrotask(() => {
      const place = takeReturn()
      const isFree = !document.activeElement || document.activeElement === document.body
      if (isFree && place instanceof HTMLElement) place.focus({ preventScroll: true })
    })
  }
}

function takeReturn(): Element | undefined {
  const first = returns.find((element) => element.isConnected)
  returns = []
  return first
}
