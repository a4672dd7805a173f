/** Where the orb hangs, and how it makes room for the panel. */
import type { NightLightFrame, Size } from './frame'
import { approach } from './motion'

/** `top` is the share of the height above its middle, `radius` a share of the shorter side. */
export type OrbPlace = { top: number; radius: number }

const ALONE: OrbPlace = { top: 0.45, radius: 0.255 }
const ABOVE_PANEL: OrbPlace = { top: 0.24, radius: 0.185 }

/** How quickly it moves there, in seconds. */
const MOVE_PACE = 0.22
/** With its ripples the ball reaches a little farther than its radius. */
const WITH_RIPPLES = 1.2
/** In less than this share of the shorter side it would be a dot: it stays behind the panel. */
const LEAST_ROOM = 0.15

export function orbMover() {
  let place = ALONE
  return ({ room, reducedMotion, dt }: NightLightFrame, size: Size): OrbPlace => {
    const goal = room < 1 ? placeAbove(room, size) : ALONE
    const seconds = reducedMotion ? Number.POSITIVE_INFINITY : dt
    place = {
      top: approach(place.top, goal.top, seconds, MOVE_PACE),
      radius: approach(place.radius, goal.radius, seconds, MOVE_PACE),
    }
    return place
  }
}

function placeAbove(room: number, { width, height }: Size): OrbPlace {
  const side = Math.min(width, height)
  const free = (room * height) / side
  const reach = WITH_RIPPLES * ABOVE_PANEL.radius
  const isFree = (ABOVE_PANEL.top * height) / side + reach <= free
  if (isFree || free < LEAST_ROOM) return ABOVE_PANEL
  return { top: room / 2, radius: Math.min(ABOVE_PANEL.radius, free / 2 / WITH_RIPPLES) }
}
