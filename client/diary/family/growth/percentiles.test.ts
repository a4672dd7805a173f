/*
 * Checks percentiles, reference values and ages against known figures. Measurements go in as the
 * diary stores them, in grams and millimetres, while the reference values come back in kilograms
 * and centimetres. Several cases sit right on a table's edge, where a changed comparison or clamp
 * would show first.
 */
import { expect, it } from 'vitest'
import {
  babyAgeMonths,
  dsPercentileValues,
  heightMS,
  heightZ,
  type Measure,
  percentileOf,
  percentileText,
  referenceValues,
} from './percentiles'

it.each<[isDs: boolean, measure: Measure, month: number, stored: number, percentile: number | undefined]>([
  // A boy of 28 days: among whole months he would seem to be above them all.
  [false, 'weight', 28 / 30.4375, 4_350, 47],
  [false, 'weight', 0, 2_900, 15],
  [false, 'weight', 60, 18_300, 50],
  [false, 'height', 24, 871, 50],
  [false, 'weight', -0.1, 3_300, undefined],
  [true, 'weight', 12, 9_084, 50],
  [true, 'weight', 12, 7_004.5, 3],
  [true, 'weight', 12, 11_600, undefined],
  [true, 'height', 0.5, 500, undefined],
  [true, 'bmi', 18, 16, undefined],
])(
  'among children with Down syndrome: %s. A boy’s %s at %d months of %d is at %s',
  (isDs, measure, month, stored, p) => {
    expect(percentileOf(measure, 'm', month, stored, isDs)).toBe(p)
  },
)

it('tells the percentile in words, and where a child is outside of them', () => {
  const say = (month: number, grams: number, isDs = true) =>
    percentileText('ru', 'weight', 'm', month, grams, isDs).split('.').at(-1)
  // The bounds at 12 months are 7.004 and 11.484 kg, so 6.9 is below and 11.6 above. Age is looked
  // at first: past 60 months the weight no longer matters.
  expect([say(12, 9_084), say(12, 6_900), say(12, 11_600), say(60.01, 9_084), say(-1, 9_084)]).toEqual([
    'percentile',
    'below',
    'above',
    'overAge',
    '',
  ])
  expect(say(60, 18_300, false)).toBe('percentile')
})

it('reads between the rows of its tables', () => {
  const rounded = (values: number[]) => values.map((value) => Number(value.toFixed(3)))
  expect(rounded(dsPercentileValues('weight', 'm', 12))).toEqual([7.004, 7.899, 9.084, 10.366, 11.484])
  expect(dsPercentileValues('weight', 'm', 39)[2]).toBeCloseTo(13.167, 3)
  expect(referenceValues('height', 'f', 24)).toEqual([79.6, 82.4, 85.7, 89.1, 91.8])
  expect(heightMS('m', 23.5).m).toBeCloseTo((86.9392 + 87.8018) / 2, 4)
  // Month 24 reads the standing table, hence 87.1303 and not the lying 87.8018 used just above; -1
  // is clamped to birth.
  expect([heightMS('m', 24).m, heightMS('m', 60).m, heightMS('m', -1).m]).toEqual([
    87.1303, 109.9593, 49.8842,
  ])
  expect(heightZ('m', 60, 1099.593)).toBeCloseTo(0)
})

it('counts the age of a child born early from the day it was due', () => {
  const baby = { birthDate: '2025-01-01', pretermWeeks: 4 }
  expect(babyAgeMonths(baby, '2025-04-01T12:00:00Z')).toBeCloseTo(2.05, 1)
  // The 28 days are taken off at three months, giving 2.05 instead of 2.97, but no longer at 25.
  expect(babyAgeMonths(baby, '2027-02-01T12:00:00Z')).toBeCloseTo(25.05, 1)
})
