/** Whose vaccination calendar a new child gets when the family names none. */

import { countryOf, type Language, pickLanguage } from '../../../shared/i18n/languages'
import { zoneName } from '../../core/platform/clock'
import { countryOfTimeZone } from '../../core/platform/country'
import { deviceLangs } from '../../core/platform/device'
import { RU_SCHEDULE, VACCINE_SCHEDULES } from '../tables/vaccinations'

/**
 * Keyed by Language, so a new language does not compile until it has a country here. An entry
 * takes effect only if a schedule with that code exists.
 */
const CALENDAR_BY_LANGUAGE: Readonly<Record<Language, string>> = {
  ru: 'ru',
  en: 'us',
  'zh-Hans': 'cn',
  'zh-Hant': 'cn',
  es: 'es',
  ar: 'sa',
  hi: 'in',
  pt: 'br',
  fr: 'fr',
  de: 'de',
  ja: 'jp',
  ko: 'kr',
  id: 'id',
  ms: 'my',
  vi: 'vn',
  th: 'th',
  tr: 'tr',
  it: 'it',
  pl: 'pl',
  uk: 'ua',
  nl: 'nl',
  ro: 'ro',
  hu: 'hu',
  cs: 'cz',
  sv: 'se',
  uz: 'uz',
  el: 'gr',
  kk: 'kz',
  he: 'il',
  bg: 'bg',
  hr: 'hr',
  da: 'dk',
  fi: 'fi',
  no: 'no',
}

const codes = new Set(VACCINE_SCHEDULES.map(({ code }) => code))
/**
 * Turns a country without a schedule into undefined, so that the ?? chains below move on to their
 * next choice.
 */
const withCalendar = (country: string | undefined) => (country && codes.has(country) ? country : undefined)

/** The calendar of a locale's region, or else of its language. */
export const calendarForLocale = (tag: string): string =>
  withCalendar(countryOf(tag)) ?? withCalendar(CALENDAR_BY_LANGUAGE[pickLanguage(tag)]) ?? RU_SCHEDULE.code

/**
 * The time zone decides first, then the first device language whose region has a schedule, and
 * last the first language as such.
 */
export function defaultCalendarCountry(): string {
  const languages = deviceLangs()
  // Tags without a usable region become empty lists and vanish, so a later tag can still supply
  // one.
  const [ofRegion] = languages.flatMap((tag) => withCalendar(countryOf(tag)) ?? [])
  return withCalendar(countryOfTimeZone(zoneName())) ?? ofRegion ?? calendarForLocale(languages[0] ?? '')
}
