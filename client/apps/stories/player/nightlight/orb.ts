/** A glowing ball whose skin ripples slowly, drawn by WebGL. */

import { fitCanvas, type NightLightFrame, type Renderer } from './frame'
import { mix, visibleChanges } from './motion'
import { orbMover } from './orbPlace'
import { orbStage } from './orbStage'

/** Pixels in a layout px, at most: the rim of a glowing ball is sharp enough with them. */
const SHARPEST = 1.5

/** The smallest changes that can be seen: of the height, the radius, the phase, the voice, its share, the tone and the light. */
const VISIBLE_STEPS = [0.0008, 0.0008, 0.03, 0.012, 0.012, 1, 0.004]

/** Fails where there is no WebGL, or one that can't take the drawing. */
export function OrbRenderer(canvas: HTMLCanvasElement): Renderer {
  // The drawing smooths its own rim, and is light work for any chip.
  const context = canvas.getContext('webgl', {
    alpha: false,
    antialias: false,
    depth: false,
    powerPreference: 'low-power',
  })
  if (!context) throw new Error('webgl unavailable')
  const gl = context
  let stage = orbStage(gl)
  let isVisible = visibleChanges(VISIBLE_STEPS)
  const move = orbMover()
  let phase = 1.6

  function resize() {
    fitCanvas(canvas, Math.min(SHARPEST, devicePixelRatio || 1))
    gl.viewport(0, 0, canvas.width, canvas.height)
    isVisible = visibleChanges(VISIBLE_STEPS)
  }

  function render(frame: NightLightFrame): boolean {
    if (gl.isContextLost()) return false
    const { tone, gain, env, pulse, reducedMotion, dt } = frame
    const { top, radius } = move(frame, canvas)
    if (!reducedMotion) phase += dt * mix(0.26, 0.55 + 1.35 * env, pulse)
    const numbers = [1 - top, radius, phase, env, pulse, tone === 'red' ? 1 : 0, gain]
    if (!isVisible(numbers)) return false
    stage.draw(numbers)
    return true
  }

  // A phone takes the drawing away while the app is in the background.
  const lost = (event: Event) => event.preventDefault()
  const restored = () => {
    stage = orbStage(gl)
    resize()
  }
  canvas.addEventListener('webglcontextlost', lost)
  canvas.addEventListener('webglcontextrestored', restored)

  resize()
  return {
    canvas,
    resize,
    render,
    dispose() {
      canvas.removeEventListener('webglcontextlost', lost)
      canvas.removeEventListener('webglcontextrestored', restored)
      stage.clear()
    },
  }
}
