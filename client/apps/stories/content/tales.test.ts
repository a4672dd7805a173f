/*
 * Checks how library ids are looked up, how tales are grouped and sequels counted, and how a
 * child's age is worked out, on small hand-made records. The lookup tests share one library, while
 * the other tests bring their own lists or dates.
 */
import { expect, test } from 'vitest'
import type { LibraryStory, StoryLibrary } from '../../../../shared/stories/records'
import { ageInYears, storyAge } from './kids'
import { findStorySummary, groupTales, isInLibrary, serialNumber } from './tales'

const tale = (id: string, more: Partial<LibraryStory> = {}): LibraryStory => ({
  id,
  title: id,
  minutes: 4,
  age: 4,
  ...more,
})
const parts = ['tram-1', 'tram-2'].map((id) => ({ id, title: `${id}!`, minutes: 3 }))
const world = { id: 'fen', title: 'Fen', faces: [], versions: [{ id: 'owl-big', title: '' }] }
/**
 * The alias `old` names a part and not a listed story, so finding it takes both the alias step and
 * the search through the series.
 */
const library: StoryLibrary = {
  lang: 'en',
  stories: [tale('tram-1', { art: 'tram', series: { parts } }), tale('owl', { art: 'owl', world })],
  play: [tale('tock', { art: 'tock' })],
  aliases: { old: 'tram-2' },
}

test.each([
  ['owl', { id: 'owl', title: 'owl', minutes: 4, art: 'owl' }],
  ['old', { id: 'tram-2', title: 'tram-2!', minutes: 3, art: 'tram' }],
  ['owl-big', { id: 'owl-big', title: 'owl', minutes: 4, art: 'owl' }],
  ['tock', { id: 'tock', art: 'tock' }],
])('%s is found in the library', (id, summary) => {
  expect(findStorySummary(library, id)).toMatchObject(summary)
})

test('a story that the library no longer has is known as gone, unless it is in another language', () => {
  // Each plain object inherits `constructor`, so this id would find something if the aliases were
  // read without an own-key check.
  expect(findStorySummary(library, 'constructor')).toBeNull()
  expect(isInLibrary(library, 'gone', { lang: 'en' })).toBe(false)
  expect(isInLibrary(library, 'gone', { lang: 'de' })).toBe(true)
  expect(isInLibrary(library, 'old', { lang: 'en' })).toBe(true)
  expect(isInLibrary(null, 'gone', { lang: 'en' })).toBe(true)
})

test('tales to go on with are the first parts, the loved ones in front', () => {
  const tales = [tale('a'), tale('tram-2', { series: { parts } }), tale('b'), tale('c')]
  const ids = (list: LibraryStory[]) => list.map(({ id }) => id)
  // `tram-2` is a second part and drops out everywhere; `c` is loved, so it isn't repeated among
  // the recent ones.
  const { loved, recent, rest } = groupTales(tales, ['c'], ['c', 'b', 'tram-2'])
  expect([ids(loved), ids(recent), ids(rest)]).toEqual([['c'], ['b'], ['a']])
})

test('a chain of sequels is counted, even one that bites its own tail', () => {
  const chain = [
    { id: 'one', prevId: 'deleted' },
    { id: 'two', prevId: 'one' },
    { id: 'loop', prevId: 'loop' },
  ]
  // `one` still counts as 2 although its predecessor is gone; `loop` only ends at the limit.
  expect(chain.map((story) => serialNumber(story, chain))).toEqual([2, 3, 100])
})

test('a child is a year older on the birthday, and hears stories from two to seven', () => {
  // A time without a zone is read as local, so the calendar day holds wherever the tests run.
  const at = (day: string) => new Date(`${day}T12:00:00`)
  expect(ageInYears('2021-03-09', at('2026-03-08'))).toBe(4)
  expect(ageInYears('2021-03-09', at('2026-03-09'))).toBe(5)
  expect(storyAge('2025-03-09', at('2026-04-01'))).toBe(2)
  expect(storyAge('2016-03-09', at('2026-04-01'))).toBe(7)
})
