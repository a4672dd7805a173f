/** The languages a family reads in; they may differ from the language of the app. */

import { isLanguage, type Language, languagesFor, pickLanguage } from '../../../../shared/i18n/languages'
import { safeGet } from '../../../core/platform/storage'
import { createStore, useStore } from '../../../core/platform/store'
import { currentLang } from '../../../core/text/catalogue'
import { parseJson, storedValue } from './stored'

const LANGS_KEY = 'stories.langs'
const BOOK_LANGS_KEY = 'stories.bookLangs'

/** Fewer stories than this, and a language is no good suggestion. */
const ENOUGH_STORIES = 10
const FIRST_SUGGESTIONS = 3

/** What families read in the countries where several languages are at home. */
export const LANG_SUGGESTIONS: Record<string, readonly Language[]> = {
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

const offeredLanguages = () => languagesFor('stories')

// ---- The family's languages, the primary one first ----

/** Both stored choices share one announcement, since a new primary language touches both. */
const changes = createStore(0)
const announce = () => changes.set(changes.get() + 1)

function cleanLangs(list: unknown): Language[] {
  if (!Array.isArray(list)) return []
  const offered = offeredLanguages()
  const sound = list.filter(
    (code): code is Language => typeof code === 'string' && isLanguage(code) && offered.includes(code),
  )
  return [...new Set(sound)]
}

function orDefault(langs: Language[]): Language[] {
  if (langs.length > 0) return langs
  return [offeredLanguages().includes(currentLang) ? currentLang : 'en']
}

const storyLangs = storedValue(LANGS_KEY, (stored) => orDefault(cleanLangs(stored)))

export function useStoryLangs(): Language[] {
  useStore(changes)
  return storyLangs.get()
}

/** The language in which stories are ordered and the library is loaded. */
export const primaryStoryLang = (): Language => storyLangs.get()[0] ?? 'en'

/** Whether the family ever chose its languages. */
export const hasStoredStoryLangs = () => cleanLangs(parseJson(safeGet(LANGS_KEY))).length > 0

export function setStoryLangs(list: readonly string[]): Language[] {
  const before = primaryStoryLang()
  const langs = orDefault(cleanLangs(list))
  storyLangs.set(langs)
  // The versions chosen for single books belonged to the old primary language.
  if (langs[0] !== before) clearBookVersions(false)
  announce()
  return langs
}

export const setPrimaryStoryLang = (lang: Language) =>
  setStoryLangs([lang, ...storyLangs.get().filter((other) => other !== lang)])

/** Adds or removes a language; the last one stays. */
export function toggleStoryLang(lang: Language): Language[] {
  const langs = storyLangs.get()
  if (!langs.includes(lang)) return setStoryLangs([...langs, lang])
  if (langs.length === 1) return langs
  return setStoryLangs(langs.filter((other) => other !== lang))
}

// ---- The version chosen for a single book ----

type BookVersions = Record<string, string>

function parseVersions(stored: unknown): BookVersions {
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return {}
  return Object.fromEntries(Object.entries(stored).filter(([, id]) => typeof id === 'string'))
}

const bookVersions = storedValue(BOOK_LANGS_KEY, parseVersions)

export function useBookVersions(): BookVersions {
  useStore(changes)
  return bookVersions.get()
}

export function bookVersion(storyId: string): string | null {
  const versions = bookVersions.get()
  return Object.hasOwn(versions, storyId) ? (versions[storyId] ?? null) : null
}

export function setBookVersion(versionIds: readonly string[], chosenId: string) {
  const chosen = Object.fromEntries([...versionIds, chosenId].map((id) => [id, chosenId]))
  bookVersions.set({ ...bookVersions.get(), ...chosen })
  announce()
}

export function clearBookVersions(isAnnounced = true) {
  bookVersions.remove()
  if (isAnnounced) announce()
}

// ---- What to suggest on the first evening ----

/** The language tags that the device prefers, best first. */
export function deviceLangs(): string[] {
  if (navigator.languages?.length) return [...navigator.languages]
  return navigator.language ? [navigator.language] : []
}

/** The country of the device, as its language tags tell it. */
function regionOfTags(tags: readonly string[]): string | undefined {
  for (const tag of tags) {
    const region = tag
      .split(/[-_]/)
      .slice(1)
      .find((part) => /^[a-z]{2}$/i.test(part))
    if (region) return region.toUpperCase()
  }
  return undefined
}

const countryLangs = (tags: readonly string[]): readonly Language[] =>
  LANG_SUGGESTIONS[regionOfTags(tags) ?? ''] ?? []

function matchedStoryLangs(tags: readonly string[], offered: readonly Language[]): Language[] {
  const matches = tags.flatMap((tag) => {
    const best = pickLanguage(tag, offered)
    // English is also the answer for a tag that matches nothing.
    const isNoMatch = best === 'en' && tag.split(/[-_]/)[0]?.toLowerCase() !== 'en'
    return isNoMatch || !offered.includes(best) ? [] : [best]
  })
  return [...new Set(matches)]
}

/** Whether it makes sense to ask a family for its languages at all. */
export function shouldOfferStoryLangs(
  tags: readonly string[],
  offered: readonly Language[],
  ui: Language = currentLang,
): boolean {
  if (offered.length < 2) return false
  if (!offered.includes(ui)) return true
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
  const hasEnough = (lang: Language) => !counts || (counts[lang] ?? 0) >= ENOUGH_STORIES
  const isRussianWelcome = ui === 'ru' || matched.includes('ru') || ofCountry.slice(0, 2).includes('ru')
  const isLikely = (lang: Language) => hasEnough(lang) && (lang !== 'ru' || isRussianWelcome)

  const suggested = new Set<Language>()
  const add = (langs: readonly Language[], limit = Number.POSITIVE_INFINITY) => {
    for (const lang of langs) {
      if (suggested.size < limit && offered.includes(lang)) suggested.add(lang)
    }
  }
  const byCount = [...offered].sort((one, other) => (counts?.[other] ?? 0) - (counts?.[one] ?? 0))

  add([ui, ...matched])
  add(ofCountry.filter(isLikely), FIRST_SUGGESTIONS)
  add(byCount.filter(isLikely))
  add(byCount.filter(hasEnough))
  add(ofCountry)
  add(byCount)
  return [...suggested]
}
