/** Keeps the clouds or the orb moving on a canvas of their own. */

import { clamp } from '../../../../core/platform/numbers'
import { prefersReducedMotion } from '../../media/viewMode'
import type { CanvasMode } from './frame'
import { followVoice, type Live, lightLevel, positionAt } from './live'
import { runFrames } from './motion'
import { makeNightLightRenderer } from './renderer'
import { activeSpeakerSlot } from './speakers'

const AT_REST = { env: 0, pulse: 0 }
const CALM_FRAME_MS = 500
/**
 * Bounds for the time step: after a gap of 3 s the picture moves on by 0.08 s and doesn't jump,
 * and the 0 passed by `drawNow` becomes 0.001.
 */
const SHORTEST_FRAME_SECONDS = 0.001
const LONGEST_FRAME_SECONDS = 0.08

/** Draws in `ground` until it is stopped; without any canvas the ground stays black. */
export function runCanvasLight(ground: HTMLElement, mode: CanvasMode, live: Live): () => void {
  const canvas = document.createElement('canvas')
  canvas.ariaHidden = 'true'
  ground.replaceChildren(canvas)
  const renderer = rendererFor(canvas, mode)
  if (!renderer) return () => ground.replaceChildren()

  const reducedMotion = prefersReducedMotion()
  const voiceAt = followVoice(live, 0.28)
  // Reads `live.current` anew at each call, so changed settings or a new position reach the
  // running loop without a restart.
  const draw = (now: number, seconds: number): boolean => {
    const light = live.current
    const { slots, hasDialogue, count } = light.speakers
    const { env, pulse } = reducedMotion ? AT_REST : voiceAt(now, seconds)
    return renderer.render({
      tone: light.tone,
      gain: lightLevel(light),
      env,
      pulse,
      activeSlot: activeSpeakerSlot(positionAt(light, now), light.marks, light.segments, slots, hasDialogue),
      slotCount: count,
      room: light.room,
      reducedMotion,
      dt: clamp(seconds, SHORTEST_FRAME_SECONDS, LONGEST_FRAME_SECONDS),
    })
  }
  const drawNow = () => draw(performance.now(), 0)

  // A canvas that changes its size is empty until it is drawn again.
  const sizes = new ResizeObserver(() => {
    // The resize comes first: it makes the renderer forget what it last showed, so the draw after
    // it isn't skipped as unchanged.
    renderer.resize()
    drawNow()
  })
  sizes.observe(renderer.canvas)
  // Gives a first picture at once; the calm timer alone would wait 500 ms.
  drawNow()
  const stop = reducedMotion ? runCalmly(drawNow) : runFrames(draw)

  return () => {
    // Frames stop before the renderer is disposed, so none is drawn on it afterwards.
    stop()
    sizes.disconnect()
    renderer.dispose()
    ground.replaceChildren()
  }
}

function runCalmly(draw: () => void) {
  const timer = setInterval(draw, CALM_FRAME_MS)
  return () => clearInterval(timer)
}

/**
 * A renderer that throws while being set up becomes undefined, and `runCanvasLight` then only
 * hands back a function that empties the ground.
 */
function rendererFor(canvas: HTMLCanvasElement, mode: CanvasMode) {
  try {
    return makeNightLightRenderer(canvas, mode)
  } catch {
    return undefined
  }
}
