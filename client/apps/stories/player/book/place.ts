/**
 * Which page is shown. The place is kept as a segment and a page within it, so that the same words stay in view
 * whatever happens to the layout; while the voice reads along, it turns the pages.
 */

import { useEffect, useLayoutEffect, useMemo, useRef, useState } from 'preact/hooks'
import { fade } from '../../../../kit/fade'
import { cutIndex, pageStart } from './layout'
import { type Anchor, type Pagination, type TextLayout, usePagination } from './pagination'
import { placeMarkOf, savePlaceMark } from './placeMarks'
import type { BookProps } from './props'

/** How long a page chosen by hand withstands a voice that is still on its way there. */
const HOLD_MS = 3_000
const BADGE_MS = 1_600
/** Until a turned page has been drawn. */
const TURNED_MS = 20

export type Direction = 1 | -1

const START: Anchor = { segment: 0, offset: 0 }

export type Place = Omit<Pagination, 'spans'> & {
  isCover: boolean
  isEnd: boolean
  /** The family does something else at the end of this story, so the next one doesn't open by itself. */
  isStaying: boolean
  stay: () => void
  /** The narration runs through the book, rather than saying one segment. */
  isAlong: boolean
  /** A page was just chosen by hand while the voice reads. */
  isJustTurned: boolean
  turn: (direction: Direction) => void
  goTo: (page: number) => void
  openPages: () => void
  /** Back to the first page, and to the voice's beginning where it has one. */
  readAgain: () => void
  /** The page that the voice is on; none while it is before the first paragraph. */
  voicePage?: number
  /** Where the narration starts for the page in view, which stays until the voice is there. */
  start: () => [segment: number, part: number]
}

/** The text, where it opens, and the voice that the pages follow. */
type Followed = Pick<
  BookProps,
  | 's'
  | 'at'
  | 'forgetsPlace'
  | 'autoStart'
  | 'line'
  | 'part'
  | 'marks'
  | 'playing'
  | 'partial'
  | 'ended'
  | 'onToggle'
  | 'onFrom'
>

export function usePlace(inputs: Followed, text: TextLayout, isKid: boolean): Place {
  const { s, at, autoStart, forgetsPlace, line = -1, part = 0, marks = false } = inputs
  const isAlong = Boolean(inputs.playing && !inputs.partial)
  const remembered = useMemo(() => (autoStart || forgetsPlace ? undefined : placeMarkOf(s.id)), [])
  const [anchor, setAnchor] = useState<Anchor>(() =>
    remembered ? { segment: remembered[1], offset: remembered[2] } : START,
  )
  const [isCover, setCover] = useState(!autoStart && !remembered && at === undefined)
  const [isEnd, setEnd] = useState(false)
  const [isStaying, setStaying] = useState(false)
  const [isJustTurned, setJustTurned] = useState(false)
  const held = useRef<{ page: number; timer: ReturnType<typeof setTimeout> }>(undefined)
  const badgeTimer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const voiceTimer = useRef<ReturnType<typeof setTimeout>>(undefined)

  const openPages = () => fade(() => setCover(false))

  const pagination = usePagination(s, text, !isCover && !isEnd, anchor)
  const { spans, pages, page, isMeasured } = pagination
  const voiceSpan = line >= 0 ? spans[line] : undefined
  const voicePage = voiceSpan ? voiceSpan.a + cutIndex(voiceSpan.cuts, part) : undefined

  useLayoutEffect(() => {
    if (at === undefined) return
    setAnchor({ segment: at, offset: 0 })
    setCover(false)
  }, [at])

  // The end screen may open a moment before the voice stops, so only a fresh start closes it.
  const isRunning = Boolean(inputs.playing && !inputs.ended)
  useLayoutEffect(() => {
    if (!isRunning || !isEnd) return
    setEnd(false)
    setAnchor(START)
  }, [isRunning])

  useEffect(() => {
    if (!inputs.ended) return
    setEnd(true)
    setCover(false)
  }, [inputs.ended])

  useEffect(() => {
    if (!isEnd) setStaying(false)
  }, [isEnd])

  const release = () => {
    clearTimeout(held.current?.timer)
    held.current = undefined
  }

  const hold = (chosen: number) => {
    release()
    held.current = { page: chosen, timer: setTimeout(release, HOLD_MS) }
  }

  useLayoutEffect(() => {
    if (isAlong) {
      if (isCover) openPages()
      return
    }
    release()
    clearTimeout(badgeTimer.current)
    clearTimeout(voiceTimer.current)
    setJustTurned(false)
  }, [isAlong])

  // Without the times of the segments the voice tells no place: only its start shows the first page.
  const untimedStart = useRef(false)
  useLayoutEffect(() => {
    if (inputs.ended) untimedStart.current = false
  }, [inputs.ended])

  useLayoutEffect(() => {
    if (!isAlong || voicePage === undefined || !voiceSpan) return
    if (!marks) {
      if (untimedStart.current) return
      untimedStart.current = true
    }
    if (held.current && held.current.page !== voicePage) return
    release()
    setAnchor({ segment: line, offset: voicePage - voiceSpan.a })
  }, [isAlong, voicePage, line, spans])

  useEffect(
    () => () => {
      release()
      clearTimeout(badgeTimer.current)
      clearTimeout(voiceTimer.current)
    },
    [],
  )

  useEffect(() => {
    if (s.segments.length === 0 || forgetsPlace) return
    if (isEnd) {
      savePlaceMark(s.id, 0, 0)
      return
    }
    if (!isMeasured) return
    const from = pages[page]?.from ?? 0
    savePlaceMark(s.id, from, page - (spans[from]?.a ?? 0))
  }, [page, pages, isMeasured, isEnd])

  const show = (next: number) => {
    const from = pages[next]?.from ?? 0
    setAnchor({ segment: from, offset: next - (spans[from]?.a ?? 0) })
  }

  const goTo = (wanted: number) => {
    const next = Math.min(Math.max(wanted, 0), pages.length - 1)
    show(next)
    if (!isAlong) return
    hold(next)
    setJustTurned(true)
    clearTimeout(badgeTimer.current)
    badgeTimer.current = setTimeout(() => setJustTurned(false), BADGE_MS)
    const [segment, share] = pageStart(spans, pages, next)
    // The page first: the voice has work of its own, and of several quick turns it needs only the last.
    clearTimeout(voiceTimer.current)
    voiceTimer.current = setTimeout(inputs.onFrom, TURNED_MS, segment, false, share)
  }

  const turn = (direction: Direction) => {
    if (isCover) {
      if (direction > 0) openPages()
      return
    }
    if (isEnd) {
      if (direction > 0) return
      setEnd(false)
      show(pages.length - 1)
      return
    }
    if (direction > 0 && page === pages.length - 1) {
      if (inputs.playing) inputs.onToggle()
      setEnd(true)
      return
    }
    if (direction < 0 && page === 0 && !isAlong) {
      if (!isKid) fade(() => setCover(true))
      return
    }
    goTo(page + direction)
  }

  const readAgain = () => {
    setEnd(false)
    setAnchor(START)
    if (inputs.ended) inputs.onToggle()
    else if (isAlong && marks) inputs.onFrom(-1, false, 0)
  }

  return {
    ...pagination,
    isCover,
    isEnd,
    isStaying,
    stay: () => setStaying(isEnd),
    isAlong,
    isJustTurned,
    turn,
    goTo,
    openPages,
    readAgain,
    voicePage,
    start() {
      hold(page)
      return pageStart(spans, pages, page)
    },
  }
}
