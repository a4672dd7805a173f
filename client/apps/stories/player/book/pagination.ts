import type { RefObject } from 'preact'
import { useEffect, useLayoutEffect, useMemo, useReducer, useRef, useState } from 'preact/hooks'
import type { Story } from '../../../../../shared/stories/records'
import { useRedraw } from '../../../../core/platform/store'
import { addLetterLine } from '../../../../kit/letterLine'
import {
  type BookPage,
  fallbackSpans,
  insertSpans,
  measureBlocks,
  pagesOf,
  placeOf,
  type SegmentSpan,
  spansOf,
  type TextRange,
  textAround,
} from './layout'

/** A place that outlives the layout: a segment, and a page counted from its first one. */
export type Anchor = { segment: number; offset: number }

export type TextLayout = {
  /** As large as a page. */
  sheet: RefObject<HTMLElement | null>
  flow: RefObject<HTMLElement | null>
  /** Scenes follow each other on the same page. */
  isTextOnly: boolean
  /** All else that the lines depend on. */
  look: readonly unknown[]
}

export type Pagination = {
  spans: SegmentSpan[]
  pages: BookPage[]
  page: number
  /** The pages come from the laid-out text, not from a guess. */
  isMeasured: boolean
  /** The segments that are laid out, and the part of them that is the page in view, in px. */
  drawn: TextRange & { top: number; height: number }
  /** The segments of that page and of those beside it. */
  near: TextRange
}

/** Letters to lay out for the first page and the one after it, and with each later step. */
const FIRST_LETTERS = 1_400
const STEP_LETTERS = 3_000
/** Between two steps, so that a turn or the voice is not held up. */
const STEP_MS = 30
/** A turn is over, and its neighbours can be laid out. */
const SETTLED_MS = 450

type Measured = { layout: object; from: number; spans: SegmentSpan[] }

/**
 * The pages of a text, measured before anything is painted. A long story has to open and turn as fast as a short one:
 * the scene being read is laid out first, the rest follows in steps, and once all is measured only the pages around
 * the one in view stay laid out.
 */
export function usePagination(story: Story, text: TextLayout, isOpen: boolean, anchor: Anchor): Pagination {
  const { segments, scenes = NO_SCENES } = story
  const { sheet, flow, isTextOnly } = text
  const count = segments.length
  const [changes, remeasure] = useReducer((times: number, _: undefined) => times + 1, 0)
  // A new record for every layout of the lines: what was measured holds only for its own.
  const layout = useMemo(() => ({}), [segments, isTextOnly, changes, ...text.look])

  const [found, setFound] = useState<Measured>()
  const whole = useRef<Measured>(undefined)
  if (found && count > 0 && found.spans.length === count) whole.current = found
  const known = whole.current?.spans.length === count ? whole.current : undefined
  const isFresh = known !== undefined && known.layout === layout
  const guessed = useMemo(() => fallbackSpans(count, scenes), [count, scenes])
  const rest = known?.spans ?? guessed
  const stretch = isFresh || !found || found.layout !== layout ? undefined : found
  const spans = useMemo(
    () => (stretch ? insertSpans(rest, stretch.from, stretch.spans) : rest),
    [rest, stretch],
  )
  const pages = useMemo(() => pagesOf(spans, scenes), [spans, scenes])
  const page = pageOf(anchor, spans, pages)

  const settled = useSettled(page)
  const near = useMemo(() => textAround(pages, settled), [pages, settled])
  const shown = pages[page]
  const steps = useRef<TextRange & { layout: object }>(undefined)
  const step = useRedraw()
  const segment = Math.min(anchor.segment, Math.max(0, count - 1))
  if (!isOpen) steps.current = undefined
  else if (steps.current?.layout !== layout) {
    const opening = isTextOnly ? 0 : (scenes.findLast((scene) => scene.at <= segment)?.at ?? 0)
    steps.current = { layout, from: opening, to: endOf(segments, segment, FIRST_LETTERS) }
  } else if (segment < steps.current.from || segment >= steps.current.to) {
    steps.current = { layout, from: 0, to: count }
  }
  const isNear = shown && near.from <= shown.from && shown.to <= near.to
  const aroundPage = isNear ? near : textAround(pages, page)
  const { from, to } = isFresh ? aroundPage : (steps.current ?? { from: 0, to: 0 })

  useEffect(() => {
    if (!isOpen || isFresh || (from === 0 && to === count)) return
    const timer = setTimeout(() => {
      steps.current =
        to < count ? { layout, from, to: endOf(segments, to, STEP_LETTERS) } : { layout, from: 0, to: count }
      step()
    }, STEP_MS)
    return () => clearTimeout(timer)
  }, [isOpen, isFresh, from, to, layout])

  useLayoutEffect(() => {
    if (isFresh) return
    const room = sheet.current?.clientHeight ?? 0
    const opensPage = (one: number) => !isTextOnly && scenes.some((scene) => scene.at === one)
    const blocks = flow.current && measureBlocks(flow.current, room, opensPage)
    if (blocks) setFound({ layout, from, spans: spansOf(blocks, room) })
  }, [isOpen, isFresh, layout, from, to])

  const size = useRef('')
  useLayoutEffect(() => {
    const [page, lines] = [sheet.current, flow.current?.parentElement]
    if (!isOpen || !page || !lines) return
    const letters = addLetterLine(lines, segments.map((segment) => segment.text).join(''))
    const follow = () => {
      const now = `${page.clientWidth} ${page.clientHeight} ${letters.offsetWidth}`
      if (now === size.current) return
      if (size.current) remeasure(undefined)
      size.current = now
    }
    // The screen may have been turned while the cover was shown.
    follow()
    const sizes = new ResizeObserver(follow)
    sizes.observe(page)
    sizes.observe(letters)
    return () => {
      sizes.disconnect()
      letters.remove()
    }
  }, [isOpen, segments])

  const drawn = { from, to, ...placeOf(spans, pages, page, from) }
  return { spans, pages, page, isMeasured: known !== undefined, drawn, near: aroundPage }
}

const NO_SCENES: never[] = []

function pageOf({ segment, offset }: Anchor, spans: SegmentSpan[], pages: BookPage[]): number {
  const span = spans[Math.min(segment, spans.length - 1)]
  return span ? Math.min(span.a + offset, span.b, pages.length - 1) : 0
}

/** The segment after so many letters. */
function endOf(segments: Story['segments'], from: number, letters: number): number {
  let end = from
  for (let left = letters; left > 0 && end < segments.length; end += 1)
    left -= segments[end]?.text.length ?? 0
  return end
}

/** The page in view, once the turn to it is over. */
function useSettled(page: number): number {
  const [settled, setSettled] = useState(page)
  useEffect(() => {
    const timer = setTimeout(() => setSettled(page), SETTLED_MS)
    return () => clearTimeout(timer)
  }, [page])
  return settled
}
