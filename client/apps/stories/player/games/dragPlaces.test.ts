/*
 * Checks the layout tables of the drag games against the pictures on disk, and their placing
 * formulas against coordinates for a box that fills the stage.
 */
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { poleBox, ringHomes, ringWidth, SORT_LAYOUTS, stackPlace, toyLook } from './dragPlaces'
import type { FullBox } from './geometry'

test.each(['color', 'shape', 'both'] as const)('each toy to sort by %s has a house and a picture', (by) => {
  const { houses, toys } = SORT_LAYOUTS[by]
  const pictures = [
    ...houses.flatMap(({ colour }) => [`house-${colour}-open`, `house-${colour}-shut`]),
    ...houses.flatMap(({ sign }) => (sign ? [`sign-${sign}`] : [])),
    ...toys.map((house, toy) => toyLook(houses[house] ?? { colour: 'plain' }, toy)),
  ]
  expect(pictures.filter((name) => !existsSync(`assets/games/${name}.webp`))).toEqual([])
  // Six toys sorted by colour name only three different houses, so a house that no toy names makes
  // the set too small.
  expect(new Set(toys).size).toBe(houses.length)
})

test('rings lie about mixed, and stand on each other with the biggest below', () => {
  const box: FullBox = [0, 0, 1, 1]
  // The order 2, 0, 3, 1 gives ring 0 the second grid spot: x 41, not 14.
  expect(ringHomes(4, box).map(({ x, y }) => [Math.round(x), Math.round(y)])).toEqual([
    [41, 30],
    [41, 70],
    [14, 30],
    [14, 70],
  ])
  expect([0, 1, 2, 3].map((ring) => ringWidth(ring, 4))).toEqual([16, 13, 10, 7])
  expect([0, 1].map((position) => stackPlace(position, poleBox(box)))).toEqual([
    { x: 78, y: 86.75 },
    { x: 78, y: 80.25 },
  ])
})
