/*
 * Orders the app's languages for a parent who is choosing one: a head of up to three likely ones,
 * then the rest by name. The first locale gives the first guess, the region or a later locale
 * gives the second, and English closes the head. The result holds each given language once and
 * nothing that wasn't given.
 */
import { isLanguage, LANGUAGE_NAMES, type Language, matchLanguage } from '../../../../shared/i18n/languages'
import { detectCountry } from '../../../core/platform/country'
import { deviceLangs, deviceRegion } from '../../../core/platform/device'

/** The countries in which most parents read in one of the app's languages. */
const COUNTRIES: Partial<Record<Language, string>> = {
  ar: 'ae eg sa qa kw bh om jo lb ma dz tn iq',
  bg: 'bg',
  cs: 'cz',
  da: 'dk',
  de: 'de at ch li',
  el: 'gr cy',
  es: 'es mx ar co cl pe ec uy py bo cr pa do gt ve',
  fi: 'fi',
  fr: 'fr mc lu',
  he: 'il',
  hi: 'in',
  hr: 'hr',
  hu: 'hu',
  id: 'id',
  it: 'it sm',
  ja: 'jp',
  kk: 'kz',
  ko: 'kr',
  ms: 'my bn',
  nl: 'nl be',
  no: 'no',
  pl: 'pl',
  pt: 'pt br',
  ro: 'ro md',
  ru: 'ru by',
  sv: 'se',
  th: 'th',
  tr: 'tr',
  uk: 'ua',
  uz: 'uz',
  vi: 'vn',
  'zh-Hans': 'cn sg',
  'zh-Hant': 'tw hk mo',
}

type Device = { locales: readonly string[]; region?: string }

const thisDevice = (): Device => ({ locales: deviceLangs(), region: detectCountry() ?? deviceRegion() })

/** The languages that this parent most likely reads come first, the others by their own names. */
export function orderAppLanguages(languages: readonly Language[], device = thisDevice()): Language[] {
  const given = [...new Set(languages)]
  const [first, ...others] = device.locales
  const primary = matchLanguage(first ?? '', given)
  const regional = languageOfRegion(device.region)
  // The region goes before the later locales, and it isn't checked against `given` here. If its
  // language isn't offered, the filter below drops it and no later locale takes its place: en-IN
  // and ru in India then start with English alone.
  const second =
    regional && regional !== primary
      ? regional
      : others
          .map((locale) => matchLanguage(locale, given))
          .find((language) => language && language !== primary && language !== 'en')
  // The Set keeps English from standing twice when it is also the first guess.
  const head = [...new Set([primary, second, 'en'])]
    .filter(isLanguage)
    .filter((language) => given.includes(language))
  const byName = new Intl.Collator('en')
  const rest = given
    .filter((language) => !head.includes(language))
    .sort((one, other) => byName.compare(LANGUAGE_NAMES[one], LANGUAGE_NAMES[other]))
  return [...head, ...rest]
}

function languageOfRegion(region: string | undefined) {
  if (!region) return undefined
  const code = region.toLowerCase()
  // Whole codes are compared, in lower case, and the first language that lists the country wins.
  for (const [language, countries] of Object.entries(COUNTRIES)) {
    if (countries.split(' ').includes(code)) return language
  }
  return undefined
}
