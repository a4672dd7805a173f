/** Where the family lives, as far as the device can tell before anybody has said it. */

import { countryOf } from '../../../shared/i18n/languages'
import { zoneName } from './clock'
import { deviceLangs } from './device'
import { ZONE_COUNTRIES } from './zones'

/** Old names of time zones begin with the country. */
const NAMED_COUNTRIES: Readonly<Record<string, string | undefined>> = {
  US: 'us',
  Canada: 'ca',
  Australia: 'au',
  Brazil: 'br',
  Mexico: 'mx',
  Chile: 'cl',
}

export function countryOfTimeZone(zone: string): string | undefined {
  const [area = '', place] = zone.split('/')
  const named =
    place !== undefined && Object.hasOwn(NAMED_COUNTRIES, area) ? NAMED_COUNTRIES[area] : undefined
  return ZONE_COUNTRIES.get(zone) ?? named
}

export function detectCountry(): string | undefined {
  const [country] = deviceLangs().flatMap((tag) => countryOf(tag) ?? [])
  return countryOfTimeZone(zoneName()) ?? country
}
