/*
 * Checks how a device's language tags become an interface language and a country.
 */
import { expect, test } from 'vitest'
import { countryOf, type Language, languagesFor, pickLanguage } from './languages'

/**
 * Leaves out `zh-Hans`, so `zh-CN,fr` passes on to French here.
 */
const stories = languagesFor('stories')

// Subtags drop off the end until an alias fits; `sr-Latn-RS` runs out of them and gets English.
test.each<[tags: string, language: Language, offered?: Language[]]>([
  ['pt-BR', 'pt'],
  ['zh-Hant-TW', 'zh-Hant'],
  ['zh-TW;q=0.8', 'zh-Hant'],
  ['nb-NO', 'no'],
  ['iw', 'he'],
  ['sr-Latn-RS', 'en'],
  ['', 'en'],
  ['zh-CN,fr', 'zh-Hans'],
  ['zh-CN,fr', 'fr', stories],
  ['zh-CN, zh-TW', 'zh-Hant', stories],
])('a device that speaks %s gets %s', (tags, language, offered) => {
  expect(pickLanguage(tags, offered)).toBe(language)
})

test('the country is the region of the first tag only', () => {
  expect(['en-US,de-DE', 'zh-Hant-TW', 'en,de-DE', 'es-419', ''].map(countryOf)).toEqual([
    'us',
    'tw',
    undefined,
    undefined,
    undefined,
  ])
})
