/**
 * A picture of light without any edge. It is worked out small and in finer steps than a display has, and spread over
 * the screen: a sixteenth of the work, and no rings in the dark.
 */

import { fitCanvas, type Size } from './frame'

/** Pixels worked out for each layout px, in both directions. */
const PIXELS_IN_PX = 0.25

const STEPS = 256

/** Red, green and blue light, 0 to 1 each. */
export type Light = readonly [red: number, green: number, blue: number]
/** The light of a glow from its middle to its rim, by the square of the distance: a root for every pixel would cost more. */
export type Glow = Float32Array

/** `lightAt` answers for distances from 0, the middle, to 1, the rim. */
export function glowOf(lightAt: (distance: number) => Light): Glow {
  const glow = new Float32Array(3 * (STEPS + 1))
  for (let step = 0; step <= STEPS; step++) glow.set(lightAt(Math.sqrt(step / STEPS)), 3 * step)
  return glow
}

export type SoftPicture = ReturnType<typeof softPicture>

export function softPicture(canvas: HTMLCanvasElement) {
  const context = canvas.getContext('2d', { alpha: false })
  if (!context) throw new Error('2d context unavailable')
  const page = context
  let picture = new ImageData(1, 1)
  /** What is still dark of each colour of each pixel. */
  let dark = new Float32Array(3)
  let grain = new Float32Array(1)

  return {
    /** Answers how much room there is, in layout px. */
    resize(): Size {
      const place = fitCanvas(canvas, PIXELS_IN_PX)
      picture = new ImageData(canvas.width, canvas.height)
      picture.data.fill(255)
      dark = new Float32Array(3 * canvas.width * canvas.height).fill(1)
      grain = grainOf(canvas)
      return place
    },

    /** Adds a glow of this strength; places and sizes are layout px. */
    shine(
      glow: Glow,
      strength: number,
      [left, top]: readonly [number, number],
      [across, down]: readonly [number, number],
    ) {
      const { width, height } = picture
      // Counted from the middle of the first pixel.
      const [x, y] = [left * PIXELS_IN_PX - 0.5, top * PIXELS_IN_PX - 0.5]
      const [radiusX, radiusY] = [across * PIXELS_IN_PX, down * PIXELS_IN_PX]
      const last = Math.min(height - 1, Math.floor(y + radiusY))
      for (let row = Math.max(0, Math.ceil(y - radiusY)); row <= last; row++) {
        const awayY = ((row - y) / radiusY) ** 2
        const reach = radiusX * Math.sqrt(1 - awayY)
        const end = Math.min(width - 1, Math.floor(x + reach))
        for (let column = Math.max(0, Math.ceil(x - reach)); column <= end; column++) {
          const awayX = (column - x) / radiusX
          const step = 3 * Math.floor(STEPS * (awayX * awayX + awayY))
          const pixel = 3 * (row * width + column)
          dark[pixel] = (dark[pixel] ?? 1) * (1 - strength * (glow[step] ?? 0))
          dark[pixel + 1] = (dark[pixel + 1] ?? 1) * (1 - strength * (glow[step + 1] ?? 0))
          dark[pixel + 2] = (dark[pixel + 2] ?? 1) * (1 - strength * (glow[step + 2] ?? 0))
        }
      }
    },

    /** Puts what has been added on the screen, and begins anew in the dark. */
    show() {
      for (let pixel = 0; pixel < grain.length; pixel++) {
        for (let colour = 0; colour < 3; colour++) {
          const light = 1 - (dark[3 * pixel + colour] ?? 1)
          picture.data[4 * pixel + colour] = Math.floor(255 * light + (grain[pixel] ?? 0))
        }
      }
      dark.fill(1)
      page.putImageData(picture, 0, 0)
    },
  }
}

/** Less than one step of colour, scattered: without it a dark glow falls into rings. */
function grainOf({ width, height }: Size) {
  return Float32Array.from({ length: width * height }, (_, pixel) => {
    const [column, row] = [pixel % width, Math.floor(pixel / width)]
    return (52.9829189 * ((0.06711056 * column + 0.00583715 * row) % 1)) % 1
  })
}
