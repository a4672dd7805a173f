/** The interface languages, in the order in which the picker lists them. */
export const LANGUAGES = [
  'ru',
  'en',
  'zh-Hans',
  'zh-Hant',
  'es',
  'ar',
  'hi',
  'pt',
  'fr',
  'de',
  'ja',
  'ko',
  'id',
  'ms',
  'vi',
  'th',
  'tr',
  'it',
  'pl',
  'uk',
  'nl',
  'ro',
  'hu',
  'cs',
  'sv',
  'uz',
  'el',
  'kk',
  'he',
  'bg',
  'hr',
  'da',
  'fi',
  'no',
] as const

export type Language = (typeof LANGUAGES)[number]

/** Each language's name in that language. */
export const LANGUAGE_NAMES: Record<Language, string> = {
  ru: 'Русский',
  en: 'English',
  'zh-Hans': '简体中文',
  'zh-Hant': '繁體中文',
  es: 'Español',
  ar: 'العربية',
  hi: 'हिन्दी',
  pt: 'Português',
  fr: 'Français',
  de: 'Deutsch',
  ja: '日本語',
  ko: '한국어',
  id: 'Bahasa Indonesia',
  ms: 'Bahasa Melayu',
  vi: 'Tiếng Việt',
  th: 'ไทย',
  tr: 'Türkçe',
  it: 'Italiano',
  pl: 'Polski',
  uk: 'Українська',
  nl: 'Nederlands',
  ro: 'Română',
  hu: 'Magyar',
  cs: 'Čeština',
  sv: 'Svenska',
  uz: 'O\u02bbzbekcha',
  el: 'Ελληνικά',
  kk: 'Қазақша',
  he: 'עברית',
  bg: 'Български',
  hr: 'Hrvatski',
  da: 'Dansk',
  fi: 'Suomi',
  no: 'Norsk',
}

export const RTL_LANGUAGES: readonly Language[] = ['ar', 'he']

/** What an app of the family leaves out. */
export const APP_DROPPED_LANGUAGES: Record<string, readonly Language[]> = {
  stories: ['hi', 'id', 'ms', 'zh-Hans'],
}

const DEFAULT_LANGUAGE: Language = 'en'

/** Lower-case language tags and the interface language that serves them. */
export const LANGUAGE_ALIASES: ReadonlyMap<string, Language> = new Map<string, Language>([
  ...LANGUAGES.map((code): [string, Language] => [code.toLowerCase(), code]),
  ['zh', 'zh-Hans'],
  ['zh-cn', 'zh-Hans'],
  ['zh-sg', 'zh-Hans'],
  ['zh-my', 'zh-Hans'],
  ['zh-tw', 'zh-Hant'],
  ['zh-hk', 'zh-Hant'],
  ['zh-mo', 'zh-Hant'],
  ['nb', 'no'],
  ['nn', 'no'],
  ['iw', 'he'],
])

export const isLanguage = (code: unknown): code is Language => LANGUAGES.some((known) => known === code)

export function languagesFor(appFlavour: string): Language[] {
  const dropped = APP_DROPPED_LANGUAGES[appFlavour] ?? []
  return LANGUAGES.filter((code) => !dropped.includes(code))
}

/** The best interface language for a list of tags such as `pt-BR,pt;q=0.9,en`; English when none fits. */
export const pickLanguage = (tags: string, allowed?: readonly Language[]): Language =>
  matchLanguage(tags, allowed) ?? DEFAULT_LANGUAGE

/** The same, or nothing when none fits. */
export function matchLanguage(tags: string, allowed: readonly Language[] = LANGUAGES): Language | undefined {
  for (const part of tags.split(',')) {
    const language = knownLanguage(part)
    if (language && allowed.includes(language)) return language
  }
  return undefined
}

function knownLanguage(part: string): Language | undefined {
  const subtags = tagOf(part).toLowerCase().split('-')
  while (subtags.length > 0) {
    const language = LANGUAGE_ALIASES.get(subtags.join('-'))
    if (language) return language
    subtags.pop()
  }
}

/** The region of the first tag, in lower case. */
export function countryOf(tags: string): string | undefined {
  const [first = ''] = tags.split(',')
  const region = /^[a-z]{2,8}(?:-[a-z]{4})?-([a-z]{2})(?:-|$)/i.exec(tagOf(first))?.[1]
  return region?.toLowerCase()
}

const tagOf = (part: string) => (part.split(';')[0] ?? '').trim()

export const isRtl = (lang: string) => RTL_LANGUAGES.some((code) => code === lang)

export const dirOf = (lang: string): 'rtl' | 'ltr' => (isRtl(lang) ? 'rtl' : 'ltr')

/** The locale for the platform's own texts: Arabic keeps the digits that the app's texts use. */
export const intlLocaleOf = (lang: string) => (lang === 'ar' ? 'ar-u-nu-latn' : lang)
