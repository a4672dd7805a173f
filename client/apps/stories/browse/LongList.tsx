import type { ComponentChild } from 'preact'
import { useEffect, useMemo, useRef, useState } from 'preact/hooks'

const FIRST = 8
/** Few enough that a slow phone draws them between two frames of a scroll. */
const BATCH = 4
/** Whoever has come to the end waits for more: all at once, since Safari paints the whole view anew each time. */
const LARGE_BATCH = 16
/** How far ahead of the reader the list is drawn. */
const AHEAD_PX = 1_600
/** Below the list there may be room for a phone's own bar. */
const REACHED_PX = 100

type LongListProps<Item> = {
  class?: string
  items: readonly Item[]
  draw: (item: Item) => ComponentChild
  /** With another key the list begins anew. */
  about?: string
  /** Remembers how far it was drawn, so that it is found again at the same place. */
  place?: { drawn: number }
}

/** The start of a long list, and more of it whenever its end comes near. */
export function LongList<Item>({ items, draw, about = '', place, ...rest }: LongListProps<Item>) {
  const [state, setState] = useState({ about, count: Math.max(FIRST, place?.drawn ?? 0) })
  const count = Math.min(items.length, state.about === about ? state.count : FIRST)
  if (place) place.drawn = count

  // What was drawn before is not drawn again when more comes.
  const drawn = useMemo<ComponentChild[]>(() => [], [items, draw])
  for (const item of items.slice(drawn.length, count)) drawn.push(draw(item))

  const end = useRef<HTMLElement>(null)
  useEffect(() => {
    if (count === items.length || !end.current) return
    const near = new IntersectionObserver(
      ([entry]) => {
        if (!entry?.isIntersecting) return
        const view = (entry.rootBounds?.bottom ?? 0) - AHEAD_PX
        const isReached = entry.boundingClientRect.top < view + REACHED_PX
        setState({ about, count: count + (isReached ? LARGE_BATCH : BATCH) })
      },
      { root: scrollerOf(end.current), rootMargin: `${AHEAD_PX}px` },
    )
    near.observe(end.current)
    return () => near.disconnect()
  }, [about, count, items.length])

  return (
    <>
      <div {...rest}>{drawn.slice(0, count)}</div>
      <i ref={end} />
    </>
  )
}

function scrollerOf(element: Element): Element | null {
  let around = element.parentElement
  while (around && getComputedStyle(around).overflowY !== 'auto') around = around.parentElement
  return around
}
