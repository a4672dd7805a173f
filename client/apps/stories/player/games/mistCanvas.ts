/** A cloud of mist on a canvas, which a finger wipes off. */

import type { Point as Corner } from '../../../../../shared/stories/records'
import { polygonBox } from './geometry'

/** The canvas is read after each stroke, and mist needs no sharpness. */
const LONGEST_PX = 300
const SHORTEST_PX = 8
/** How much of the canvas the soft edge of a cloud takes, of its shorter side. */
const EDGE = 0.14
const SEEN_ALPHA = 60
/** Of the brush. */
const RIM = 0.3
/** A cloud of which less is left is gone. */
const ENOUGH = 0.5

const LILAC = '#cfc5ea'
const WHITE = 'rgb(246 241 252 / 0.72)'
/** A cloud without a shape of its own: centre and radius, in fractions of the canvas. */
const PUFFS = [
  [0.25, 0.62, 0.24],
  [0.5, 0.6, 0.3],
  [0.75, 0.62, 0.24],
  [0.36, 0.4, 0.24],
  [0.63, 0.38, 0.26],
  [0.5, 0.5, 0.3],
] as const

type Place = { clientX: number; clientY: number }
export type Mist = {
  /** Wipes along a way on the screen; true once that was enough. */
  wipe: (way: readonly Place[]) => boolean
}

export function createMist(canvas: HTMLCanvasElement, shape?: readonly Corner[]): Mist {
  const { width, height } = canvas.getBoundingClientRect()
  const scale = Math.min(1, LONGEST_PX / Math.max(width, height, 1))
  canvas.width = Math.max(SHORTEST_PX, Math.round(width * scale))
  canvas.height = Math.max(SHORTEST_PX, Math.round(height * scale))
  const brush = canvas.getContext('2d', { willReadFrequently: true })
  if (brush && shape) drawCloud(brush, shape)
  else if (brush) drawPuffs(brush)

  const first = brush ? countSeen(brush) : 0
  if (brush) {
    brush.globalCompositeOperation = 'destination-out'
    brush.lineCap = 'round'
    brush.lineJoin = 'round'
    brush.lineWidth = Math.max(18, 0.32 * Math.min(canvas.width, canvas.height))
    // What is wiped has a soft rim.
    brush.shadowColor = '#000'
    brush.shadowOffsetX = 0
    brush.shadowBlur = brush.lineWidth * RIM
  }

  return {
    wipe(way) {
      const points = onCanvas(canvas, way)
      if (!isNear(canvas, points, (brush?.lineWidth ?? 0) / 2)) return false
      if (!brush) return true
      brush.beginPath()
      for (const [index, [x, y]] of points.entries()) {
        if (index === 0) brush.moveTo(x, y)
        // A line without any length leaves no dot.
        brush.lineTo(x + 0.01, y)
      }
      brush.stroke()
      return first === 0 || countSeen(brush) < first * ENOUGH
    },
  }
}

function onCanvas(canvas: HTMLCanvasElement, way: readonly Place[]): Corner[] {
  const { left, top, width, height } = canvas.getBoundingClientRect()
  return way.map(({ clientX, clientY }) => [
    ((clientX - left) / (width || 1)) * canvas.width,
    ((clientY - top) / (height || 1)) * canvas.height,
  ])
}

/** A cloud that the finger passes far away from needs no counting. */
function isNear(canvas: HTMLCanvasElement, points: readonly Corner[], reach: number): boolean {
  const [x, y, width, height] = polygonBox(points)
  return (
    x - reach < canvas.width && y - reach < canvas.height && x + width + reach > 0 && y + height + reach > 0
  )
}

function countSeen(brush: CanvasRenderingContext2D): number {
  const { data } = brush.getImageData(0, 0, brush.canvas.width, brush.canvas.height)
  let seen = 0
  for (let alpha = 3; alpha < data.length; alpha += 4) if ((data[alpha] ?? 0) >= SEEN_ALPHA) seen += 1
  return seen
}

function drawCloud(brush: CanvasRenderingContext2D, shape: readonly Corner[]) {
  const { width, height } = brush.canvas
  const edge = EDGE * Math.min(width, height)
  const [left, top, across, down] = polygonBox(shape)
  // The shape itself lies beside the canvas: only its shadow, which is soft all round, falls on it.
  const aside = 3 * width
  brush.beginPath()
  for (const [x, y] of shape) {
    brush.lineTo(
      edge + ((x - left) / (across || 1)) * (width - 2 * edge) - aside,
      edge + ((y - top) / (down || 1)) * (height - 2 * edge),
    )
  }
  brush.shadowBlur = edge
  brush.shadowOffsetX = aside
  for (const colour of [LILAC, LILAC, WHITE]) {
    brush.shadowColor = colour
    brush.fill()
  }
}

function drawPuffs(brush: CanvasRenderingContext2D) {
  const { width, height } = brush.canvas
  for (const [x, y, radius] of PUFFS) {
    // Round on the canvas, whatever its sides.
    const size = radius * Math.min(width, height)
    const puff = brush.createRadialGradient(x * width, y * height, 0, x * width, y * height, size)
    puff.addColorStop(0, '#f4eefb')
    puff.addColorStop(0.72, 'rgb(244 238 251 / 0.95)')
    puff.addColorStop(1, 'rgb(244 238 251 / 0)')
    brush.fillStyle = puff
    brush.fillRect(0, 0, width, height)
  }
}
