/*
 * Checks which books `bookshelf` puts on each shelf and which one it singles out to continue.
 * `shelves` fills in whatever a test leaves out and boils the result down to strings of ids, so an
 * expectation covers order as well as membership. Some stories are looked up in localStorage,
 * which is why it is emptied before each test.
 */
import { beforeEach, expect, test } from 'vitest'
import type { OwnStory, Story, StoryLibrary } from '../../../../shared/stories/records'
import { bookshelf } from './shelves'

const story = (id: string, fields: Partial<Story> = {}): Story => ({
  id,
  title: id,
  minutes: 4,
  age: 4,
  lang: 'en',
  segments: [],
  ...fields,
})
const own: OwnStory = { ...story('whale'), mine: true, createdAt: '2026-03-09' }
const lib: StoryLibrary = {
  lang: 'en',
  aliases: { 'owl-old': 'owl' },
  stories: ['owl', 'tram', 'mitten'].map((id) => ({ id, title: id, minutes: 4, age: 4 })),
}
const read = (id: string, page: number, done = false) => ({ id, at: 0, page, pages: 10, done })

type Met = Parameters<typeof bookshelf>[0]
const shelves = (met: Partial<Met>) => {
  const shelf = { own: [own], lib, versions: {}, history: [], favs: [], saved: [], isOnline: true, ...met }
  const { continued, shelves } = bookshelf(shelf)
  const ids = Object.entries(shelves).map(([name, books]) => [name, books.map(({ id }) => id).join(' ')])
  return { continued: continued?.id, ...Object.fromEntries(ids) }
}

beforeEach(() => localStorage.clear())

test('each story stands once among all, under its name of today, and the half-read one above them', () => {
  // 'owl-old' resolves to 'owl', so the later 'owl' entry is dropped as a repeat, and 'gone' is
  // found nowhere. 'tram' is continued and leaves `all`, yet keeps its place among the favourites.
  const history = [read('owl-old', 1), read('tram', 2), read('owl', 9, true), read('gone', 5)]
  expect(shelves({ history, favs: ['mitten', 'owl-old', 'tram', 'owl'] })).toEqual({
    continued: 'tram',
    all: 'owl mitten whale',
    fav: 'mitten owl tram',
    saved: '',
    own: 'whale',
  })
})

test('a book that is read in another language stands there in that language', () => {
  const history = [read('owl', 4)]
  const versions = { owl: 'owl-fr' }
  expect(shelves({ history, versions }).continued).toBe('owl')
  // Until this record exists the chosen version can't be found, and the lookup falls back to the
  // library's 'owl'.
  localStorage.setItem('stories.c.story.owl-fr', JSON.stringify(story('owl-fr', { lang: 'fr' })))
  expect(shelves({ history, versions }).continued).toBe('owl-fr')
})

test('without a network and a library, the stories on the device are there', () => {
  expect(shelves({ lib: undefined, saved: [story('owl')], isOnline: false }).saved).toBe('owl')
})
