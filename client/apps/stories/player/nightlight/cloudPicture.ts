/** Soft clouds of light that hang in the dark, one for each speaker. */

import { clamp } from '../../../../core/platform/numbers'
import type { LightTone } from '../../light/look'
import type { NightLightFrame, Size } from './frame'
import { mix } from './motion'
import { type Glow, glowOf, type SoftPicture } from './soft'

/** Of 255. */
type Colour = readonly [red: number, green: number, blue: number]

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

/** How a cloud thins out: the distance from its middle, the share of the edge's colour, and how much light is left. */
const THINNING = [
  [0, 0, 0.92],
  [0.28, 0, 0.58],
  [0.58, 1, 0.26],
  [0.82, 1, 0.07],
  [1, 1, 0],
] as const

const GLOWS: Record<LightTone, readonly Glow[]> = {
  warm: COLOURS.warm.map(cloudGlow),
  red: COLOURS.red.map(cloudGlow),
}

/** Where the clouds hang, in shares of the width and the height. */
const ANCHORS = [
  [0.5, 0.24],
  [0.22, 0.54],
  [0.78, 0.38],
  [0.7, 0.72],
  [0.3, 0.78],
] as const

/** `weights` tell how far each cloud is lit; `phase` is how far they have drifted. */
export function paintClouds(
  picture: SoftPicture,
  { width, height }: Size,
  { tone, gain, env, pulse, slotCount }: NightLightFrame,
  weights: readonly number[],
  phase: number,
) {
  const side = Math.min(width, height)
  const strength = mix(0.96, 0.78 + 0.46 * env, pulse)
  for (const [slot, [across, down]] of ANCHORS.slice(0, clamp(slotCount, 2, 5)).entries()) {
    const weight = weights[slot] ?? 0
    const glow = GLOWS[tone][slot]
    if (!glow) continue
    const light = (0.2 + 0.72 * weight * strength) * gain
    const size = side * (0.92 + weight * mix(0.28, 0.24 + 0.24 * env, pulse))
    for (const blob of [0, 1, 2]) {
      const own = 2.1 * slot + 2.3 * blob
      const swayX = Math.sin(phase * (0.65 + 0.18 * blob) + own) * (0.08 + 0.028 * blob)
      const swayY = Math.cos(phase * (0.55 + 0.16 * blob) + 1.3 * own) * (0.09 + 0.028 * blob)
      picture.shine(
        glow,
        light * (blob === 0 ? 0.66 : 0.44),
        [across * width + swayX * side, down * height + swayY * side],
        [size * (0.56 - 0.065 * blob), size * (0.62 - 0.055 * blob)],
      )
    }
  }
}

function cloudGlow([centre, edge]: CloudColours): Glow {
  return glowOf((distance) => {
    const after = Math.max(
      1,
      THINNING.findIndex(([at]) => at >= distance),
    )
    const [from, to] = [THINNING[after - 1], THINNING[after]]
    if (!from || !to) return [0, 0, 0]
    const part = (distance - from[0]) / (to[0] - from[0])
    const light = mix(from[2], to[2], part) / 255
    const toEdge = mix(from[1], to[1], part)
    return [
      mix(centre[0], edge[0], toEdge) * light,
      mix(centre[1], edge[1], toEdge) * light,
      mix(centre[2], edge[2], toEdge) * light,
    ]
  })
}
