/** Places on the stage: boxes are fractions of its picture, points are per cent of its width and height. */

import type { Box, Point as Corner } from '../../../../../shared/stories/records'
import { clamp } from '../../../../core/platform/numbers'

export type FullBox = [x: number, y: number, width: number, height: number]
export type Point = { x: number; y: number }

/** How much wider than high the stage is. */
const STAGE_RATIO = 3 / 2
/** How far beside a box a finger still means it, in per cent. */
const REACH = 4

export const fullBox = ([x, y, width, height = width]: Box): FullBox => [x, y, width, height]

export const boxCentre = ([x, y, width, height]: FullBox): Point => ({
  x: (x + width / 2) * 100,
  y: (y + height / 2) * 100,
})

export const inBox = ({ x, y }: Point, [left, top, width, height]: FullBox): boolean =>
  x >= left * 100 - REACH &&
  x <= (left + width) * 100 + REACH &&
  y >= top * 100 - REACH &&
  y <= (top + height) * 100 + REACH

/** Spreads things over a box, row by row; a last row that is not full spreads as wide. */
export function gridSpots(count: number, [x, y, width, height]: FullBox, perRow = 3): Point[] {
  const rows = Math.ceil(count / perRow)
  return Array.from({ length: count }, (_, index) => {
    const row = Math.floor(index / perRow)
    const inRow = Math.min(perRow, count - row * perRow)
    return {
      x: (x + (width * ((index % perRow) + 0.5)) / inRow) * 100,
      y: (y + (height * (row + 0.5)) / rows) * 100,
    }
  })
}

/** Where the hero takes what it is given. */
export const mouthPoint = ([x, y, width, height]: FullBox): Point => ({
  x: (x + width / 2) * 100,
  y: (y + height * 0.72) * 100,
})

/** Where a pointer is on an element, for instance on the stage. */
export function pointerPercent(pointer: { clientX: number; clientY: number }, element: Element): Point {
  const { left, top, width, height } = element.getBoundingClientRect()
  return {
    x: clamp(((pointer.clientX - left) / (width || 1)) * 100, 0, 100),
    y: clamp(((pointer.clientY - top) / (height || 1)) * 100, 0, 100),
  }
}

export function polygonBox(corners: readonly Corner[]): FullBox {
  const across = corners.map(([x]) => x)
  const down = corners.map(([, y]) => y)
  const [left, top] = [Math.min(...across), Math.min(...down)]
  return [left, top, Math.max(...across) - left, Math.max(...down) - top]
}

/** The largest square in the middle of a box. */
export function squareIn([x, y, width, height]: FullBox): FullBox {
  const side = Math.min(width, height / STAGE_RATIO)
  const down = side * STAGE_RATIO
  return [x + (width - side) / 2, y + (height - down) / 2, side, down]
}

/** For a copy of the scene's picture inside a box of the stage: the box then shows its own part of it. */
export const partStyle = ([x, y, width, height]: FullBox) => ({
  left: `${(-x / width) * 100}%`,
  top: `${(-y / height) * 100}%`,
  width: `${100 / width}%`,
  height: `${100 / height}%`,
})

/** For something that stands in a box of the stage; it is to be positioned absolutely. */
export const boxStyle = ([x, y, width, height]: FullBox) => ({
  left: `${x * 100}%`,
  top: `${y * 100}%`,
  width: `${width * 100}%`,
  height: `${height * 100}%`,
})

/** For something whose middle lies at a point; it is to be moved back by half of itself. */
export const pointStyle = ({ x, y }: Point) => ({ left: `${x}%`, top: `${y}%` })
