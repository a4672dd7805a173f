/** Draws the clouds; also the orb, flat, where a page has no WebGL. */
import { paintClouds } from './cloudPicture'
import { paintFlatOrb } from './flatOrb'
import { fitCanvas, MOVE_PACE, type NightLightFrame, type Renderer } from './frame'
import { approach, mix, visibleChanges } from './motion'

/** How quickly the light passes from one speaker to the next, in seconds. */
const TURN_PACE = 0.65
const DARK = 0.002

/** The light, the voice, the drift, the height, and the clouds' weights. */
const VISIBLE_STEPS = [0.004, 0.008, 0.02, 0.001, 0.008, 0.008, 0.008, 0.008, 0.008]

export function CloudRenderer(canvas: HTMLCanvasElement): Renderer {
  const page = drawingOn(canvas)
  // Clouds are as soft with a quarter of a sharp screen's pixels, and the phone stays cool over an hour of them.
  const sketch = drawingOn(document.createElement('canvas'))
  let { width, height } = { width: 390, height: 844 }
  let isVisible = visibleChanges(VISIBLE_STEPS)
  let shownTone: NightLightFrame['tone'] | undefined
  let weights = [1, 0, 0, 0, 0]
  let phase = 0
  let centre = 0.45

  function resize() {
    const size = fitCanvas(canvas)
    width = size.width
    height = size.height
    page.setTransform(size.ratio, 0, 0, size.ratio, 0, 0)
    sketch.canvas.width = width
    sketch.canvas.height = height
    isVisible = visibleChanges(VISIBLE_STEPS)
  }

  function move({ dt, env, pulse, activeSlot, isPanelOpen, reducedMotion }: NightLightFrame) {
    const seconds = reducedMotion ? Number.POSITIVE_INFINITY : dt
    if (!reducedMotion) phase += dt * mix(0.22, 0.42 + 0.45 * env, pulse)
    centre = approach(centre, isPanelOpen ? 0.24 : 0.45, seconds, MOVE_PACE)
    weights = weights.map((weight, slot) => approach(weight, slot === activeSlot ? 1 : 0, seconds, TURN_PACE))
  }

  function render(frame: NightLightFrame): boolean {
    move(frame)
    const { mode, tone, gain, env, pulse } = frame
    if (shownTone !== tone) isVisible = visibleChanges(VISIBLE_STEPS)
    if (!isVisible([gain, mix(0.5, env, pulse), phase, centre, ...weights])) return false
    shownTone = tone
    blacken(page, width, height)
    if (gain <= DARK) return true
    if (mode === 'orb') {
      paintFlatOrb({ page, width, height }, frame, centre)
      return true
    }
    blacken(sketch, width, height)
    paintClouds({ page: sketch, width, height }, frame, weights, phase)
    page.drawImage(sketch.canvas, 0, 0, width, height)
    return true
  }

  resize()
  return { canvas, resize, render, dispose: () => {} }
}

function drawingOn(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
  const context = canvas.getContext('2d')
  if (!context) throw new Error('2d context unavailable')
  return context
}

function blacken(page: CanvasRenderingContext2D, width: number, height: number) {
  page.globalCompositeOperation = 'source-over'
  page.fillStyle = '#000'
  page.fillRect(0, 0, width, height)
}
