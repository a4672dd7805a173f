/** Where the pieces of a puzzle belong, and where they lie until then. */

import { boxCentre, type FullBox, type Point } from './geometry'

/** So that the pieces don't lie as they belong. */
const TRAY_ORDER = [1, 3, 0, 2]
/** How far from its place a piece may be let go, in per cent of the stage's width: at least, and for big pieces. */
const SLIP = 9
const SLIP_OF_PIECE = 0.35

export type PieceHome = { slot: FullBox; tray: Point }

export function puzzlePlaces(count: number, [x, y, width, height]: FullBox): PieceHome[] {
  const columns = count === 4 ? 2 : count
  const rows = count / columns
  const [across, down] = [width / columns, height / rows]
  const gap = { x: across * 100 + 2, y: down * 100 + 5 }
  const middle = Math.max(25, 8 + ((columns - 1) / 2) * gap.x + across * 50)
  const tray = TRAY_ORDER.filter((piece) => piece < count)
  return Array.from({ length: count }, (_, piece) => {
    const place = tray.indexOf(piece)
    return {
      slot: [x + (piece % columns) * across, y + Math.floor(piece / columns) * down, across, down],
      tray: {
        x: middle + ((place % columns) - (columns - 1) / 2) * gap.x,
        y: 50 + (Math.floor(place / columns) - (rows - 1) / 2) * gap.y,
      },
    }
  })
}

export function fits({ x, y }: Point, slot: FullBox): boolean {
  const centre = boxCentre(slot)
  const away = Math.hypot(x - centre.x, ((y - centre.y) * 2) / 3)
  return away < Math.max(SLIP, SLIP_OF_PIECE * 100 * Math.min(slot[2], slot[3]))
}
