/*
 * Checks which symptom a word is matched to, which fields an entry keeps and which labels it gets.
 * The English texts are loaded first, since the labels are read from them.
 */
import { beforeAll, describe, expect, test } from 'vitest'
import { SYMPTOM_SYNONYMS } from '../tables/symptoms'
import { loadDiaryTexts } from '../texts'
import { normSymptomEntry, SYMPTOM_REFS, spitUpLabel, symptomLabel, symptomRefOf } from './symptoms'

beforeAll(() => loadDiaryTexts('en'))

describe('symptoms', () => {
  // In lower case the İ of 'İshal' is an i and a combining dot, which symptomKey folds to a plain
  // i. 'constructor' finds nothing because the lookup is a Map, without an object's inherited
  // names.
  test.each([
    [' Кашель ', 'sym.cough'],
    ['КАШЕЛЬ', 'sym.cough'],
    ['Husten', 'sym.cough'],
    ['İshal', 'sym.diarrhea'],
    ['KABIZLIK', 'sym.constipation'],
    ['น้ำมูกไหล'.normalize('NFD'), 'sym.runnyNose'],
    ['gases', 'sym.gas'],
    ['kolik', 'sym.colic'],
    ['a cough at night', undefined],
    ['constructor', undefined],
  ])('%s is %s', (text, ref) => expect(symptomRefOf(text)).toBe(ref))

  test('each is recognised by the name that the diary shows', () => {
    for (const lang of ['ru', 'en']) {
      const names = SYMPTOM_REFS.map((symptomRef) => symptomLabel(lang, { symptomRef }))
      expect(names.map(symptomRefOf)).toEqual(SYMPTOM_REFS)
    }
  })

  test('no word means two of them', () => {
    // The later symptom would win a shared word in the Map, so the earlier one's set would hold a
    // foreign ref.
    const found = SYMPTOM_REFS.map((ref) => new Set(SYMPTOM_SYNONYMS[ref].split('.').map(symptomRefOf)))
    expect(found).toEqual(SYMPTOM_REFS.map((ref) => new Set([ref])))
  })

  test('an entry keeps what belongs to its symptom', () => {
    const large = { spitAmount: 'large', spitTexture: 'blue' }
    // The values come in the order symptomRef, spitAmount, spitTexture.
    const kept = (entry: Parameters<typeof normSymptomEntry>[0]) => Object.values(normSymptomEntry(entry))
    expect(kept({ symptomRef: 'sym.spitUp', ...large })).toEqual(['sym.spitUp', 'large', null])
    expect(kept({ symptomRef: 'sym.rash', symptom: 'кашель', ...large })).toEqual(['sym.rash', null, null])
    // An unknown ref falls back to the typed word, but an illRef rules out both.
    expect(kept({ symptomRef: 'sym.unknown', symptom: 'cough' })).toEqual(['sym.cough', null, null])
    expect(kept({ illRef: 'ill.flu', symptom: 'cough' })).toEqual([null, null, null])
    expect(spitUpLabel('en', { symptom: 'spitting up', spitAmount: 'large', spitTexture: 'milky' })).toBe(
      'A lot · Milky',
    )
    expect(symptomLabel('en', { symptom: 'Sleeps badly' })).toBe('Sleeps badly')
  })
})
