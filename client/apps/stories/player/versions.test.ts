/*
 * Checks which versions of a story are offered and in what order: a language without a version,
 * such as fr here, is skipped, and a family of one language gets none.
 */
import { expect, it } from 'vitest'
import { versionsIn } from './versions'

const story = {
  id: 'owl-en',
  lang: 'en',
  title: 'The owl',
  langs: [
    { id: 'owl-ru', lang: 'ru', title: 'Сова' },
    { id: 'owl-de', lang: 'de', title: 'Die Eule' },
  ],
}

it.each([
  ['in the order of the languages that the family reads', ['de', 'fr', 'en'], ['owl-de', 'owl-en']],
  ['with the open one last when the family does not read it', ['ru', 'de'], ['owl-ru', 'owl-de', 'owl-en']],
  ['not at all to a family of one language', ['en'], []],
])('offers the versions of a story %s', (_how, langs, versions) => {
  expect(versionsIn(langs, story).map(({ id }) => id)).toEqual(versions)
})
