import { expect, it } from 'vitest'
import { loadCatalogue } from '../text/lookup'
import { countryOfTimeZone } from './country'
import {
  defaultUnits,
  formatClock,
  formatUnit,
  isUnitSystem,
  resolveUnits,
  volumeUnit,
  weightUnit,
} from './units'
import { ZONE_COUNTRIES } from './zones'

it('shows measures as the family knows them', async () => {
  await Promise.all(['en', 'ru'].map(loadCatalogue))
  expect(resolveUnits('oz,kg,cm,c,24')).toMatchObject({ volume: 'oz', weight: 'kg' })
  expect(['oz,kg,cm', 'oz, kg, cm, c, 24', 'metric', 'oz,kg,cm,c,24', null].map(isUnitSystem)).toEqual([
    false,
    false,
    true,
    true,
    false,
  ])
  expect(['en-US', 'en-GB', 'my-MM'].map((tag) => defaultUnits([tag]))).toEqual(['us', 'metric', 'us'])
  const { toStore } = volumeUnit('us')
  expect(formatUnit(weightUnit('metric'), 3500, 'en')).toBe('3.50 kg')
  expect(formatUnit(weightUnit('us'), 3500, 'en')).toBe('7 lb 11 oz')
  expect(formatUnit(volumeUnit('us'), toStore(4.5), 'en')).toBe('4.5 oz')
  expect(formatUnit(volumeUnit('metric'), 120, 'he')).toBe('\u2066120 мл\u2069')
})

it('tells the time by twelve or twenty-four hours', () => {
  const midnight = new Date(2026, 2, 9, 0, 5)
  expect(formatClock(midnight, 'metric', 'en')).toBe('00:05')
  expect(formatClock(midnight, 'us', 'en')).toMatch(/^12:05\sAM$/)
})

it('finds the country of a time zone, by old names too', () => {
  const countries: [string, string | undefined][] = [
    ['Europe/Moscow', 'ru'],
    ['W-SU', 'ru'],
    ['Europe/Kiev', 'ua'],
    ['Asia/Katmandu', undefined],
    ['Canada/Pacific', 'ca'],
    ['europe/moscow', undefined],
    ['', undefined],
  ]
  for (const [zone, country] of countries) expect(countryOfTimeZone(zone), zone).toBe(country)
  expect(ZONE_COUNTRIES.size).toBe(454)
})
