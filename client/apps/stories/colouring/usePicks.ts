/*
 * Keeps the row of pictures and which of them is looked at, and gets their pages and colours
 * ready. A change of the row or of the page's shape looks up which pages exist, then fetches
 * ahead; a change of the picture lays out its colours. Readiness and named palettes lie in stores
 * outside the hook, so what was learnt once serves the next opening. For a drawing that is opened
 * again the readiness lookup is left out.
 */
import { useEffect, useState } from 'preact/hooks'
import type { ColoringLevel } from '../../../../shared/stories/records'
import { useLatest } from '../../../kit/latest'
import { coloringKey } from '../content/links'
import { pagePalette } from './colours'
import { pageThumbUrl } from './pictures'
import type { ColoringProps } from './props'
import {
  awaitReadiness,
  knownPage,
  pageShape,
  prefetchSourcePages,
  readyPages,
  sourcePalettes,
  storeReadiness,
  unknownSources,
} from './readiness'
import { fetchColoringReady } from './requests'
import { usePreparedSheets } from './sheets'
import type { ColoringSource } from './sources'
import type { Colours } from './useColours'

/** The pictures to choose from, and all that is got ready while a child looks at them. */
export function usePicks(
  { pages: first, more, drawing }: ColoringProps,
  isLooking: boolean,
  level: ColoringLevel,
  colours: Colours,
) {
  const [{ pages, index }, setRow] = useState({ pages: first, index: 0 })
  const [shape, setShape] = useState(pageShape)
  const [isReadinessKnown, setReadinessKnown] = useState(
    () => first.length > 0 && first.every(({ src }) => readyPages.has(coloringKey(src))),
  )
  const page = pages[index]
  const latest = useLatest(colours)

  useEffect(() => {
    let isGone = false
    more?.then(
      (fuller) => {
        // An empty answer or a failure leaves the first pictures as they are.
        if (!isGone && fuller.length > 0) setRow((row) => withMore(row, fuller))
      },
      () => {},
    )
    return () => {
      isGone = true
    }
  }, [more])

  useEffect(() => {
    if (drawing || !isLooking) return
    const follow = () => setShape(pageShape())
    // Measured at once too, as the window may have turned while nobody listened.
    follow()
    addEventListener('resize', follow)
    return () => removeEventListener('resize', follow)
  }, [isLooking])

  useEffect(() => {
    if (drawing) return
    let isOld = false
    const lookUp = async () => {
      const sources = pages.map(({ src }) => src)
      await awaitReadiness(sources, shape)
      const unknown = unknownSources(sources, shape)
      if (unknown.length > 0) {
        let shaped = {}
        const ready = await fetchColoringReady(unknown, shape, (answer) => {
          shaped = answer
        })
        // Pictures or shape have changed during the request; a newer lookup is already on its way
        // and marks readiness itself.
        if (isOld) return
        storeReadiness(unknown, shape, ready, shaped)
      }
      if (isOld) return
      setReadinessKnown(true)
      prefetchSourcePages(pages, shape)
    }
    void lookUp()
    return () => {
      isOld = true
    }
  }, [pages, shape])

  useEffect(() => {
    if (!page) return
    // Comes first because `layOut` ignores a guess while fixed colours lie there: without it the
    // last picture's named palette would stay.
    latest.current.release()
    const named = sourcePalettes.get(coloringKey(page.src))
    if (named) return latest.current.layOut(named, { isFixed: true })
    let isOld = false
    void pagePalette(pageThumbUrl(page)).then((palette) => {
      // Still only a guess: if named colours were laid out meanwhile, it changes nothing.
      if (!isOld) latest.current.layOut(palette, { isFixed: false })
    })
    return () => {
      isOld = true
    }
  }, [page && coloringKey(page.src)])

  // The level that was taken last is the likely one.
  const order: ColoringLevel[] = level === 'little' ? ['little', 'big'] : ['big', 'little']
  // Levels whose page isn't known yet drop out of the list, and once the child no longer looks
  // there is no list at all.
  const sheetOf = usePreparedSheets(
    page && isLooking ? order.flatMap((one) => knownPage(page.src, one, shape) ?? []) : undefined,
  )

  return {
    pages,
    index,
    page,
    isReadinessKnown,
    sheetOf,
    // The same index hands back the same row, which spares a render.
    onIndex: (next: number) => setRow((row) => (row.index === next ? row : { ...row, index: next })),
  }
}

type Row = { pages: ColoringSource[]; index: number }

/** A fuller list takes the row's place; the picture that is looked at stays where it is. */
function withMore({ pages, index }: Row, fuller: ColoringSource[]): Row {
  const page = pages[index]
  const key = page && coloringKey(page.src)
  const isSame = ({ src }: ColoringSource) => coloringKey(src) === key
  // In A, B, C with B looked at, a fuller D, A, B moves the index from 1 to 2. If B is missing,
  // `findIndex` gives -1 and the row starts at 0.
  if (index > 0) return { pages: fuller, index: Math.max(0, fuller.findIndex(isSame)) }
  const isThere = page !== undefined && fuller.some(isSame)
  // At the start the picture moves to the front instead: A looked at and a fuller D, A, B give A,
  // D, B, so that nothing new slides in before it.
  return { pages: isThere ? [page, ...fuller.filter((other) => !isSame(other))] : fuller, index: 0 }
}
