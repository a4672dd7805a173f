/** Where the things of the drag games wait, where they belong, and how big they are. */

import { boxCentre, type FullBox, gridSpots, type Point } from './geometry'

const SLOT_WIDTH = 6
/** In per cent of the stage's width. */
const PLATE_HEIGHT = 9
/** The stage is 3:2. */
const ASPECT = 3 / 2

/** The plate for so many things reaches far out of the hero's box. */
export function plateBox(count: number, [x, y, , height]: FullBox): FullBox {
  const width = (SLOT_WIDTH * count + 4) / 100
  const tall = (PLATE_HEIGHT * ASPECT) / 100
  return [x - width / 2, y + height * 0.82 - tall / 2, width, tall]
}

export function plateSlot(index: number, count: number, plate: FullBox): Point {
  const { x, y } = boxCentre(plate)
  return { x: x + (index - (count - 1) / 2) * SLOT_WIDTH, y }
}

const TOY_COLOURS = ['red', 'yellow', 'blue', 'green'] as const
type Shape = 'circle' | 'square' | 'triangle'
export type House = { colour: 'red' | 'yellow' | 'blue' | 'plain'; sign?: Shape }

/** Who lives where: the houses from left to right, and for each toy the number of its own. */
export const SORT_LAYOUTS: Record<'color' | 'shape' | 'both', { houses: House[]; toys: number[] }> = {
  color: {
    houses: [{ colour: 'red' }, { colour: 'yellow' }, { colour: 'blue' }],
    toys: [1, 2, 0, 2, 0, 1],
  },
  shape: {
    houses: [
      { colour: 'plain', sign: 'circle' },
      { colour: 'plain', sign: 'square' },
      { colour: 'plain', sign: 'triangle' },
    ],
    toys: [2, 0, 1, 1, 2, 0],
  },
  both: {
    houses: [
      { colour: 'red', sign: 'circle' },
      { colour: 'red', sign: 'square' },
      { colour: 'blue', sign: 'circle' },
      { colour: 'blue', sign: 'square' },
    ],
    toys: [3, 0, 2, 1],
  },
}

/** A toy shows all that its house shows; the rest is colourful. */
export function toyLook({ colour, sign = 'circle' }: House, toy: number): string {
  return `${sign}-${colour === 'plain' ? TOY_COLOURS[toy % TOY_COLOURS.length] : colour}`
}

export function houseBox(house: number, count: number, [x, y, width, height]: FullBox): FullBox {
  const share = width / count
  return [x + share * (house + 0.06), y + height * 0.52, share * 0.88, height * 0.46]
}

/** `neighbour`: how many stand in the house before this one. */
export const housePlace = ([x, y, width, height]: FullBox, neighbour: number): Point => ({
  x: (x + width * (0.34 + neighbour * 0.32)) * 100,
  y: (y + height * 0.86) * 100,
})

export const toyHomes = (count: number, [x, y, width, height]: FullBox): Point[] =>
  gridSpots(count, [x, y, width, height * 0.46], count > 4 ? 3 : 4)

/** In per cent of the stage's height. */
export const RING_HEIGHT = 6.5
/** The rings lie about in this order. */
const RING_ORDER = [2, 0, 3, 1, 4]

/** Ring 0 is the biggest. */
export const ringWidth = (ring: number, count: number): number => 16 - (9 * ring) / Math.max(1, count - 1)

export function ringHomes(count: number, [x, y, width, height]: FullBox): Point[] {
  const spots = gridSpots(count, [x, y + height * 0.1, width * 0.55, height * 0.8], 2)
  const order = RING_ORDER.filter((ring) => ring < count)
  return spots.map((spot, ring) => spots[order.indexOf(ring)] ?? spot)
}

export const poleBox = ([x, y, width, height]: FullBox): FullBox => [x + width * 0.58, y, width * 0.4, height]

/** Where a ring lies on the pole; 0 is the lowest. */
export const stackPlace = (position: number, pole: FullBox): Point => ({
  x: boxCentre(pole).x,
  y: (pole[1] + pole[3] * 0.9) * 100 - RING_HEIGHT * (position + 0.5),
})
