/** Which children of two diaries are the same. */

import type { Baby } from '../backend/baby'

/** A child of the diary that moves, and the one it is in the other diary, if any. */
export type BabyPair = readonly [moved: Baby, target: Baby | null]

/** From the surest sign to the weakest: a name says more than a birthday, which twins share. */
const SIGNS: readonly ((baby: Baby) => string | undefined)[] = [
  ({ id }) => id,
  ({ name }) => name?.trim().toLowerCase(),
  ({ birthDate }) => birthDate,
]

export function matchBabies(moved: readonly Baby[], targets: readonly Baby[]): BabyPair[] {
  const found = new Map<Baby, Baby>()
  const free = new Set(targets)
  for (const signOf of SIGNS) {
    for (const baby of moved) {
      const sign = signOf(baby)
      const target = sign && !found.has(baby) && [...free].find((other) => signOf(other) === sign)
      if (!target) continue
      found.set(baby, target)
      free.delete(target)
    }
  }
  return moved.map((baby) => [baby, found.get(baby) ?? null])
}
