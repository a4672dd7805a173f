/** Where the paragraphs of a story lie on its pages, and where the voice goes on from a page. */

import type { Scene } from '../../../../../shared/stories/records'

export type SegmentSpan = {
  /** The pages on which the segment begins and ends. */
  a: number
  b: number
  /** For each of its pages, the share of its words that lies there and before. */
  cuts: number[]
  /** For each of its pages, how far down it reaches there, in px from where the segment before it ends. */
  ends: number[]
}

/** A segment as it lies in the text, with all that belongs to it; in px from where the segment before it ends. */
export type Block = {
  height: number
  /** An ornament or a hint stands over it, down to here. */
  top: number
  /** The empty space under it, for which there needn't be room. */
  foot: number
  opensPage: boolean
  /** Where its lines end, when it may have to be parted. */
  lines: readonly number[]
  /** So many of them stay together at the foot of a page, and at the head of the next one. */
  orphans: number
  widows: number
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

/** The last scene that starts at or before a segment, or -1. */
export const sceneIndexAt = (scenes: Scenes, segment: number): number =>
  scenes.findLastIndex((scene) => scene.at <= segment)

/** One page a scene: what holds until the text has been measured. */
export function fallbackSpans(count: number, scenes: Scenes): SegmentSpan[] {
  const starts = [...new Set([0, ...scenes.map((scene) => scene.at)])].sort((one, other) => one - other)
  let page = 0
  return Array.from({ length: count }, (_, segment) => {
    while ((starts[page + 1] ?? Number.POSITIVE_INFINITY) <= segment) page += 1
    return { a: page, b: page, cuts: [1], ends: [0] }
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

/** Reads the segments off the laid-out text; nothing while it has no room. */
export function measureBlocks(
  flow: HTMLElement,
  room: number,
  opensPage: (segment: number) => boolean,
): Block[] | undefined {
  const box = flow.getBoundingClientRect()
  if (box.width === 0 || room === 0) return undefined
  let above = box.top
  return Array.from(flow.querySelectorAll<HTMLElement>('[data-segment]'), (segment) => {
    const { top, bottom } = segment.getBoundingClientRect()
    const start = above
    above = bottom
    return {
      height: bottom - start,
      top: top - start,
      foot: bottom - (segment.lastElementChild?.getBoundingClientRect().bottom ?? bottom),
      opensPage: opensPage(Number(segment.dataset.segment)),
      ...(bottom - start > room ? linesOf(segment, start) : WHOLE),
    }
  })
}

const WHOLE = { lines: [], orphans: 0, widows: 0 }

function linesOf(segment: HTMLElement, start: number): Pick<Block, 'lines' | 'orphans' | 'widows'> {
  const words = segment.querySelector('p')
  if (!words) return WHOLE
  const { top, height } = words.getBoundingClientRect()
  const { lineHeight, orphans, widows } = getComputedStyle(words)
  const count = Math.max(1, Math.round(height / Number.parseFloat(lineHeight)))
  return {
    lines: Array.from({ length: count }, (_, line) => top - start + ((line + 1) * height) / count),
    orphans: Number(orphans),
    widows: Number(widows),
  }
}

/** Lays the segments on pages of this height: each stays whole where a page can hold it. */
export function spansOf(blocks: readonly Block[], room: number): SegmentSpan[] {
  let page = 0
  let left = room
  const turn = () => {
    page += 1
    left = room
  }
  return blocks.map((block, index) => {
    const { height, top, foot, opensPage } = block
    const needed = height - foot
    const fits = needed <= left || (needed > room && partingOf(block, 0, left) !== undefined)
    if (index > 0 && (opensPage || !fits)) turn()
    const a = page
    const ends: number[] = []
    let from = 0
    while (needed - from > left) {
      const end =
        partingOf(block, from, left) ?? block.lines.findLast((line) => line > from && line - from <= left)
      if (end === undefined) break
      ends.push(end)
      from = end
      turn()
    }
    ends.push(height)
    left -= height - from
    return { a, b: page, cuts: ends.map((end) => (end - top) / (height - top || 1)), ends }
  })
}

/** The lowest place to part a segment at, so that no few lines of it stand alone. */
function partingOf({ lines, orphans, widows }: Block, from: number, room: number): number | undefined {
  const places = lines.slice(Math.max(0, orphans - 1), Math.max(0, lines.length - widows))
  return places.findLast((place) => place > from && place - from <= room)
}

/** The part of the text that is a page, in whole px from the top of the segment `first`. */
export function placeOf(
  spans: readonly SegmentSpan[],
  pages: readonly BookPage[],
  page: number,
  first: number,
): { top: number; height: number } {
  const { from, to } = pages[page] ?? { from: first, to: first }
  const heightTo = (segment: number) =>
    spans.slice(first, segment).reduce((height, { ends }) => height + (ends.at(-1) ?? 0), 0)
  const endOn = (segment: number, onPage: number) => {
    const span = spans[segment]
    return span?.ends[onPage - span.a] ?? 0
  }
  const top = Math.round(heightTo(from) + endOn(from, page - 1))
  return { top, height: Math.round(heightTo(to - 1) + endOn(to - 1, page)) - top }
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

/** The text of a page and of those beside it. */
export function textAround(pages: readonly BookPage[], page: number): TextRange {
  return { from: (pages[page - 1] ?? pages[page])?.from ?? 0, to: (pages[page + 1] ?? pages.at(-1))?.to ?? 0 }
}
