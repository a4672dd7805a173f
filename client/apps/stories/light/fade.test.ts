/*
 * Calls fadeGain at time 0, so a row's end, where it has one, is also the time left: ten minutes
 * of fifteen give (10 / 15) squared, 4/9.
 */
import { expect, test } from 'vitest'
import { fadeGain } from './fade'

const MINUTE = 60_000

test.each<[name: string, end: number | null, fadeMs: number, gain: number]>([
  ['without an end', null, 15 * MINUTE, 1],
  ['before the fade', 20 * MINUTE, 15 * MINUTE, 1],
  ['ten minutes left of fifteen', 10 * MINUTE, 15 * MINUTE, 4 / 9],
  ['at the end', 0, 15 * MINUTE, 0],
  ['before an end without a fade', 1, 0, 1],
  ['at an end without a fade', 0, 0, 0],
])('what is left %s', (_, end, fadeMs, gain) => {
  expect(fadeGain(0, end, fadeMs)).toBeCloseTo(gain, 5)
})
