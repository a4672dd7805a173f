/*
 * Turns draws from a seeded Chance into random bytes and UUIDs, sixteen draws for each UUID.
 */
import type { Chance } from '../queue/chance'

/** The same random numbers for the same evening. */
export function numbersBy(chance: Chance) {
  function getRandomValues(numbers: Uint8Array) {
    for (const place of numbers.keys()) numbers[place] = chance.below(256)
    return numbers
  }
  const randomUUID = () => {
    const digits = Buffer.from(getRandomValues(new Uint8Array(16))).toString('hex')
    // The 13th and 17th digits give way to a fixed 4 and 8, as version 4 asks.
    return digits.replace(/(.{8})(.{4}).(.{3}).(.{3})(.{12})/, '$1-$2-4$3-8$4-$5')
  }
  return { getRandomValues, randomUUID }
}
