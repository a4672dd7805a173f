/** Soft clouds of light, one for each speaker; also the orb, flat, where a page has no WebGL. */
import { fitCanvas, MOVE_PACE, type NightLightFrame, type Renderer } from './frame'
import { approach, clamp, mix, visibleChanges } from './motion'
import type { LightTone } from './settings'

type Colour = readonly [red: number, green: number, blue: number]
type CloudColours = readonly [centre: Colour, edge: Colour]

const CLOUD_COLOURS: Record<LightTone, readonly CloudColours[]> = {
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

const ORB_COLOURS: Record<LightTone, Record<'highlight' | 'warm' | 'mid' | 'rim' | 'deep', Colour>> = {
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

/** Where the clouds hang, in shares of the width and the height. */
const ANCHORS = [
  [0.5, 0.24],
  [0.22, 0.54],
  [0.78, 0.38],
  [0.7, 0.72],
  [0.3, 0.78],
] as const

/** How quickly the light passes from one speaker to the next, in seconds. */
const TURN_PACE = 0.65
const DARK = 0.002

/** The light, the voice, the drift, the height, and the clouds' weights. */
const VISIBLE_STEPS = [0.004, 0.008, 0.02, 0.001, 0.008, 0.008, 0.008, 0.008, 0.008]

export function CloudRenderer(canvas: HTMLCanvasElement): Renderer {
  const context = canvas.getContext('2d')
  if (!context) throw new Error('2d context unavailable')
  const page = context
  let { width, height } = { width: 390, height: 844 }
  let isVisible = visibleChanges(VISIBLE_STEPS)
  let shown: Pick<NightLightFrame, 'mode' | 'tone'> | undefined
  let weights = [1, 0, 0, 0, 0]
  let phase = 0
  let centre = 0.45

  function resize() {
    const size = fitCanvas(canvas)
    page.setTransform(size.ratio, 0, 0, size.ratio, 0, 0)
    width = size.width
    height = size.height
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
    if (shown?.mode !== mode || shown.tone !== tone) isVisible = visibleChanges(VISIBLE_STEPS)
    if (!isVisible([gain, mix(0.5, env, pulse), phase, centre, ...weights])) return false
    shown = { mode, tone }
    page.globalCompositeOperation = 'source-over'
    page.fillStyle = '#000'
    page.fillRect(0, 0, width, height)
    if (gain <= DARK) return true
    if (mode === 'heroes') drawClouds(frame)
    else drawOrb(frame)
    return true
  }

  function drawClouds({ tone, gain, env, pulse, slotCount }: NightLightFrame) {
    const side = Math.min(width, height)
    const strength = mix(0.96, 0.78 + 0.46 * env, pulse)
    page.globalCompositeOperation = 'screen'
    for (const [slot, [across, down]] of ANCHORS.slice(0, clamp(slotCount, 2, 5)).entries()) {
      const weight = weights[slot] ?? 0
      const colours = CLOUD_COLOURS[tone][slot]
      if (!colours) continue
      const alpha = (0.2 + 0.72 * weight * strength) * gain
      const size = side * (0.92 + weight * mix(0.28, 0.24 + 0.24 * env, pulse))
      for (const blob of [0, 1, 2]) {
        const own = 2.1 * slot + 2.3 * blob
        const swayX = Math.sin(phase * (0.65 + 0.18 * blob) + own) * (0.08 + 0.028 * blob)
        const swayY = Math.cos(phase * (0.55 + 0.16 * blob) + 1.3 * own) * (0.09 + 0.028 * blob)
        drawBlob(
          [across * width + swayX * side, down * height + swayY * side],
          [size * (0.56 - 0.065 * blob), size * (0.62 - 0.055 * blob)],
          colours,
          alpha * (blob === 0 ? 0.66 : 0.44),
        )
      }
    }
  }

  function drawBlob(
    [x, y]: [number, number],
    [across, down]: [number, number],
    [centreColour, edgeColour]: CloudColours,
    alpha: number,
  ) {
    if (alpha <= 0.004 || across <= 0 || down <= 0) return
    page.save()
    page.translate(x, y)
    page.scale(1, down / across)
    const light = page.createRadialGradient(0, 0, 0, 0, 0, across)
    light.addColorStop(0, rgba(centreColour, 0.92 * alpha))
    light.addColorStop(0.28, rgba(centreColour, 0.58 * alpha))
    light.addColorStop(0.58, rgba(edgeColour, 0.26 * alpha))
    light.addColorStop(0.82, rgba(edgeColour, 0.07 * alpha))
    light.addColorStop(1, rgba(edgeColour, 0))
    fillCircle(0, 0, across, light)
    page.restore()
  }

  function drawOrb({ tone, gain, env, pulse, isPanelOpen }: NightLightFrame) {
    const { highlight, warm, mid, rim, deep } = ORB_COLOURS[tone]
    const [x, y] = [width / 2, centre * height]
    const radius =
      Math.min(width, height) * (isPanelOpen ? 0.18 : 0.245) * mix(0.99, 0.95 + 0.11 * env, pulse)

    const halo = page.createRadialGradient(x, y, 0.5 * radius, x, y, 2.5 * radius)
    halo.addColorStop(0, rgba(warm, mix(0.3, 0.32 + 0.22 * env, pulse) * gain))
    halo.addColorStop(0.45, rgba(mid, 0.11 * gain))
    halo.addColorStop(1, rgba(deep, 0))
    fillCircle(x, y, 2.5 * radius, halo)

    const ball = page.createRadialGradient(x - 0.22 * radius, y - 0.28 * radius, 0.06 * radius, x, y, radius)
    ball.addColorStop(0, rgba(highlight, 0.96 * gain))
    ball.addColorStop(0.42, rgba(warm, 0.88 * gain))
    ball.addColorStop(0.78, rgba(mid, 0.76 * gain))
    ball.addColorStop(0.95, rgba(rim, 0.64 * gain))
    ball.addColorStop(1, rgba(rim, 0))
    fillCircle(x, y, radius, ball)
  }

  function fillCircle(x: number, y: number, radius: number, colour: CanvasGradient) {
    page.beginPath()
    page.arc(x, y, radius, 0, 2 * Math.PI)
    page.fillStyle = colour
    page.fill()
  }

  resize()
  return { canvas, resize, render, dispose: () => {} }
}

const rgba = ([red, green, blue]: Colour, alpha: number) =>
  `rgba(${red}, ${green}, ${blue}, ${clamp(alpha, 0, 1).toFixed(3)})`
