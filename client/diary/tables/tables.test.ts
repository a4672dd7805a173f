/*
 * Pins the vaccination calendars and the medicine catalogue as they stand once built, by totals, a
 * few sample entries and lookups of unknown keys. The calendars are read from report text when
 * their module loads, so a slip in that text shows up here as a wrong count, date or dose. A
 * deliberate change to the data has to change the numbers here too.
 */
import { describe, expect, it } from 'vitest'
import { findMedEntry, isMedKey, MED_CATALOGUE, medTextKey } from './medicineCatalogue'
import { buildWhoSchedule, VACCINE_SCHEDULES } from './vaccinations'
import { VACCINE_INFO, vaccineFamilyOf } from './vaccines'

/**
 * Flattens each dose to one string, such as `bcg-1 0.1 day-3-5`; an unknown country gives
 * undefined, so the expectation fails instead of throwing.
 */
const keysOf = (code: string) =>
  VACCINE_SCHEDULES.find((schedule) => schedule.code === code)?.shots.map(
    ({ key, months, age }) => `${key} ${months} ${age.join('-')}`,
  )

describe('vaccination calendars', () => {
  it('has a calendar for each country, each dose with a key of its own', () => {
    const codes = VACCINE_SCHEDULES.map(({ code }) => code)
    expect(codes[0]).toBe('ru')
    // Russia's own calendar plus 74 reported ones.
    expect(new Set(codes).size).toBe(75)
    expect(VACCINE_SCHEDULES.flatMap(({ shots }) => shots)).toHaveLength(2190)
    for (const { code, shots, source } of VACCINE_SCHEDULES) {
      // Keys need to be unique only within a country; `dtp-1` recurs in many.
      expect(new Set(shots.map(({ key }) => key)).size, code).toBe(shots.length)
      expect(
        shots.filter(({ fam }) => !VACCINE_INFO.has(fam)),
        code,
      ).toEqual([])
      // A country line that the parser can't match is taken for the date of those below it, which
      // this pattern catches.
      expect(source.checked, code).toMatch(/^202[67]-\d\d-\d\d$/)
    }
  })

  it('numbers the doses as they follow on each other', () => {
    // Doses sort by months, then by family name, before they are numbered; a window counts from
    // its start, so `12-13y` sorts at 144.
    expect(keysOf('au')?.join(', ')).toBe(
      'hepb-1 0 birth-0, dtp-1 2 month-2, hepb-2 2 month-2, hib-1 2 month-2, pneumo-1 2 month-2, ' +
        'polio-1 2 month-2, rota-1 2 month-2, dtp-2 4 month-4, hepb-3 4 month-4, hib-2 4 month-4, ' +
        'pneumo-2 4 month-4, polio-2 4 month-4, rota-2 4 month-4, dtp-3 6 month-6, flu-1 6 month-6-59, ' +
        'hepb-4 6 month-6, hib-3 6 month-6, polio-3 6 month-6, men-1 12 month-12, mmr-1 12 month-12, ' +
        'pneumo-3 12 month-12, dtp-4 18 month-18, hib-4 18 month-18, mmr-2 18 month-18, var-1 18 month-18, ' +
        'dtp-5 48 year-4, polio-4 48 year-4, dt-1 144 year-12-13, hpv-1 144 year-12-13, men-2 168 year-14-16',
    )
    // 3 days / 30.4 rounds to 0.1 months.
    expect(keysOf('by')?.slice(0, 2)).toEqual(['hepb-1 0 birth-0', 'bcg-1 0.1 day-3-5'])
    expect(keysOf('bg')).toContain('rota-2 2.3 week-10-24')
    expect(keysOf('ru')?.slice(-4, -2)).toEqual(['polio-r3 72 year-6', 'dt-r2 78 year-6-7'])
    // Counting starts afresh with each call; a shared counter would make the second key `dtp-2`.
    const twice = [1, 2].map(() => buildWhoSchedule('xx', 'XXX', '2025', [['dtp', 2, ['month', 2]]]))
    expect(twice.map(({ shots }) => shots[0]?.key)).toEqual(['dtp-1', 'dtp-1'])
  })

  it('knows the vaccine of a dose, and no other', () => {
    // Plain objects inherit `constructor`, so a bare property lookup would wrongly find it.
    expect(['dtp-r1', 'bcg', 'chol-1', 'constructor-1', ''].map(vaccineFamilyOf)).toEqual([
      'dtp',
      'bcg',
      undefined,
      undefined,
      undefined,
    ])
  })
})

describe('medicines', () => {
  it('has every key once, ingredients before their brands', () => {
    const keys = MED_CATALOGUE.map(({ key }) => key)
    expect(new Set(keys).size).toBe(45 + 170 + 291 + 7)
    expect(keys[0]).toBe('simethicone')
    expect(keys.at(-1)).toBe('gas-tube')
    expect(['ibuprofen', 'augmentin', 'calpol', 'inhalation', '', 'constructor', 5].map(isMedKey)).toEqual([
      true,
      true,
      true,
      true,
      false,
      false,
      false,
    ])
  })

  it('calls a brand by its ingredient, and one that nobody knows by no other medicine', () => {
    const told = ['augmentin', 'gas-tube', 'calpol'].map((key) => {
      const entry = findMedEntry(key)
      return entry && medTextKey(entry)
    })
    // `calpol` is a valid key, yet has no text key to show.
    expect(told).toEqual(['med.amoxicillin-clavulanate', 'proc.gas-tube', undefined])
    expect(findMedEntry('clenil')).toMatchObject({
      cat: 'breath',
      forms: ['inhal'],
      brandBy: { it: 'Clenil' },
    })
    expect(findMedEntry('mucosolvan')?.forms).toEqual(['syrup', 'inhal', 'supp', 'powder'])
  })
})
