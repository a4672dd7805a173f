import type { RefObject } from 'preact'
import { useEffect, useRef } from 'preact/hooks'
import { isFocusLent } from './focus'

/**
 * What changes the screen moves the focus: else it would be lost with what was pressed, and nobody who listens to the
 * screen would be told. Belongs on the heading of a page that takes the place of another, or on what is wanted next.
 * `page` tells the pages apart between which the heading stays. A part of a page leaves the first word to its heading.
 */
export function usePageFocus<Heading extends HTMLElement>(
  page?: unknown,
  isPart = false,
): RefObject<Heading | null> {
  const heading = useRef<Heading>(null)
  const last = useRef(page)
  useEffect(() => {
    // Nothing has the focus, or only what holds this page.
    const isFree = !isPart && (isFocusLent() || document.activeElement?.contains(heading.current))
    if (isFree || last.current !== page) heading.current?.focus({ preventScroll: true })
    last.current = page
  }, [page])
  return heading
}
