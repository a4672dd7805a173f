import { isRtl } from '../../../shared/i18n/languages'
import { currentLang, intlLocale, translateIn } from './lookup'

const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]/
const ISOLATE = '\u2068'
const END_OF_ISOLATE = '\u2069'

export const isRtlDocument = () => document.documentElement.dir === 'rtl'

/** A name that runs the other way keeps to itself: it would turn round the number beside it. */
export const isolated = (written: string, lang: string = currentLang): string =>
  isRtl(lang) || RIGHT_TO_LEFT.test(written) ? `${ISOLATE}${written}${END_OF_ISOLATE}` : written

/** "А, Б и В", as the locale joins a list. */
export function listJoin(items: string[], locale: string): string {
  try {
    return new Intl.ListFormat(locale, { type: 'conjunction' }).format(items)
  } catch {
    return items.join(', ')
  }
}

/** "А, Б, В", with the comma of the language. */
export const commaList = (items: readonly string[], lang: string = currentLang): string =>
  items.length > 1
    ? items.reduce((name, more) => translateIn(lang, 'a11y.beside', { name, more }))
    : (items[0] ?? '')

/** Names of people, each in its own direction. */
export const joinNames = (names: readonly string[]): string => commaList(names.map((name) => isolated(name)))

export function capitalize(text: string, locale = intlLocale): string {
  const [first = ''] = text
  return first.toLocaleUpperCase(locale) + text.slice(first.length)
}

/** A range of dates or times. Right to left, the platform's own separator would turn the two ends round. */
export function formatRange(lang: string, formatter: Intl.DateTimeFormat, from: Date, to: Date): string {
  if (!isRtl(lang)) return formatter.formatRange(from, to)
  const parts = formatter.formatRangeToParts(from, to)
  const first = parts.findIndex((part) => part.source === 'startRange')
  const last = parts.findLastIndex((part) => part.source === 'endRange')
  if (first < 0 || last < 0) return formatter.formatRange(from, to)
  const text = (some: typeof parts) => some.map((part) => part.value).join('')
  const end = (source: string) => text(parts.filter((part) => part.source === source)).trim()
  const span = translateIn(lang, 'span', { a: end('startRange'), b: end('endRange') })
  return text(parts.slice(0, first)) + span + text(parts.slice(last + 1))
}
