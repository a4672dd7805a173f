/** Where the paragraphs of a story lie on its pages, and where the voice goes on from a page. */

import type { Scene } from '../../../../../shared/stories/records'
import { sceneIndexAt } from '../../content/playTables'

/** Between two pages of the flow, in px. */
export const PAGE_GAP = 32

export type SegmentSpan = {
  /** The pages on which the segment begins and ends. */
  a: number
  b: number
  /** For each of its pages, the share of its height that lies there and before. */
  cuts: number[]
}

export type BookPage = {
  from: number
  /** The segment after the last one shown. */
  to: number
  /** -1 while no scene has begun. */
  scene: number
}

/** Segments; `to` is the one after the last. */
export type TextRange = { from: number; to: number }

type Scenes = readonly Pick<Scene, 'at'>[]

/** One page a scene: what holds until the text has been measured. */
export function fallbackSpans(count: number, scenes: Scenes): SegmentSpan[] {
  const starts = [...new Set([0, ...scenes.map((scene) => scene.at)])].sort((one, other) => one - other)
  let page = 0
  return Array.from({ length: count }, (_, segment) => {
    while ((starts[page + 1] ?? Number.POSITIVE_INFINITY) <= segment) page += 1
    return { a: page, b: page, cuts: [1] }
  })
}

export function pagesOf(spans: readonly SegmentSpan[], scenes: Scenes): BookPage[] {
  if (spans.length === 0) return [{ from: 0, to: 0, scene: sceneIndexAt(scenes, 0) }]
  const count = spans.reduce((last, span) => Math.max(last, span.b), 0) + 1
  return Array.from({ length: count }, (_, page) => {
    const from = Math.max(
      0,
      spans.findIndex((span) => span.b >= page),
    )
    const next = spans.findIndex((span) => span.a > page)
    const to = Math.max(from + 1, next < 0 ? spans.length : next)
    return { from, to, scene: sceneIndexAt(scenes, from) }
  })
}

/** The fragment of a segment in which this share of it lies. */
export function cutIndex(cuts: readonly number[], part: number): number {
  const index = cuts.findIndex((cut) => cut > part)
  return index < 0 ? cuts.length - 1 : index
}

/** Where the narration starts for a page: the first segment that begins there, else the rest of the one before. */
export function pageStart(
  spans: readonly SegmentSpan[],
  pages: readonly BookPage[],
  page: number,
): [segment: number, part: number] {
  const first = spans.findIndex((span) => span.a === page)
  if (first >= 0) return [first, 0]
  const from = pages[page]?.from ?? 0
  const span = spans[from]
  return [from, span?.cuts[page - span.a - 1] ?? 0]
}

/** Reads the pages off the laid-out flow; nothing while it has no width. */
export function measureSpans(flow: HTMLElement, isRtl: boolean): SegmentSpan[] | undefined {
  const box = flow.getBoundingClientRect()
  if (box.width === 0) return undefined
  const pageOf = (rect: DOMRect) => {
    const distance = isRtl ? box.right - rect.right : rect.left - box.left
    return Math.round(Math.abs(distance) / (box.width + PAGE_GAP))
  }
  return Array.from(flow.querySelectorAll('[data-segment]'), (segment) => {
    const rects = [...segment.getClientRects()]
    const [first] = rects
    const last = rects.at(-1)
    if (!first || !last) return { a: 0, b: 0, cuts: [1] }
    const total = rects.reduce((sum, rect) => sum + rect.height, 0) || 1
    let above = 0
    const cuts = rects.map((rect) => {
      above += rect.height
      return above / total
    })
    cuts[cuts.length - 1] = 1
    return { a: pageOf(first), b: pageOf(last), cuts }
  })
}

/** Puts a measured stretch of the text, which begins a page, into what is known or guessed of the rest. */
export function insertSpans(rest: SegmentSpan[], from: number, found: SegmentSpan[]): SegmentSpan[] {
  const end = from + found.length
  const last = found.at(-1)
  if (!last || end > rest.length) return rest
  if (found.length === rest.length) return found
  const start = rest[from]?.a ?? 0
  const grown = start + last.b - (rest[end - 1]?.b ?? 0)
  return [
    ...rest.slice(0, from),
    ...found.map((span) => moved(span, start)),
    ...rest.slice(end).map((span) => moved(span, grown)),
  ]
}

const moved = (span: SegmentSpan, pages: number): SegmentSpan =>
  pages === 0 ? span : { ...span, a: span.a + pages, b: span.b + pages }

/** The text of a page and of those beside it, from a segment on that begins a page by itself. */
export function textAround(
  spans: readonly SegmentSpan[],
  pages: readonly BookPage[],
  page: number,
): TextRange {
  let from = (pages[page - 1] ?? pages[page])?.from ?? 0
  while (from > 0 && spans[from]?.a === spans[from - 1]?.b) from -= 1
  return { from, to: (pages[page + 1] ?? pages.at(-1))?.to ?? 0 }
}
