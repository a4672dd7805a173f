/** Where a family stopped reading. */

import { createContext } from 'preact'
import { useContext } from 'preact/hooks'
import { isRecord, listOf } from '../../../core/platform/outside'
import { savedStore, useStore } from '../../../core/platform/store'
import { translate } from '../../../core/text/catalogue'

export type HistoryEntry = {
  id: string
  /** When it was written, in ms. */
  at: number
  /** The page or scene that was reached, from 1. */
  page: number
  pages: number
  done: boolean
  /** When it was read to its end; older entries know only `at`. */
  doneAt?: number
}

const LONGEST_HISTORY = 40

const history = savedStore<HistoryEntry[]>('stories.history', (stored) => listOf(stored).filter(isEntry), [])

const isEntry = (item: unknown): item is HistoryEntry =>
  isRecord(item) && typeof item.id === 'string' && typeof item.page === 'number'

export const readReadingHistory = (): HistoryEntry[] => history.get()

/** Under an open story a tab keeps still: it would be drawn anew with every page that is turned. */
export const IsCovered = createContext(false)
const withoutNews = { get: history.get, on: () => () => {} }

export const useReadingHistory = (): HistoryEntry[] => useStore(useContext(IsCovered) ? withoutNews : history)

export type ReachedPage = {
  /** From 1. */
  page: number
  pages: number
  /** Before the text is measured the number of pages is only a guess. */
  isMeasured: boolean
  isEnd: boolean
}

export function recordPage(id: string, { page, pages, isMeasured, isEnd }: ReachedPage, at?: number) {
  // The last reading knew how many there are.
  const known = isMeasured ? undefined : readReadingHistory().find((entry) => entry.id === id)?.pages
  recordProgress(id, page, known ?? pages, isEnd, at)
}

/** A finished story that is opened again stays finished until its second page. */
export function recordProgress(id: string, page: number, pages: number, done: boolean, now = Date.now()) {
  const list = readReadingHistory()
  const before = list.find((entry) => entry.id === id)
  const earlierEnd = before?.done && page <= 1 ? (before.doneAt ?? before.at) : undefined
  const doneAt = done ? now : earlierEnd
  const entry = { id, at: now, page, pages, done: doneAt !== undefined, doneAt }
  keep([entry, ...list.filter((other) => other.id !== id)])
}

export function forgetProgress(id: string) {
  const list = readReadingHistory()
  if (list.some((entry) => entry.id === id)) keep(list.filter((entry) => entry.id !== id))
}

/** Reading goes on in another language version, from the same place. */
export function rekeyProgress(ids: readonly string[], id: string, now = Date.now()) {
  const group = new Set([...ids, id])
  const list = readReadingHistory()
  const newest = list.filter((entry) => group.has(entry.id)).sort((one, other) => other.at - one.at)[0]
  if (newest) keep([{ ...newest, id, at: now }, ...list.filter((entry) => !group.has(entry.id))])
}

const keep = (list: HistoryEntry[]) => history.set(list.slice(0, LONGEST_HISTORY))

export const isInProgress = (entry: HistoryEntry) => !entry.done && entry.page > 1

export const historyProgressText = ({ done, page, pages }: HistoryEntry): string =>
  done ? translate('st.hist.done') : translate('st.hist.page', { n: page, total: pages })

export const historyPercent = ({ done, page, pages }: HistoryEntry): number =>
  done ? 100 : Math.round((page / Math.max(1, pages)) * 100)
