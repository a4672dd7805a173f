/** What this device remembers of a family's evenings: where they stopped reading, and for whom they read. */

import { useEffect, useState } from 'preact/hooks'
import type { LibraryStory, Story, WorldRef } from '../../../../shared/stories/records'
import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'
import { createStore, useStore } from '../../../core/platform/store'
import { parseJson, storedValue } from './stored'

export * from './kids'
export { uploadKidDrafts } from './kidUpload'

export type HistoryEntry = {
  id: string
  /** When it was written, in ms. */
  at: number
  /** The page or scene that was reached, from 1. */
  page: number
  pages: number
  done: boolean
}

const LONGEST_HISTORY = 40

const history = storedValue('stories.history', (stored) =>
  Array.isArray(stored) ? stored.filter(isEntry) : [],
)
const changes = createStore(0)

function isEntry(item: unknown): item is HistoryEntry {
  if (typeof item !== 'object' || item === null) return false
  return 'id' in item && typeof item.id === 'string' && 'page' in item && typeof item.page === 'number'
}

export const readReadingHistory = (): HistoryEntry[] => history.get()

export function useReadingHistory(): HistoryEntry[] {
  useStore(changes)
  return history.get()
}

function writeHistory(list: HistoryEntry[]) {
  history.set(list.slice(0, LONGEST_HISTORY))
  changes.set(changes.get() + 1)
}

/** A finished story that is opened again stays finished until its second page. */
export function recordProgress(id: string, page: number, pages: number, done: boolean, now = Date.now()) {
  const list = readReadingHistory()
  const wasDone = list.some((entry) => entry.id === id && entry.done)
  const entry = { id, at: now, page, pages, done: done || (wasDone && page <= 1) }
  writeHistory([entry, ...list.filter((other) => other.id !== id)])
}

export function forgetProgress(id: string) {
  const list = readReadingHistory()
  if (list.some((entry) => entry.id === id)) writeHistory(list.filter((entry) => entry.id !== id))
}

/** Reading goes on in another language version, from the same place. */
export function rekeyProgress(ids: readonly string[], id: string, now = Date.now()) {
  const group = new Set([...ids, id])
  const list = readReadingHistory()
  const newest = list.filter((entry) => group.has(entry.id)).sort((one, other) => other.at - one.at)[0]
  if (!newest) return
  writeHistory([{ ...newest, id, at: now }, ...list.filter((entry) => !group.has(entry.id))])
}

export const isInProgress = (entry: HistoryEntry) => !entry.done && entry.page > 1

// ---- Series and worlds ----

const readJson = (key: string) => parseJson(safeGet(key))

const HEARD_KEY = 'stories.heard'
const LONGEST_HEARD = 300
const WORLDS_KEY = 'stories.worldSeen'
const SERIAL_KEY = 'stories.serial'

type InSeries = { id: string; series?: LibraryStory['series'] | Story['series'] }

/** Stories and parts that were heard, newest first. */
export function heardIds(): string[] {
  const list = readJson(HEARD_KEY)
  return Array.isArray(list) ? list.filter((id) => typeof id === 'string') : []
}

export function markHeard(id: string) {
  const list = [id, ...heardIds().filter((other) => other !== id)]
  safeSet(HEARD_KEY, JSON.stringify(list.slice(0, LONGEST_HEARD)))
}

/** The part to play next; a series that was heard through begins again. */
export const nextPartId = (story: InSeries, heard: readonly string[] = heardIds()): string =>
  story.series?.parts.find((part) => !heard.includes(part.id))?.id ?? story.id

export const heardPartCount = (story: InSeries, heard: readonly string[]): number =>
  story.series?.parts.filter((part) => heard.includes(part.id)).length ?? 0

/** The series that the family is in the midst of, the one heard last first. */
export function firstSeriesInProgress<Tale extends InSeries>(
  stories: readonly Tale[],
  heard: readonly string[],
): Tale | null {
  for (const id of heard) {
    const story = stories.find((item) => item.series?.parts.some((part) => part.id === id))
    if (story && heardPartCount(story, heard) < (story.series?.parts.length ?? 0)) return story
  }
  return null
}

export function worldsSeen(): Record<string, string> {
  const seen = readJson(WORLDS_KEY)
  return typeof seen === 'object' && seen !== null && !Array.isArray(seen) ? { ...seen } : {}
}

export const markWorldSeen = (worldId: string, at = new Date().toISOString()) =>
  safeSet(WORLDS_KEY, JSON.stringify({ ...worldsSeen(), [worldId]: at }))

/** Whether a world has news since it was last opened. */
export const isWorldFresh = (
  world: Pick<WorldRef, 'id' | 'fresh'>,
  seen: Record<string, string> = worldsSeen(),
): boolean => Boolean(world.fresh) && (seen[world.id] ?? '') < (world.fresh ?? '')

/** The own story whose sequel is offered next. */
export const serialStoryId = (): string | null => safeGet(SERIAL_KEY)
export const setSerialStory = (id?: string | null) => {
  if (id) safeSet(SERIAL_KEY, id)
  else safeRemove(SERIAL_KEY)
}

// ---- The shape of the window ----

export const WIDE_LANDSCAPE = '(min-width: 1000px) and (orientation: landscape)'
export const WIDER_LANDSCAPE = '(min-width: 1180px) and (orientation: landscape)'

export function useMediaQuery(query: string): boolean {
  const [isMatching, setMatching] = useState(() => matches(query))
  useEffect(() => {
    if (typeof matchMedia === 'undefined') return undefined
    const list = matchMedia(query)
    const update = () => setMatching(list.matches)
    update()
    list.addEventListener('change', update)
    return () => list.removeEventListener('change', update)
  }, [query])
  return isMatching
}

const matches = (query: string) => typeof matchMedia !== 'undefined' && matchMedia(query).matches
