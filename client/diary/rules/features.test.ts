/*
 * Checks each usual state against the family's switches: one that is always there ignores a stored
 * false, and the others follow a stored boolean.
 */
import { expect, test } from 'vitest'
import { featureOn } from './features'

test('some of the diary is always there, the rest as the family wants it', () => {
  const off = { diaper: false, feeding: false }
  expect([featureOn(off, 'diaper'), featureOn(off, 'feeding'), featureOn({}, 'feeding')]).toEqual([
    true,
    false,
    true,
  ])
  expect([featureOn(undefined, 'bottleStart'), featureOn({ bottleStart: true }, 'bottleStart')]).toEqual([
    false,
    true,
  ])
})
