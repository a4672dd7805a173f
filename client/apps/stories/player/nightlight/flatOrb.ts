/** The orb for pages that have no WebGL: a flat picture of it. */

import { clamp } from '../../../../core/platform/numbers'
import type { LightTone } from '../../light/look'
import { fitCanvas, type NightLightFrame, type Renderer } from './frame'
import { mix, visibleChanges } from './motion'
import { orbMover } from './orbPlace'

type Colour = readonly [red: number, green: number, blue: number]

const COLOURS: Record<LightTone, Record<'highlight' | 'warm' | 'mid' | 'rim' | 'deep', Colour>> = {
  warm: {
    highlight: [255, 245, 220],
    warm: [255, 184, 86],
    mid: [234, 98, 46],
    rim: [224, 158, 250],
    deep: [30, 10, 18],
  },
  red: {
    highlight: [255, 194, 164],
    warm: [250, 68, 38],
    mid: [184, 22, 16],
    rim: [255, 108, 62],
    deep: [22, 4, 4],
  },
}

/** The light, the voice, the tone, the height and the size. */
const VISIBLE_STEPS = [0.004, 0.012, 1, 0.001, 0.001]

/**
 * Throws if the canvas gives no 2D context, so a caller must be ready to go without a picture.
 */
export function FlatOrbRenderer(canvas: HTMLCanvasElement): Renderer {
  const context = canvas.getContext('2d', { alpha: false })
  if (!context) throw new Error('2d context unavailable')
  // TypeScript doesn't carry the null check above into the hoisted `render`; this constant has the
  // narrowed type.
  const page = context
  let isVisible = visibleChanges(VISIBLE_STEPS)
  const move = orbMover()

  function resize() {
    // With one pixel for each layout px, `render` can take its measures from the canvas itself.
    // The new check makes the next frame count as visible, since a changed size empties the
    // canvas.
    fitCanvas(canvas, 1)
    isVisible = visibleChanges(VISIBLE_STEPS)
  }

  function render(frame: NightLightFrame): boolean {
    const { tone, gain, env, pulse } = frame
    // The orb is moved before the check, because its new height and size are among the values
    // compared.
    const place = move(frame, canvas)
    if (!isVisible([gain, env * pulse, tone === 'red' ? 1 : 0, place.top, place.radius])) return false
    const { width, height } = canvas
    const [x, y] = [width / 2, place.top * height]
    // On a 390 by 844 canvas with `place.radius` 0.3, the orb at rest measures 390 * 0.96 * 0.3 *
    // 0.99, about 111 px; the loudest voice at full pulse makes it about 119.
    const radius = Math.min(width, height) * 0.96 * place.radius * mix(0.99, 0.95 + 0.11 * env, pulse)
    const { highlight, warm, mid, rim, deep } = COLOURS[tone]
    page.fillStyle = '#000'
    // The gradients are translucent, so without the black fill each frame would add to the one
    // before.
    page.fillRect(0, 0, width, height)

    // The halo starts at half the ball's radius, so light lies behind the ball's fading edge and
    // leaves no dark ring.
    const halo = page.createRadialGradient(x, y, 0.5 * radius, x, y, 2.5 * radius)
    halo.addColorStop(0, rgba(warm, mix(0.3, 0.32 + 0.22 * env, pulse) * gain))
    halo.addColorStop(0.45, rgba(mid, 0.11 * gain))
    halo.addColorStop(1, rgba(deep, 0))
    fillCircle(page, [x, y], 2.5 * radius, halo)

    const [shineX, shineY] = [x - 0.22 * radius, y - 0.28 * radius]
    const ball = page.createRadialGradient(shineX, shineY, 0.06 * radius, x, y, radius)
    ball.addColorStop(0, rgba(highlight, 0.96 * gain))
    ball.addColorStop(0.42, rgba(warm, 0.88 * gain))
    ball.addColorStop(0.78, rgba(mid, 0.76 * gain))
    ball.addColorStop(0.95, rgba(rim, 0.64 * gain))
    ball.addColorStop(1, rgba(rim, 0))
    fillCircle(page, [x, y], radius, ball)
    return true
  }

  // Sizes the canvas before the first frame, which reads its width and height.
  resize()
  return { canvas, resize, render, dispose: () => {} }
}

const rgba = ([red, green, blue]: Colour, alpha: number) =>
  `rgba(${red}, ${green}, ${blue}, ${clamp(alpha, 0, 1).toFixed(3)})`

function fillCircle(
  page: CanvasRenderingContext2D,
  [x, y]: readonly [number, number],
  radius: number,
  colour: CanvasGradient,
) {
  // Drops the circle drawn before, which would otherwise be filled again.
  page.beginPath()
  page.arc(x, y, radius, 0, 2 * Math.PI)
  page.fillStyle = colour
  page.fill()
}
