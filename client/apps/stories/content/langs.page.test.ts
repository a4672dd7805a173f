/*
 * Checks how the chosen story languages are stored and mended, how they affect the versions picked
 * for single books, and which languages are suggested to a new family. The choices go through
 * localStorage, emptied before each test; the suggestions depend only on the arguments given.
 */
import { beforeEach, expect, test } from 'vitest'
import { bookVersion, setBookVersion } from './bookVersions'
import { shouldOfferStoryLangs, suggestStoryLangs } from './langSuggestions'
import {
  hasStoredStoryLangs,
  primaryStoryLang,
  setPrimaryStoryLang,
  setStoryLangs,
  toggleStoryLang,
} from './langs'

beforeEach(() => localStorage.clear())

test('a broken choice of languages is mended, and the last language stays', () => {
  localStorage.setItem('stories.langs', JSON.stringify(['xx', 'de', 'de', 7, 'hi']))
  expect(primaryStoryLang()).toBe('de')
  // Had 'hi' survived the mending, taking 'de' away would leave it; the answer shows that 'de' was
  // the only one.
  expect(toggleStoryLang('de')).toEqual(['de'])
  localStorage.setItem('stories.langs', '{"de')
  expect(hasStoredStoryLangs()).toBe(false)
})

test('a new first language drops the versions chosen for single books; a second one doesn’t', () => {
  setStoryLangs(['de'])
  setBookVersion(['owl-de', 'owl-en'], 'owl-en')
  // French joins as the second language, so German stays first and the book keeps its version.
  toggleStoryLang('fr')
  expect(bookVersion('owl-de')).toBe('owl-en')
  expect(setPrimaryStoryLang('fr')).toEqual(['fr', 'de'])
  expect(bookVersion('owl-de')).toBeNull()
})

test('a family in Austria is offered its neighbours’ languages before Russian', () => {
  const offered = ['ru', 'en', 'de', 'tr', 'fr'] as const
  const counts = { ru: 90, en: 80, de: 70, tr: 20, fr: 30 }
  // German and English match the device, Turkish comes from the country as the third, and French
  // follows by count. Russian waits despite its 90 stories.
  expect(suggestStoryLangs(['de-AT', 'en-GB'], offered, 'de', counts)).toEqual(['de', 'en', 'tr', 'fr', 'ru'])
  // Languages with too few stories wait behind those with enough.
  expect(suggestStoryLangs(['de-AT'], offered, 'de', { ...counts, en: 3 }).slice(0, 3)).toEqual([
    'de',
    'tr',
    'fr',
  ])
})

test.each([
  ['only one language has stories', ['de-AT'], ['de'], 'de', false],
  ['the app speaks a language without stories', ['fi'], ['de', 'en'], 'fi', true],
  ['the country speaks several', ['de-CH'], ['de', 'fr'], 'de', true],
  ['the device prefers two that are offered', ['it', 'fr'], ['it', 'fr', 'en'], 'it', true],
  [
    'a device language that only falls back to English is no match',
    ['it', 'pt-BR'],
    ['it', 'en'],
    'it',
    false,
  ],
] as const)('whether to ask for languages: %s', (_, tags, offered, ui, isOffered) => {
  expect(shouldOfferStoryLangs(tags, offered, ui)).toBe(isOffered)
})
