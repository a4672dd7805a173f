/** Draws the clouds of whoever speaks in the story. */

import { paintClouds } from './cloudPicture'
import type { NightLightFrame, Renderer } from './frame'
import { approach, mix, visibleChanges } from './motion'
import { softPicture } from './soft'

/** How quickly the light passes from one speaker to the next, in seconds. */
const TURN_PACE = 0.65

/** The light, the voice, the drift, the tone, and the clouds' weights. */
const VISIBLE_STEPS = [0.004, 0.012, 0.03, 1, 0.008, 0.008, 0.008, 0.008, 0.008]

export function CloudRenderer(canvas: HTMLCanvasElement): Renderer {
  const picture = softPicture(canvas)
  let place = picture.resize()
  let isVisible = visibleChanges(VISIBLE_STEPS)
  let weights = [1, 0, 0, 0, 0]
  let phase = 0

  function resize() {
    place = picture.resize()
    isVisible = visibleChanges(VISIBLE_STEPS)
  }

  function move({ dt, env, pulse, activeSlot, reducedMotion }: NightLightFrame) {
    const seconds = reducedMotion ? Number.POSITIVE_INFINITY : dt
    if (!reducedMotion) phase += dt * mix(0.22, 0.42 + 0.45 * env, pulse)
    weights = weights.map((weight, slot) => approach(weight, slot === activeSlot ? 1 : 0, seconds, TURN_PACE))
  }

  function render(frame: NightLightFrame): boolean {
    move(frame)
    const { tone, gain, env, pulse } = frame
    if (!isVisible([gain, mix(0.5, env, pulse), phase, tone === 'red' ? 1 : 0, ...weights])) return false
    paintClouds(picture, place, frame, weights, phase)
    picture.show()
    return true
  }

  return { canvas, resize, render, dispose: () => {} }
}
