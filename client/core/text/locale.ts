import { isRtl } from '../../../shared/i18n/languages'
import { intlLocale, translateIn } from './lookup'

export const isRtlDocument = () => document.documentElement.dir === 'rtl'

/** "А, Б и В", as the locale joins a list. */
export function listJoin(items: string[], locale = intlLocale): string {
  try {
    return new Intl.ListFormat(locale, { type: 'conjunction' }).format(items)
  } catch {
    return items.join(', ')
  }
}

/** "А, Б, В", with the comma of the language. */
export const commaList = (items: readonly string[], lang: string): string =>
  items.length > 1
    ? items.reduce((name, more) => translateIn(lang, 'a11y.beside', { name, more }))
    : (items[0] ?? '')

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
