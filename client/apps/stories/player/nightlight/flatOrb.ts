/** The orb for pages that have no WebGL. */
import type { NightLightFrame } from './frame'
import { mix } from './motion'
import { type Colour, fillCircle, type Paper, rgba } from './paint'
import type { LightTone } from './settings'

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

/** `centre` is the share of the height above the middle of the ball. */
export function paintFlatOrb({ page, width, height }: Paper, frame: NightLightFrame, centre: number) {
  const { tone, gain, env, pulse, isPanelOpen } = frame
  const { highlight, warm, mid, rim, deep } = COLOURS[tone]
  const [x, y] = [width / 2, centre * height]
  const size = Math.min(width, height) * (isPanelOpen ? 0.18 : 0.245)
  const radius = size * mix(0.99, 0.95 + 0.11 * env, pulse)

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
}
