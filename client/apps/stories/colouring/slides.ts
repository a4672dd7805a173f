/** Which pictures of a long row may load: those beside the current one at once, the others two by two. */

import { useEffect, useState } from 'preact/hooks'
import { coloringKey } from '../content/links'
import type { ColoringSource } from './sources'

const AT_ONCE = 2
const STUCK_MS = 2_500
const UNSETTLED_MS = 1_200

type Row = {
  keys: readonly string[]
  /** Whether there is a picture to load. */
  hasThumb: (index: number) => boolean
  current: number
  admitted: ReadonlySet<string>
  settled: ReadonlySet<string>
}

/** Tells the slides apart, also when two show the same source. */
export function slideKeys(pages: readonly ColoringSource[]): string[] {
  const seen = new Map<string, number>()
  return pages.map(({ src }) => {
    const key = coloringKey(src)
    const earlier = seen.get(key) ?? 0
    seen.set(key, earlier + 1)
    return `${key}:${earlier}`
  })
}

const isNear = (index: number, current: number) => Math.abs(index - current) <= 1

/** Slides that neither load nor have loaded, in their order. */
const waiting = ({ keys, hasThumb, current, admitted, settled }: Row) =>
  keys.flatMap((key, index) =>
    hasThumb(index) && !isNear(index, current) && !admitted.has(key) && !settled.has(key)
      ? { key, index }
      : [],
  )

const underWay = ({ keys, admitted, settled }: Row) =>
  keys.filter((key) => admitted.has(key) && !settled.has(key)).length

/** The slides to admit next, the nearest first; of two that are as near, the one after the current slide. */
export function nextSlides(row: Row): string[] {
  const { current } = row
  const farness = (index: number) => 2 * Math.abs(index - current) - (index > current ? 1 : 0)
  return waiting(row)
    .sort((one, other) => farness(one.index) - farness(other.index))
    .slice(0, Math.max(0, AT_ONCE - underWay(row)))
    .map(({ key }) => key)
}

export function useSlides(pages: readonly ColoringSource[], current: number) {
  const [admitted, setAdmitted] = useState<ReadonlySet<string>>(new Set())
  const [settled, setSettled] = useState<ReadonlySet<string>>(new Set())
  const keys = slideKeys(pages)
  const hasThumb = (index: number) => Boolean(pages[index]?.thumb)
  const row: Row = { keys, hasThumb, current, admitted, settled }
  const isCurrentSettled = settled.has(keys[current] ?? '')

  useEffect(() => {
    const admit = (more: string[]) => {
      if (more.length > 0) setAdmitted((last) => new Set([...last, ...more]))
    }
    const next = nextSlides(row)
    if (!isCurrentSettled) {
      const timer = setTimeout(() => admit(next), UNSETTLED_MS)
      return () => clearTimeout(timer)
    }
    if (next.length > 0) return admit(next)
    if (underWay(row) === 0) return
    const stuck = waiting(row)
      .slice(0, AT_ONCE)
      .map(({ key }) => key)
    const timer = setTimeout(() => admit(stuck), STUCK_MS)
    return () => clearTimeout(timer)
  }, [pages, current, admitted, settled])

  return {
    keys,
    isActive: (index: number) => isNear(index, current) || admitted.has(keys[index] ?? ''),
    settle: (key: string) => setSettled((last) => (last.has(key) ? last : new Set([...last, key]))),
  }
}
