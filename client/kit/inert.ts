import type { RefObject } from 'preact'
import { useLayoutEffect } from 'preact/hooks'
import { rememberFocus } from './focus'

/** What screen readers announce by itself, or what nobody can touch. */
const LEFT_ALONE = '[role="status"], [role="alert"], [aria-live], script, style, template'

/**
 * Makes everything around a dialog inert for as long as it stands, and then gives the focus back that was
 * there. `dialog` is its outermost element.
 */
export function useInertBehind(dialog: RefObject<HTMLElement | null>) {
  useLayoutEffect(() => (dialog.current ? makeInertBehind(dialog.current) : undefined), [dialog])
}

function makeInertBehind(dialog: HTMLElement): () => void {
  const marked: HTMLElement[] = []
  const giveFocusBack = rememberFocus()
  let frame = 0
  let timer: ReturnType<typeof setTimeout> | undefined
  const mark = (elements: HTMLElement[]) => {
    for (const element of elements) {
      if (!element.isConnected || element.inert) continue
      element.inert = true
      marked.push(element)
    }
  }

  const isBuried = () => dialog.parentElement?.closest('[inert]') != null
  const watcher = new MutationObserver(() => {
    if (isBuried()) return
    watcher.disconnect()
    mark(surroundingsOf(dialog))
  })

  if (isBuried()) {
    watcher.observe(document.body, { subtree: true, attributeFilter: ['inert'] })
  } else {
    const surroundings = surroundingsOf(dialog)
    // The press that opened the dialog must end before its button goes inert.
    frame = requestAnimationFrame(() => {
      timer = setTimeout(() => mark(surroundings))
    })
  }

  return () => {
    watcher.disconnect()
    cancelAnimationFrame(frame)
    clearTimeout(timer)
    for (const element of marked) element.inert = false
    giveFocusBack()
  }
}

/** The siblings of the dialog and of all that holds it, but for dialogs that opened later. */
function surroundingsOf(dialog: HTMLElement): HTMLElement[] {
  const found: HTMLElement[] = []
  let inner = dialog
  while (inner !== document.body && inner.parentElement) {
    for (const sibling of inner.parentElement.children) {
      if (sibling === inner || !(sibling instanceof HTMLElement)) continue
      if (!sibling.inert && !sibling.matches(LEFT_ALONE) && !isLaterDialog(sibling, inner))
        found.push(sibling)
    }
    inner = inner.parentElement
  }
  return found
}

const isLaterDialog = (element: HTMLElement, before: HTMLElement) =>
  element.ariaModal === 'true' &&
  Boolean(before.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING)
