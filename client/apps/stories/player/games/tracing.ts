/** A way across the stage that a finger follows, in squares: 300 across and 200 down. */

import type { Point as Corner } from '../../../../../shared/stories/records'
import type { Point } from './geometry'

export const WAY_WIDTH = 300
export const WAY_HEIGHT = 200
const STEP = 3
/** How far ahead, in steps, and how far beside the way a finger may be. */
const AHEAD = 9
const BESIDE = 18

/** The way in steps of the same length, more or less. */
export function denseWay(corners: readonly Corner[]): Corner[] {
  const [first, ...rest] = corners.map(([x, y]): Corner => [x * WAY_WIDTH, y * WAY_HEIGHT])
  if (!first) return []
  const way = [first]
  let [fromX, fromY] = first
  for (const [x, y] of rest) {
    const steps = Math.max(1, Math.ceil(Math.hypot(x - fromX, y - fromY) / STEP))
    for (let step = 1; step <= steps; step += 1) {
      way.push([fromX + ((x - fromX) * step) / steps, fromY + ((y - fromY) * step) / steps])
    }
    ;[fromX, fromY] = [x, y]
  }
  return way
}

/** How far along the way a finger at this point leads; never back. */
export function follow(way: readonly Corner[], from: number, finger: Point): number {
  const end = way.length - 1
  let nearest = from
  let distance = BESIDE
  for (let step = from; step <= Math.min(end, from + AHEAD); step += 1) {
    const [x, y] = way[step] ?? [0, 0]
    const away = Math.hypot(x - (finger.x / 100) * WAY_WIDTH, y - (finger.y / 100) * WAY_HEIGHT)
    if (away >= distance) continue
    distance = away
    nearest = step
  }
  return nearest === end - 1 && distance < BESIDE ? end : nearest
}
