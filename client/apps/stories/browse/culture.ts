/** Which classics a family knows best: those of its own culture first, then its neighbours'. */

import { countryOf } from '../../../../shared/i18n/languages'
import type { LibraryStory } from '../../../../shared/stories/records'
import { deviceLangs } from '../../../core/platform/device'

/**
 * Lower-case codes parted by single spaces, as `bucketIn` splits them. The keys are also compared
 * with a story's `culture`, so renaming one changes the sorting.
 */
const COUNTRIES = {
  us: 'us ca',
  gb: 'gb ie au nz',
  de: 'de at ch li',
  fr: 'fr be lu mc',
  nordic: 'se no dk fi is',
  nl: 'nl',
  it: 'it sm',
  es: 'es mx ar co cl pe',
  pl: 'pl',
  cz: 'cz sk',
  ru: 'ru by kz',
  ua: 'ua',
  gr: 'gr cy',
  jp: 'jp',
  kr: 'kr',
}
type Bucket = keyof typeof COUNTRIES

const LANGUAGES: Record<Bucket, string> = {
  us: 'en',
  gb: '',
  de: 'de',
  fr: 'fr',
  nordic: 'sv nb nn no da fi is',
  nl: 'nl',
  it: 'it',
  es: 'es',
  pl: 'pl',
  cz: 'cs sk',
  ru: 'ru',
  ua: 'uk',
  gr: 'el',
  jp: 'ja',
  kr: 'ko',
}

/**
 * Nearest first: the position here becomes the rank in `sortByCulture`.
 */
const NEIGHBOURS: Record<Bucket, readonly Bucket[]> = {
  us: ['gb'],
  gb: ['us'],
  de: ['nordic', 'nl'],
  fr: ['it'],
  nordic: ['de'],
  nl: ['de', 'nordic'],
  it: ['fr', 'es'],
  es: ['fr', 'it'],
  pl: ['cz', 'ua'],
  cz: ['pl', 'de'],
  ru: ['ua'],
  ua: ['ru', 'pl'],
  gr: [],
  jp: ['kr'],
  kr: ['jp'],
}

/** Known everywhere, so they follow in any case. */
const WELL_KNOWN = ['de', 'nordic', 'gr', 'fr', 'gb', 'europe', 'us']

/**
 * Own keys only, so an inherited name such as 'toString' doesn't pass for a bucket.
 */
const isBucket = (name: string): name is Bucket => Object.hasOwn(COUNTRIES, name)

const bucketIn = (table: Record<Bucket, string>, code: string | undefined): Bucket | undefined =>
  code
    ? Object.keys(table).find(
        (name): name is Bucket => isBucket(name) && table[name].split(' ').includes(code),
      )
    : undefined

const languageOf = (tag: string | undefined) => tag?.split('-')[0]?.toLowerCase()

/** The culture whose tales a family of these languages knows best, or none. */
export function cultureBucket(
  contentLang?: string,
  deviceTags: readonly string[] = deviceLangs(),
): Bucket | undefined {
  const content = languageOf(contentLang)
  const device = languageOf(deviceTags[0])
  // A content language that differs from the device's decides alone: 'fr' on a 'de-DE' device
  // gives fr, and 'pt' there gives none, without a look at the country.
  if (content && device && content !== device) return bucketIn(LANGUAGES, content)
  const country = deviceTags.map(countryOf).find(Boolean)
  // A country outside the table also ends the search, and the languages are not tried.
  if (country) return bucketIn(COUNTRIES, country)
  return bucketIn(LANGUAGES, content) ?? bucketIn(LANGUAGES, device)
}

/** The stories that come from a culture, this bucket's first. */
export function sortByCulture(stories: readonly LibraryStory[], bucket: string | undefined): LibraryStory[] {
  const near = bucket && isBucket(bucket) ? [bucket, ...NEIGHBOURS[bucket]] : []
  // The set keeps the first place of a repeated name: 'it' gives it, fr, es, de, nordic, gr, gb,
  // europe, us. A culture not listed, such as 'jp', ranks 9, behind them all.
  const order = [...new Set([...near, ...WELL_KNOWN])]
  const rank = ({ culture = '' }: LibraryStory) => {
    const place = order.indexOf(culture)
    return place < 0 ? order.length : place
  }
  // `filter` makes a new array, so sorting leaves the caller's list alone, and stories of equal
  // rank keep their order.
  return stories.filter((story) => story.culture).sort((one, other) => rank(one) - rank(other))
}
