/** The lists of stories that a family has met, as its bookshelf shows them. */

import { type KnownStory, knownAs, knownStory, readStories, type Shelves } from '../browse/knownStory'
import { type HistoryEntry, isInProgress } from '../content/history'
import { resolveAlias } from '../content/tales'

export type ShelfId = 'all' | 'fav' | 'saved' | 'own'

export type Book = KnownStory & {
  isFavourite: boolean
  /** How far it was read; only what comes from the reading history knows. */
  entry?: HistoryEntry
}

type Met = Shelves & {
  history: readonly HistoryEntry[]
  favs: readonly string[]
  /** The stories on this device. */
  saved: readonly Parameters<typeof knownAs>[0][]
  isOnline: boolean
}

export function bookshelf(met: Met): { continued?: Book; shelves: Record<ShelfId, Book[]> } {
  const { own, lib, favs } = met
  const today = (id: string) => resolveAlias(lib, id)
  const favourites = new Set(favs.map(today))
  const bookOf = (story: KnownStory, entry?: HistoryEntry): Book => ({
    ...story,
    entry,
    isFavourite: favourites.has(today(story.id)),
  })
  const known = (id: string) => knownStory(id, met)

  const read = readStories(met.history, met).map(({ story, entry }) => bookOf(story, entry))
  const continued = read.find(({ entry }) => entry && isInProgress(entry))
  const fav = onceEach(favs, today).flatMap((id) => known(id) ?? [])
  // Without a network only the record on the device is sure to open.
  const saved = met.saved.map((story) => (met.isOnline ? known(story.id) : undefined) ?? knownAs(story))
  const mine = own.flatMap((story) => known(story.id) ?? [])

  const books = (stories: KnownStory[]) => stories.map((story) => bookOf(story))
  const shelves = { fav: books(fav), saved: books(saved), own: books(mine) }
  const everything = [...read, ...shelves.fav, ...shelves.saved, ...shelves.own]
  const all = onceEach(everything, ({ id }) => id).filter(({ id }) => id !== continued?.id)
  return { continued, shelves: { all, ...shelves } }
}

/** The first of all items that share a key. */
function onceEach<Item>(items: readonly Item[], keyOf: (item: Item) => string): Item[] {
  const seen = new Set<string>()
  return items.filter((item) => {
    const key = keyOf(item)
    const isNew = !seen.has(key)
    seen.add(key)
    return isNew
  })
}
