/** Soft clouds of light that hang in the dark, one for each speaker. */
import type { NightLightFrame } from './frame'
import { clamp, mix } from './motion'
import { type Colour, fillCircle, type Paper, rgba } from './paint'
import type { LightTone } from './settings'

type CloudColours = readonly [centre: Colour, edge: Colour]

const COLOURS: Record<LightTone, readonly CloudColours[]> = {
  warm: [
    [
      [248, 184, 92],
      [212, 118, 36],
    ],
    [
      [245, 128, 86],
      [198, 66, 36],
    ],
    [
      [184, 140, 236],
      [110, 74, 168],
    ],
    [
      [236, 126, 158],
      [164, 58, 96],
    ],
    [
      [204, 184, 102],
      [128, 112, 46],
    ],
  ],
  red: [
    [
      [255, 114, 76],
      [198, 42, 20],
    ],
    [
      [255, 80, 58],
      [176, 26, 18],
    ],
    [
      [218, 56, 72],
      [128, 20, 36],
    ],
    [
      [244, 134, 72],
      [174, 62, 22],
    ],
    [
      [232, 72, 46],
      [148, 24, 16],
    ],
  ],
}

/** Where the clouds hang, in shares of the width and the height. */
const ANCHORS = [
  [0.5, 0.24],
  [0.22, 0.54],
  [0.78, 0.38],
  [0.7, 0.72],
  [0.3, 0.78],
] as const

const INVISIBLE = 0.004

/** `weights` tell how far each cloud is lit; `phase` is how far they have drifted. */
export function paintClouds(
  { page, width, height }: Paper,
  { tone, gain, env, pulse, slotCount }: NightLightFrame,
  weights: readonly number[],
  phase: number,
) {
  const side = Math.min(width, height)
  const strength = mix(0.96, 0.78 + 0.46 * env, pulse)
  page.globalCompositeOperation = 'screen'
  for (const [slot, [across, down]] of ANCHORS.slice(0, clamp(slotCount, 2, 5)).entries()) {
    const weight = weights[slot] ?? 0
    const colours = COLOURS[tone][slot]
    if (!colours) continue
    const alpha = (0.2 + 0.72 * weight * strength) * gain
    const size = side * (0.92 + weight * mix(0.28, 0.24 + 0.24 * env, pulse))
    for (const blob of [0, 1, 2]) {
      const own = 2.1 * slot + 2.3 * blob
      const swayX = Math.sin(phase * (0.65 + 0.18 * blob) + own) * (0.08 + 0.028 * blob)
      const swayY = Math.cos(phase * (0.55 + 0.16 * blob) + 1.3 * own) * (0.09 + 0.028 * blob)
      drawBlob(
        page,
        [across * width + swayX * side, down * height + swayY * side],
        [size * (0.56 - 0.065 * blob), size * (0.62 - 0.055 * blob)],
        colours,
        alpha * (blob === 0 ? 0.66 : 0.44),
      )
    }
  }
}

function drawBlob(
  page: CanvasRenderingContext2D,
  [x, y]: readonly [number, number],
  [across, down]: readonly [number, number],
  [centre, edge]: CloudColours,
  alpha: number,
) {
  if (alpha <= INVISIBLE || across <= 0 || down <= 0) return
  page.save()
  page.translate(x, y)
  page.scale(1, down / across)
  const light = page.createRadialGradient(0, 0, 0, 0, 0, across)
  light.addColorStop(0, rgba(centre, 0.92 * alpha))
  light.addColorStop(0.28, rgba(centre, 0.58 * alpha))
  light.addColorStop(0.58, rgba(edge, 0.26 * alpha))
  light.addColorStop(0.82, rgba(edge, 0.07 * alpha))
  light.addColorStop(1, rgba(edge, 0))
  fillCircle(page, [0, 0], across, light)
  page.restore()
}
