/*
 * Checks until when stored milk keeps, alone or poured together, and how much is taken from a
 * portion, with all times given as hours from one fixed start.
 */
import { describe, expect, test } from 'vitest'
import { mergeStashPortions, stashExpiresAt, takeFromStash } from './milk'
import type { StashPortion } from './records'

describe('stored milk', () => {
  const HOUR_MS = 3_600_000
  const start = Date.parse('2026-03-09T00:00:00Z')
  const at = (hours: number) => new Date(start + hours * HOUR_MS).toISOString()
  const portion = (pumped: number, thawed?: number, place: StashPortion['place'] = 'fridge') => ({
    amountMl: 70,
    place,
    pumpedAt: at(pumped),
    thawedAt: thawed === undefined ? null : at(thawed),
  })
  const hoursKept = (stored: StashPortion) => (stashExpiresAt(stored) - start) / HOUR_MS

  // Thawed at hour 240, milk gets 24 more and ends at 264. Thawed after 179.5 days it would reach
  // 180.5, so the freezer's 180 days cut it short.
  test.each<[kept: string, stored: StashPortion, hours: number]>([
    ['four days in the fridge', portion(0), 96],
    ['a day when it was thawed', portion(0, 240), 264],
    ['no longer than it would have frozen', portion(0, 179.5 * 24), 180 * 24],
  ])('keeps %s', (_, stored, hours) => expect(hoursKept(stored)).toBe(hours))

  test('poured together, it never keeps longer than the part that ends first', () => {
    // In the second case the fresh milk ends at hour 96, as if thawed at 72. That is earlier than
    // the real thawing at 95, so the mixture takes 72 and also ends at 96.
    const cases: [StashPortion[], thawed: number | undefined][] = [
      [[portion(8), portion(10, 12)], 12],
      // Fresh milk in its last hour, and some that was thawed just now.
      [[portion(0), portion(-500, 95)], 72],
      [[portion(0), portion(5)], undefined],
    ]
    for (const [portions, thawed] of cases) {
      const merged = mergeStashPortions(portions)
      expect(merged).toMatchObject({ amountMl: 140, thawedAt: thawed === undefined ? null : at(thawed) })
      expect(hoursKept(merged ?? {})).toBeLessThanOrEqual(Math.min(...portions.map(hoursKept)))
    }
    expect(mergeStashPortions([portion(0), portion(0, undefined, 'freezer')])).toBeNull()
    expect(mergeStashPortions([portion(0)])).toBeNull()
  })

  // A rest under 5 ml goes with the portion: 97 of 100 leaves 3, so all is taken, but 95 leaves
  // just 5, which stays.
  test.each([
    [100, 97, 100],
    [100, 95, 95],
    [4, 0, 4],
    [100, 150, 100],
  ])('of %d ml, asked for %d, a parent takes %d', (amount, asked, taken) => {
    expect(takeFromStash(amount, asked)).toEqual({ taken, left: amount - taken })
  })
})
