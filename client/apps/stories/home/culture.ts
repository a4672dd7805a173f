/** Which classics a family knows best: those of its own culture first, then its neighbours'. */

import type { LibraryStory } from '../../../../shared/stories/records'
import { deviceLangs } from '../../../core/platform/device'

const COUNTRIES = {
  us: 'US CA',
  gb: 'GB IE AU NZ',
  de: 'DE AT CH LI',
  fr: 'FR BE LU MC',
  nordic: 'SE NO DK FI IS',
  nl: 'NL',
  it: 'IT SM',
  es: 'ES MX AR CO CL PE',
  pl: 'PL',
  cz: 'CZ SK',
  ru: 'RU BY KZ',
  ua: 'UA',
  gr: 'GR CY',
  jp: 'JP',
  kr: 'KR',
}
/**
 * Taken from the table's keys, so a new bucket won't compile until LANGUAGES and NEIGHBOURS have
 * it too.
 */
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
 * The order within a list counts: the nearest culture stands first and is sorted first.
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
 * Looks at own keys only, so that an inherited name such as 'toString' is no bucket.
 */
const isBucket = (name: string): name is Bucket => Object.hasOwn(COUNTRIES, name)

const bucketIn = (table: Record<Bucket, string>, code: string | undefined): Bucket | undefined =>
  code
    ? Object.keys(table).find(
        (name): name is Bucket => isBucket(name) && table[name].split(' ').includes(code),
      )
    : undefined

const subtags = (tag: string) => tag.split(/[-_]/)
const languageOf = (tag: string | undefined) => tag && subtags(tag)[0]?.toLowerCase()
/**
 * The language is skipped, or 'de' would pass for a region. Longer parts are passed over:
 * 'zh-Hant-TW' gives 'TW'.
 */
const regionOf = (tag: string) =>
  subtags(tag)
    .slice(1)
    .find((part) => /^[a-z]{2}$/i.test(part))
    ?.toUpperCase()

/** The culture whose tales a family of these languages knows best, or none. */
export function cultureBucket(
  contentLang?: string,
  deviceTags: readonly string[] = deviceLangs(),
): Bucket | undefined {
  const content = languageOf(contentLang)
  const device = languageOf(deviceTags[0])
  // Stories in another language than the device's first say more than its region: French stories
  // on an 'en-US' device give fr.
  if (content && device && content !== device) return bucketIn(LANGUAGES, content)
  const region = deviceTags.map(regionOf).find(Boolean)
  // A region outside the table ends the search without a bucket; the language is not tried after
  // it.
  if (region) return bucketIn(COUNTRIES, region)
  return bucketIn(LANGUAGES, content) ?? bucketIn(LANGUAGES, device)
}

/** The stories that come from a culture, this bucket's first. */
export function sortByCulture(stories: readonly LibraryStory[], bucket: string | undefined): LibraryStory[] {
  const near = bucket && isBucket(bucket) ? [bucket, ...NEIGHBOURS[bucket]] : []
  // The set keeps the first place of a repeated name. For 'pl' the order begins pl, cz, ua, de,
  // nordic.
  const order = [...new Set([...near, ...WELL_KNOWN])]
  const rank = ({ culture = '' }: LibraryStory) => {
    const place = order.indexOf(culture)
    return place < 0 ? order.length : place
  }
  // Filtering makes a new array, so sorting leaves the caller's untouched. Equal ranks keep their
  // order, as do all cultures outside the list.
  return stories.filter((story) => story.culture).sort((one, other) => rank(one) - rank(other))
}
