/*
 * Runs searchStories over six made-up stories and compares the ids it returns, joined by blanks,
 * so one string checks both what is found and in what order. The stories differ in words, hero,
 * culture and rating, so that the title, the hearing and the rating can each decide a place.
 */
import { expect, test, vi } from 'vitest'
import type { LibraryStory } from '../../../../shared/stories/records'
import { type Filters, searchStories } from './find'

const tale = (id: string, fields: Partial<LibraryStory>): LibraryStory => ({
  id,
  title: id,
  minutes: 4,
  age: 4,
  ...fields,
})
const part = (id: string) => ({ id, title: `Часть ${id}`, minutes: 4 })
const stories = [
  tale('hedgehog', { title: 'Ёжик и луна', hero: 'animal', cases: ['dark'], rating: 2 }),
  tale('moon', { title: 'Луна', summary: 'Её нашёл ёжик', hero: 'all', culture: 'de' }),
  tale('lamp', { title: 'Лампа', summary: 'Ёжик зовёт луну, но луна спит', rating: 3 }),
  tale('tram', {
    title: 'Трамвай',
    series: { parts: [part('t1'), part('t2')] },
    topics: ['wheels'],
    rating: 2.5,
  }),
  tale('light', { title: 'Işık nerede?', summary: 'İnek Ayşe uyuyor', rating: 1 }),
  tale('mitten', { title: 'Рукавичка', hero: 'animal', culture: 'ua', topics: ['animals'], rating: 2.4 }),
]
const labels = { topic: (key: string) => ({ wheels: 'Машины' })[key] ?? '', worry: () => 'Страшно в темноте' }

const find = (query: string, filters: Partial<Filters> = {}, heard: string[] = []) =>
  searchStories(
    { stories, lang: 'ru', aliases: { old: 'moon' } },
    query,
    { heroes: [], ...filters },
    heard,
    labels,
  )
    .map(({ id }) => id)
    .join(' ')

// In the first row both words are in the title of hedgehog, only луна in that of moon and neither
// in that of lamp, which gives hits of 2, 1 and 0: lamp comes last though it has the highest
// rating.
test.each<[query: string, found: string]>([
  ['ЕЖИК, луна!', 'hedgehog moon lamp'],
  ['рам', 'tram'],
  ['часть t2', 'tram'],
  ['машин', 'tram'],
  ['темнот', 'hedgehog'],
  ['ёжик трамвай', ''],
  ['ışık inek', 'light'],
  ['IŞIK İNEK', 'light'],
])('a search for "%s" finds: %s', (query, found) => {
  expect(find(query)).toBe(found)
})

test('what the family hasn’t heard comes first, then what others loved', () => {
  // Ratings are 2.4 for mitten and 2 for hedgehog, with the unrated moon between them as 2.2.
  expect(find('', { heroes: ['animal', 'all'] })).toBe('mitten moon hedgehog')
  expect(find('', { heroes: ['animal', 'all'] }, ['mitten', 'moon'])).toBe('hedgehog mitten moon')
  expect(find('а', { topic: 'wheels' }, ['t1'])).toBe('tram')
  // One of two parts heard leaves the series unheard, and its 2.5 is the highest among the
  // unheard. With both heard it is the only heard story and goes last.
  expect(find('', {}, ['t1', 'lamp']).split(' ').at(0)).toBe('tram')
  expect(find('', {}, ['t1', 't2']).split(' ').at(-1)).toBe('tram')
})

test('classics stand in the order of the family’s culture, and “all” is a kind of hero of its own', () => {
  vi.stubGlobal('navigator', { languages: ['de'] })
  expect(find('', { topic: 'classic' })).toBe('mitten moon')
  expect(find('', { heroes: ['all'] })).toBe('moon')
  expect(find('', { worry: 'dark' })).toBe('hedgehog')
})
