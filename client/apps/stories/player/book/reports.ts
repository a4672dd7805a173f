/** What the reader tells others of the reading. */

import { useEffect, useRef } from 'preact/hooks'
import { setDarkChrome } from '../../../../core/theme/theme'
import type { Place } from './place'
import type { BookProps } from './props'

type Reported = Pick<BookProps, 's' | 'onPage' | 'onProgress' | 'onFin' | 'onEnd'>

export function useBookReports(inputs: Reported, place: Place, isKid: boolean) {
  const { s, onPage, onProgress, onFin, onEnd } = inputs
  const { page, pages, isCover, isEnd, isMeasured } = place
  const total = pages.length

  // The callbacks are left out of the dependencies here and below, so a host that passes new
  // functions on a redraw causes no new report by that alone.
  useEffect(() => {
    onPage?.({ page: page + 1, pages: total, isMeasured, isEnd })
  }, [page, total, isEnd, isMeasured])

  const line = pages[page]?.from ?? 0
  // `page` counts from 0: the second of 8 pages gives 2 / 8, so 25. Math.max keeps an empty list
  // of pages from dividing by zero.
  const read = Math.round(((page + 1) / Math.max(1, total)) * 100)
  const pct = isEnd ? 100 : isCover ? 0 : read
  useEffect(() => {
    onProgress?.({
      mode: isCover ? 'cover' : 'read',
      kidLock: isKid,
      line,
      totalLines: s.segments.length,
      // A report keeps the largest numbers, so a guess would stay in it.
      ...(isMeasured && { page, totalPages: total, pct }),
    })
  }, [isCover, isKid, isMeasured, page, total, line, s.segments.length, pct])

  // Survives leaving the end screen: onFin hears of each arrival, onEnd only of the first.
  const hasEnded = useRef(false)
  useEffect(() => {
    if (!isEnd) return
    onFin?.(true)
    setDarkChrome(true)
    if (!hasEnded.current) onEnd?.()
    hasEnded.current = true
    return () => {
      onFin?.(false)
      setDarkChrome(false)
    }
  }, [isEnd])
}
