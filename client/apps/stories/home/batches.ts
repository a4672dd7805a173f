import type { RefObject } from 'preact'
import { useEffect, useRef, useState } from 'preact/hooks'

/** Few enough that a slow phone draws them between two frames of a scroll. */
const BATCH = 8
/** How far ahead of the reader a list is drawn. */
const AHEAD_PX = 1_600

type Batches<Item> = {
  shown: readonly Item[]
  /** Belongs to an element right after the list. */
  end: RefObject<HTMLElement | null>
}

/** The start of a long list, and more of it whenever its end comes near. Another key begins anew. */
export function useBatches<Item>(items: readonly Item[], key = '', first = BATCH): Batches<Item> {
  const [state, setState] = useState({ key, count: first })
  const count = state.key === key ? state.count : BATCH
  const end = useRef<HTMLElement>(null)
  useEffect(() => {
    if (count >= items.length || !end.current) return undefined
    const near = new IntersectionObserver(
      ([entry]) => {
        if (entry?.isIntersecting) setState({ key, count: count + BATCH })
      },
      { root: scrollerOf(end.current), rootMargin: `${AHEAD_PX}px` },
    )
    near.observe(end.current)
    return () => near.disconnect()
  }, [key, count, items.length])
  return { shown: items.slice(0, count), end }
}

function scrollerOf(element: Element): Element | null {
  let around = element.parentElement
  while (around && getComputedStyle(around).overflowY !== 'auto') around = around.parentElement
  return around
}
