/** How the hero of a picture bounces and sways when it is glad, and comes to rest again. */

import { clamp } from '../../../../core/platform/numbers'
import type { HeroMood } from './game'

/** What a mood gives to the speeds of both movements. */
const PUSHES: Record<HeroMood, { squash: number; sway: number }> = {
  hop: { squash: 1.1, sway: 0 },
  joy: { squash: 1.6, sway: 60 },
  no: { squash: 0.3, sway: 120 },
}

const LONGEST_FRAME_SECONDS = 0.034

export function createSpring() {
  let squash = 0
  let squashSpeed = 0
  /** Degrees. */
  let sway = 0
  let swaySpeed = 0
  let side = 1

  return {
    push(mood: HeroMood, power = 1) {
      const push = PUSHES[mood]
      side = -side
      squashSpeed += push.squash * power
      swaySpeed += push.sway * side * power
    },
    /** Moves on by so many seconds; answers how to draw the hero, or nothing at rest. */
    step(seconds: number): string | undefined {
      const time = Math.min(LONGEST_FRAME_SECONDS, seconds)
      squashSpeed += (-260 * squash - 13 * squashSpeed) * time
      squash = clamp(squash + squashSpeed * time, -0.025, 0.12)
      swaySpeed += (-170 * sway - 5 * swaySpeed) * time
      sway = clamp(sway + swaySpeed * time, -6, 6)
      const isAtRest =
        Math.abs(squash) < 0.001 &&
        Math.abs(squashSpeed) < 0.01 &&
        Math.abs(sway) < 0.05 &&
        Math.abs(swaySpeed) < 0.5
      if (!isAtRest) return `rotate(${sway}deg) scale(${1 + 0.4 * squash}, ${1 + squash})`
      squash = squashSpeed = sway = swaySpeed = 0
      return undefined
    },
  }
}
