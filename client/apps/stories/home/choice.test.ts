/*
 * Checks the choices Home makes without drawing anything: which story it puts forward, which
 * culture a family is taken to know, how classics are sorted and which topics get a shelf. The
 * stories are built by small helpers, and the time is fixed, so the results don't depend on the
 * day of the run.
 */
import { expect, test } from 'vitest'
import type { LibraryStory, OwnStory } from '../../../../shared/stories/records'
import { HOUR_MS } from '../../../core/platform/spans'
import { cultureBucket, sortByCulture } from '../browse/culture'
import { pickHero } from './hero'
import { topicShelves } from './topicShelves'

const tale = (id: string, fields: Partial<LibraryStory> = {}): LibraryStory => ({
  id,
  title: id,
  minutes: 4,
  age: 4,
  ...fields,
})

const NOW = Date.parse('2026-03-09T20:00:00Z')
/**
 * Age is given in hours before NOW. A story counts as new for 57,600,000 ms, which is 16 hours, so
 * 1 is fresh while 20 and 40 are not.
 */
const own = (id: string, hoursOld: number, prevId?: string): OwnStory => ({
  id,
  title: id,
  minutes: 4,
  age: 4,
  mine: true,
  lang: 'en',
  segments: [],
  prevId,
  createdAt: new Date(NOW - hoursOld * HOUR_MS).toISOString(),
})

const tram = tale('tram', {
  series: { parts: ['t1', 't2', 't3'].map((id) => ({ id, title: id, minutes: 4 })) },
})
const library = { stories: [tale('owl'), tram, tale('hedgehog', { ofDay: true })] }

// The rows follow the order in which pickHero tries its kinds, and each has to rule out the
// earlier ones. In the third, 'gone' matches no own story, so the series gets its turn.
test.each<
  [what: string, own: OwnStory[], sequelTo: string | null, heard: string[], hero: object | undefined]
>([
  [
    'a story that was made today',
    [own('old', 20), own('new', 1)],
    'old',
    ['t1'],
    { kind: 'own', story: { id: 'new' } },
  ],
  [
    'the next part of their own story',
    [own('b', 20, 'a'), own('a', 40)],
    'b',
    ['t1'],
    { kind: 'next', n: 3 },
  ],
  [
    'the series they are in',
    [own('old', 20)],
    'gone',
    ['t2', 't1'],
    { kind: 'series', next: { id: 't3' }, n: 3 },
  ],
  [
    'the story of the day after a series',
    [],
    null,
    ['t1', 't2', 't3'],
    { kind: 'day', item: { id: 'hedgehog' } },
  ],
])('Home puts forward %s', (_, stories, sequelTo, heard, hero) => {
  expect(pickHero(stories, library, sequelTo, NOW, heard)).toMatchObject(hero ?? {})
})

test.each<[device: string[], content: string | undefined, bucket: string | undefined]>([
  [['de-AT', 'en-US'], 'de', 'de'],
  [['en-US'], 'fr', 'fr'],
  [['pt-BR'], 'pt', undefined],
  [['en', 'en-GB'], 'en', 'gb'],
  [['zh-Hant-TW'], undefined, undefined],
  [[], 'uk', 'ua'],
  [['ru'], undefined, 'ru'],
])('a family with the languages %j and stories in %s knows the tales of %s', (device, content, bucket) => {
  expect(cultureBucket(content, device)).toBe(bucket)
})

test('classics of the own culture come first, then the neighbours’, then the well-known ones', () => {
  // The story without a culture gets its index, '3', as its id and must be missing from both
  // results.
  const stories = ['us', 'jp', 'de', undefined, 'nordic', 'pl', 'ua'].map((culture, at) =>
    tale(`${culture ?? at}`, { culture }),
  )
  const order = (bucket?: string) => sortByCulture(stories, bucket).map(({ id }) => id)
  expect(order('pl')).toEqual(['pl', 'ua', 'de', 'nordic', 'us', 'jp'])
  expect(order()).toEqual(['de', 'nordic', 'us', 'jp', 'pl', 'ua'])
})

test('a topic gets a shelf when it has something new to show, and sooner when a child likes it', () => {
  const stories = [
    ...['a', 'b', 'c'].map((id) => tale(id, { topics: ['space'] })),
    ...['d', 'e', 'f', 'g'].map((id) => tale(id, { topics: ['dino'] })),
    tale('h', { topics: ['sport'] }),
  ]
  const above = stories.slice(0, 2)
  const shelves = (likes: string[][]) =>
    topicShelves(stories, likes, above).map(({ topic, fans, list }) => [
      topic,
      fans,
      list.map(({ id }) => id).join(''),
    ])
  // Space has three stories, but a and b stand above already, which leaves one new where two are
  // needed. Sport has a single story.
  expect(shelves([])).toEqual([['dino', 0, 'defg']])
  // Likes lower the bar to one new story. C leads its shelf because a and b were shown above.
  expect(shelves([['space'], ['sport', 'space']])).toEqual([
    ['space', 2, 'cab'],
    ['sport', 1, 'h'],
    ['dino', 0, 'defg'],
  ])
})
