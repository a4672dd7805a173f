/*
 * Pins the hash and one gradient to fixed values, so that a change to the arithmetic or the
 * palette order is noticed.
 */
import { expect, test } from 'vitest'
import { placeholderHash, placeholderLook } from './placeholder'

test('a story wears the same patch on every device and in every release', () => {
  expect(['first', 'the-hedgehog-who-could-not-sleep', '🦔'].map(placeholderHash)).toEqual([
    297844489, 1610491987, 55575,
  ])
  expect(placeholderLook('first').backgroundImage).toBe(
    'linear-gradient(160deg, var(--grad-lav-hi), var(--grad-lav-lo))',
  )
})
