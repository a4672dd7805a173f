/*
 * Reads one instant, 22:30 UTC on 30 June, in the zone that each query gives: a known `tz` wins
 * over `tzo`, and an offset that is too large or no number falls back to UTC.
 */
import { expect, test } from 'vitest'
import { exportZone, zoneParts } from './zone'

test.for([
  ['tz=Europe/Berlin&tzo=0', '2026-07-01 00:30'],
  // No zone of that name: the phone's offset counts.
  ['tz=Europe/Atlantis&tzo=-180', '2026-07-01 01:30'],
  ['tzo=1000', '2026-06-30 22:30'],
  ['tzo=soon', '2026-06-30 22:30'],
  ['', '2026-06-30 22:30'],
])('an export asked for with %o tells the times of %s', ([query = '', expected]) => {
  const { day, hh, mm } = zoneParts(
    exportZone(new URLSearchParams(query)),
    Date.parse('2026-06-30T22:30:00Z'),
  )
  expect(`${day} ${hh}:${mm}`).toBe(expected)
})
