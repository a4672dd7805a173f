import type { RefObject } from 'preact'
import { useLayoutEffect } from 'preact/hooks'

const AT_BOTTOM_PX = 8

/** Keeps a scroller at its end while the keyboard opens or lines arrive, unless the reader scrolled up. */
export function useStickToBottom(scroller: RefObject<HTMLElement | null>, dependency?: unknown) {
  useLayoutEffect(() => {
    const element = scroller.current
    if (!element || typeof ResizeObserver === 'undefined') return
    let isPinned = true
    let top = element.scrollTop
    const scrolled = () => {
      const isAtBottom = element.scrollHeight - element.scrollTop - element.clientHeight < AT_BOTTOM_PX
      // The event may come when the scroller has another height already: only a way up is the reader's own.
      if (isAtBottom || element.scrollTop < top) isPinned = isAtBottom
      top = element.scrollTop
    }
    const sizes = new ResizeObserver(() => {
      if (isPinned) element.scrollTop = element.scrollHeight
    })
    sizes.observe(element)
    for (const line of element.children) sizes.observe(line)
    // Lines that come later change the height as well.
    const lines = new MutationObserver((changes) => {
      for (const change of changes) {
        for (const line of change.addedNodes) if (line instanceof Element) sizes.observe(line)
      }
    })
    lines.observe(element, { childList: true })
    element.addEventListener('scroll', scrolled, { passive: true })
    return () => {
      sizes.disconnect()
      lines.disconnect()
      element.removeEventListener('scroll', scrolled)
    }
  }, [scroller, dependency])
}
