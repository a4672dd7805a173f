/** Which colouring pages the service has drawn already, asked ahead and in few requests. */

import type {
  ColoringLevel,
  ColoringPages,
  ColoringSubject,
  PageShape,
} from '../../../../shared/stories/records'
import { coloringKey } from '../content/links'
import { prefetchPages, resetPages } from './pages'
import { fetchColoringReady } from './requests'
import type { ColoringSource } from './sources'

const SMALLEST_SQUARE_PX = 600
const MOST_SOURCES = 64

type Levels = ColoringPages[string]

/** The pages of the default shape, which are the portrait ones; an empty entry is known to have none. */
export const readyPages = new Map<string, Levels>()
/** By shape and source. */
export const shapedPages = new Map<string, Levels>()
/** The colours that came with an ordered page. */
export const sourcePalettes = new Map<string, string[]>()
/** Source, level and shape of the pages being drawn in the background. */
export const pendingOrders = new Set<string>()

const lookups = new Map<string, Promise<void>>()
const batch = new Map<string, ColoringSubject>()
let isFlushPlanned = false
let generation = 0

/** The shape of a page that fills this window. */
export function pageShape(): PageShape {
  if (Math.min(innerWidth, innerHeight) >= SMALLEST_SQUARE_PX) return 'square'
  return innerWidth > innerHeight ? 'landscape' : 'portrait'
}

const shapedKey = (source: ColoringSubject, shape: PageShape) => `${shape}:${coloringKey(source)}`

const isKnown = (source: ColoringSubject, shape: PageShape) =>
  readyPages.has(coloringKey(source)) && (shape === 'portrait' || shapedPages.has(shapedKey(source, shape)))

export const unknownSources = (sources: readonly ColoringSubject[], shape: PageShape) =>
  sources.filter((source) => !isKnown(source, shape))

/** The page of a source in this level and shape, if it is drawn already. */
export const knownPage = (source: ColoringSubject, level: ColoringLevel, shape: PageShape) =>
  levelsOf(source, shape)?.[level]

const levelsOf = (source: ColoringSubject, shape: PageShape) =>
  shape === 'portrait' ? readyPages.get(coloringKey(source)) : shapedPages.get(shapedKey(source, shape))

/** Notes a page that was ordered. */
export function recordReadyPage(
  source: ColoringSubject,
  level: ColoringLevel,
  shape: PageShape,
  page: string,
) {
  const levels = { ...levelsOf(source, shape), [level]: page }
  if (shape === 'portrait') readyPages.set(coloringKey(source), levels)
  else shapedPages.set(shapedKey(source, shape), levels)
}

/** Looks up the pages of sources that come into view; all calls of one moment share their requests. */
export function requestColoringReadiness(asked: ColoringSubject | readonly ColoringSubject[]): void {
  if (!navigator.onLine) return
  const shape = pageShape()
  const sources = isList(asked) ? asked : [asked]
  for (const source of sources) {
    if (isKnown(source, shape)) prefetchSubjects([source], shape)
    else if (!lookups.has(shapedKey(source, shape))) batch.set(coloringKey(source), source)
  }
  if (batch.size === 0 || isFlushPlanned) return
  isFlushPlanned = true
  queueMicrotask(() => {
    if (isFlushPlanned) flush()
  })
}

const isList = (asked: ColoringSubject | readonly ColoringSubject[]): asked is readonly ColoringSubject[] =>
  Array.isArray(asked)

function flush() {
  isFlushPlanned = false
  const sources = [...batch.values()]
  batch.clear()
  if (!navigator.onLine) return
  const shape = pageShape()
  for (let start = 0; start < sources.length; start += MOST_SOURCES) {
    const chunk = sources.slice(start, start + MOST_SOURCES)
    const lookup = lookUp(chunk, shape).finally(() => {
      for (const source of chunk) {
        if (lookups.get(shapedKey(source, shape)) === lookup) lookups.delete(shapedKey(source, shape))
      }
    })
    for (const source of chunk) lookups.set(shapedKey(source, shape), lookup)
  }
}

async function lookUp(sources: readonly ColoringSubject[], shape: PageShape) {
  const own = generation
  let shaped: ColoringPages = {}
  const ready = await fetchColoringReady(sources, shape, (pages) => {
    shaped = pages
  })
  if (own !== generation) return
  storeReadiness(sources, shape, ready, shaped)
  prefetchSubjects(sources, shape)
}

/** Settles when the lookups of these sources have; one that waits for company goes out at once. */
export async function awaitReadiness(sources: readonly ColoringSubject[], shape: PageShape): Promise<void> {
  if (isFlushPlanned) flush()
  await Promise.all(new Set(sources.map((source) => lookups.get(shapedKey(source, shape)))))
}

export function storeReadiness(
  sources: readonly ColoringSubject[],
  shape: PageShape,
  ready: ColoringPages,
  shaped: ColoringPages = {},
) {
  for (const source of sources) {
    const key = coloringKey(source)
    readyPages.set(key, ready[key] ?? {})
    if (shape !== 'portrait') shapedPages.set(shapedKey(source, shape), shaped[key] ?? {})
  }
}

export const prefetchSourcePages = (sources: readonly ColoringSource[], shape: PageShape) =>
  prefetchSubjects(
    sources.map(({ src }) => src),
    shape,
  )

/** Only portrait pages are shown as small pictures, so only they go into the browser's cache. */
function prefetchSubjects(sources: readonly ColoringSubject[], shape: PageShape) {
  for (const source of sources) {
    const ready = readyPages.get(coloringKey(source))
    prefetchPages([ready?.little, ready?.big], true)
    if (shape === 'portrait') continue
    const shaped = shapedPages.get(shapedKey(source, shape))
    prefetchPages([shaped?.little, shaped?.big], false)
  }
}

export function resetColoringCache() {
  generation++
  isFlushPlanned = false
  for (const store of [readyPages, shapedPages, sourcePalettes, pendingOrders, lookups, batch]) store.clear()
  resetPages()
}
