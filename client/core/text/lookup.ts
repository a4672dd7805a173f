import type { PluralKey, TextKey } from '../../../i18n/ru'
import {
  intlLocaleOf,
  isLanguage,
  type Language,
  languagesFor,
  pickLanguage,
} from '../../../shared/i18n/languages'
import { quietly } from '../platform/jobs'
import { safeGet, safeSet } from '../platform/storage'

export type { PluralKey, TextKey }

/** The values of a text's placeholders; one that is missing leaves its placeholder standing. */
export type TextValues = Record<string, unknown>
export type Catalogue = Readonly<Record<string, string>>

const STORED_LANGUAGE = 'nuvika.lang'
const TABLET = '.onTablet'

/** The texts of the whole app; for each page that a link opens, a build cuts out what that page shows. */
const textFiles = {
  app: import.meta.glob<Catalogue>(['../../../i18n/*.ts', '!**/*.test.ts'], { import: 'default' }),
  story: import.meta.glob<Catalogue>(['../../../i18n/*.ts', '!**/*.test.ts'], {
    import: 'default',
    query: '?page=story',
  }),
  voice: import.meta.glob<Catalogue>(['../../../i18n/*.ts', '!**/*.test.ts'], {
    import: 'default',
    query: '?page=voice',
  }),
}
let units = textFiles.app
const catalogues = new Map<string, Catalogue>()

const unitOf = (lang: string) => units[`../../../i18n/${lang}.ts`]

/** The interface language; it stays for the life of the page. */
export const currentLang = languageAtStart()
export const intlLocale = intlLocaleOf(currentLang)
const onTablet = isTablet()

/** Every text stands in Russian, and Russian is the last resort of each lookup. */
const SOURCE: Language = 'ru'
/** Other families hardly ever need it: it waits until their first screen stands. */
const SOURCE_AFTER_MS = 10_000

/** From now on, loads no more texts than this page shows. */
export function readOnlyTextsOf(page: keyof typeof textFiles) {
  units = textFiles[page]
}

/** Brings a language's texts in; nothing happens when they are there already. */
export async function loadCatalogue(lang: string): Promise<void> {
  if (catalogues.has(lang)) return
  const load = unitOf(lang)
  if (!load) throw new Error(`Нет каталога: ${lang}`)
  const texts = await load()
  if (!catalogues.has(lang)) catalogues.set(lang, texts)
}

/** Adds the texts that a later part of the app brings along. */
export async function addTexts(lang: string, texts: Catalogue): Promise<void> {
  await loadCatalogue(lang)
  catalogues.set(lang, { ...catalogues.get(lang), ...texts })
}

/** The texts of the interface. When they cannot be had, the Russian ones take their place. */
export async function loadCurrentCatalogue(): Promise<void> {
  try {
    await loadCatalogue(currentLang)
    if (currentLang !== SOURCE) setTimeout(() => quietly(() => loadCatalogue(SOURCE)), SOURCE_AFTER_MS)
  } catch (error) {
    await loadCatalogue(SOURCE)
    throw error
  }
}

export function translate(key: TextKey, values?: TextValues): string {
  const tablet = key + TABLET
  return textOf(currentLang, onTablet && isSourceKey(tablet) ? tablet : key, values)
}

export const translateIn = (lang: string, key: TextKey, values?: TextValues): string =>
  textOf(lang, key, values)

export const translatePlural = (key: PluralKey, n: number, values?: TextValues): string =>
  pluralIn(currentLang, key, n, values)

export const pluralIn = (lang: string, key: PluralKey, n: number, values?: TextValues): string =>
  pluralOf(lang, key, n, values)

/** For keys that come with added texts, as `textOf`. */
export function pluralOf(lang: string, key: string, n: number, values?: TextValues): string {
  const category = new Intl.PluralRules(lang).select(Math.round(n * 10) / 10)
  const [exact, usual] = [`${key}.${category}`, `${key}.other`]
  const own = catalogues.get(lang)
  // A form that only Russian has would bring a Russian word into the sentence.
  const isExact = has(own, exact) || (!has(own, usual) && isSourceKey(exact))
  return textOf(lang, isExact ? exact : usual, { n, ...values })
}

/** Tells the key of a text from any other code, such as one in an error's answer. */
export const hasTextKey = (value: unknown): value is TextKey =>
  typeof value === 'string' && isSourceKey(value)

/** For keys that come with added texts. All others go through `translateIn`, which knows them by name. */
export function textOf(lang: string, key: string, values?: TextValues): string {
  const source = catalogues.get(SOURCE)
  const catalogue = [catalogues.get(lang), source].find((table) => has(table, key))
  const text = catalogue?.[key] ?? key
  if (!values) return text
  return text.replace(/\{(\w+)\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name) ? String(values[name] ?? placeholder) : placeholder,
  )
}

/** The Russian texts reach other families after their first screen; until then their own, which has the same keys, answers. */
const isSourceKey = (key: string) => has(catalogues.get(SOURCE) ?? catalogues.get(currentLang), key)

const has = (catalogue: Catalogue | undefined, key: string) =>
  catalogue !== undefined && Object.hasOwn(catalogue, key)

function languageAtStart(): Language {
  if (typeof window === 'undefined') return 'en'
  const offered = languagesFor('stories')
  const asked = new URLSearchParams(location.search).get('preview') || safeGet(STORED_LANGUAGE)
  if (isLanguage(asked) && offered.includes(asked)) return asked
  return pickLanguage(navigator.languages?.join(',') || navigator.language || '', offered)
}

/** Keeps the family's choice for the next start; answers whether there was room for it. */
export const saveLanguage = (code: Language) => safeSet(STORED_LANGUAGE, code)

function isTablet(): boolean {
  if (typeof window === 'undefined') return false
  const { userAgent, maxTouchPoints } = navigator
  if (/iPad/.test(userAgent)) return true
  // An iPad calls itself a Mac; no Mac has a touch screen.
  if (/Macintosh/.test(userAgent)) return maxTouchPoints > 1
  return /Android/.test(userAgent) && !/Mobile/.test(userAgent)
}
