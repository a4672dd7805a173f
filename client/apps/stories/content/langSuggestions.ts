/** Which languages to suggest to a family on its first evening. */

import { countryOf, type Language, matchLanguage } from '../../../../shared/i18n/languages'
import { currentLang } from '../../../core/text/catalogue'

/** Fewer stories than this, and a language is no good suggestion. */
const ENOUGH_STORIES = 10
/**
 * Counts the whole list so far, the app's and the device's languages included, not just those
 * added for the country.
 */
const FIRST_SUGGESTIONS = 3

/** What families read in the countries where several languages are at home. */
const LANG_SUGGESTIONS: Record<string, readonly Language[]> = {
  US: ['en', 'es', 'ru', 'fr', 'zh-Hant', 'ko', 'ja', 'pt', 'vi', 'ar'],
  CA: ['en', 'fr', 'zh-Hant', 'es', 'ru', 'ar'],
  CH: ['de', 'fr', 'it', 'en'],
  BE: ['nl', 'fr', 'de', 'en'],
  LU: ['fr', 'de', 'en', 'pt'],
  SG: ['en', 'zh-Hant'],
  IL: ['he', 'ru', 'ar', 'en', 'fr'],
  AE: ['ar', 'en', 'ru', 'fr'],
  QA: ['ar', 'en', 'fr'],
  BH: ['ar', 'en'],
  KW: ['ar', 'en'],
  SA: ['ar', 'en'],
  KZ: ['ru', 'kk', 'en'],
  UZ: ['ru', 'uz', 'en'],
  UA: ['uk', 'ru', 'en'],
  CY: ['el', 'en', 'ru'],
  FI: ['fi', 'sv', 'ru', 'en'],
  ES: ['es', 'en', 'fr', 'ru', 'de'],
  GB: ['en', 'pl', 'es', 'fr', 'ru', 'zh-Hant'],
  IE: ['en', 'pl', 'es', 'fr'],
  AU: ['en', 'zh-Hant', 'vi', 'ar', 'es'],
  NZ: ['en', 'zh-Hant', 'es'],
  DE: ['de', 'en', 'tr', 'ru', 'uk', 'pl', 'ar'],
  AT: ['de', 'en', 'tr', 'hr', 'ru'],
}

/** Whether it makes sense to ask a family for its languages at all. */
export function shouldOfferStoryLangs(
  tags: readonly string[],
  offered: readonly Language[],
  ui: Language = currentLang,
): boolean {
  if (offered.length < 2) return false
  if (!offered.includes(ui)) return true
  // A country in the table is enough, even if few of its languages are offered; otherwise the
  // device must match two.
  return countryLangs(tags).length > 0 || matchedStoryLangs(tags, offered).length >= 2
}

/** Every offered language once, the likeliest for this family first. */
export function suggestStoryLangs(
  tags: readonly string[],
  offered: readonly Language[],
  ui: Language = currentLang,
  counts?: Record<string, number>,
): Language[] {
  const matched = matchedStoryLangs(tags, offered)
  const ofCountry = countryLangs(tags)
  // Without counts every language passes; with them, a language that has no count stands at 0 and
  // fails.
  const hasEnough = (lang: Language) => !counts || (counts[lang] ?? 0) >= ENOUGH_STORIES
  // A country brings Russian forward only from its first two places: KZ does, AT, where it is
  // fifth, doesn't.
  const isRussianWelcome = ui === 'ru' || matched.includes('ru') || ofCountry.slice(0, 2).includes('ru')
  const isLikely = (lang: Language) => hasEnough(lang) && (lang !== 'ru' || isRussianWelcome)

  const suggested = new Set<Language>()
  const add = (langs: readonly Language[], limit = Number.POSITIVE_INFINITY) => {
    for (const lang of langs) {
      // A language already in the set keeps its earlier place, so each later call can only append.
      if (suggested.size < limit && offered.includes(lang)) suggested.add(lang)
    }
  }
  // Without counts all compare equal, and the stable sort keeps the order in which they were
  // offered.
  const byCount = [...offered].sort((one, other) => (counts?.[other] ?? 0) - (counts?.[one] ?? 0))

  add([ui, ...matched])
  add(ofCountry.filter(isLikely), FIRST_SUGGESTIONS)
  add(byCount.filter(isLikely))
  // From here on the conditions loosen step by step: first Russian where it wasn't welcome, then
  // languages with too few stories. The last call adds whatever is left, so no offered language is
  // lost.
  add(byCount.filter(hasEnough))
  add(ofCountry)
  add(byCount)
  return [...suggested]
}

function countryLangs(tags: readonly string[]): readonly Language[] {
  // Only the first tag with a country counts: de-AT before en-GB means AT. If that country isn't
  // in the table, later tags are not tried.
  const country = tags.map(countryOf).find(Boolean)
  return LANG_SUGGESTIONS[country?.toUpperCase() ?? ''] ?? []
}

/**
 * Tags without a match drop out, and two tags that match the same language give it once, at the
 * earlier place.
 */
const matchedStoryLangs = (tags: readonly string[], offered: readonly Language[]): Language[] => [
  ...new Set(tags.flatMap((tag) => matchLanguage(tag, offered) ?? [])),
]
