/** What a child paints with. A colour is `#` and six small hexadecimal digits. */

const RECENT = 8
/**
 * Small letters only, and anchored at both ends, so longer text that merely contains a colour
 * doesn't pass.
 */
const COLOUR = /^#[0-9a-f]{6}$/

export const WHITE = '#ffffff'

// biome-ignore format: one row of the box
export const BASIC_PALETTE = [
  '#e53935', '#fb8c00', '#fdd835', '#7cb342', '#2e7d32', '#00acc1',
  '#1e88e5', '#3949ab', '#8e24aa', '#ec407a', '#8d6e63', '#212121',
]

const HUES = [0, 28, 50, 120, 175, 212, 275, 330]
/** Browns and greys, which no hue gives. */
const EARTHS = ['#000000', '#5f5a66', '#a7a2ad', WHITE, '#5d4037', '#8d6e63', '#c68863', '#f5c6a5']

/**
 * Five lightnesses of eight hues and the eight earths make 48. This runs while the module loads,
 * so hslToHex and hexPair must stay function declarations: as constants further down they wouldn't
 * exist yet.
 */
export const EXTENDED_PALETTE = [
  ...[30, 45, 60, 75, 88].flatMap((lightness) =>
    HUES.map((hue) => hslToHex(hue, hue === 50 ? 95 : 75, lightness)),
  ),
  ...EARTHS,
]

/** The sound ones among the colours that the service names. */
export const soundColours = (colours: unknown): string[] =>
  Array.isArray(colours)
    ? colours.flatMap((colour) => {
        // Capitals are accepted but made small, so that equal colours are equal strings, which
        // pushRecent relies on.
        const small = typeof colour === 'string' ? colour.toLowerCase() : ''
        return COLOUR.test(small) ? small : []
      })
    : []

/** Puts a colour in front of those that were used last. */
export const pushRecent = (recent: readonly string[], colour: string, limit = RECENT): string[] =>
  [colour, ...recent.filter((other) => other !== colour)].slice(0, limit)

/**
 * Takes degrees and two percentages. For 0, 75, 30 the reach is 0.225: red gets 0.525 × 255 = 134,
 * green and blue 0.075 × 255 = 19, which gives #861313.
 */
export function hslToHex(hue: number, saturation: number, lightness: number): string {
  const light = lightness / 100
  // The smaller distance to black or white limits the reach, so a channel stays within 0 to 255 as
  // long as saturation is at most 100.
  const reach = (saturation / 100) * Math.min(light, 1 - light)
  const channel = (offset: number) => {
    const k = (offset + hue / 30) % 12
    return hexPair(Math.round(255 * (light - reach * Math.max(-1, Math.min(k - 3, 9 - k, 1)))))
  }
  return `#${channel(0)}${channel(8)}${channel(4)}`
}

/**
 * Without the padding a value below 16 would give one digit and the colour would be too short.
 */
function hexPair(value: number) {
  return value.toString(16).padStart(2, '0')
}

/**
 * Expects a sound colour: #3949ab gives 57, 73, 171.
 */
export const channelsOf = (colour: string): [red: number, green: number, blue: number] => {
  const bits = Number.parseInt(colour.slice(1), 16)
  return [(bits >> 16) & 255, (bits >> 8) & 255, bits & 255]
}

export const hexToHsl = (colour: string) => hslOf(...channelsOf(colour))

/**
 * Results are rounded to whole numbers, so a red with a trace of blue can give hue 360; hslToHex
 * takes that as 0.
 */
function hslOf(...rgb: [number, number, number]): [hue: number, saturation: number, lightness: number] {
  const [r, g, b] = [rgb[0] / 255, rgb[1] / 255, rgb[2] / 255]
  const most = Math.max(r, g, b)
  const least = Math.min(r, g, b)
  const chroma = most - least
  const light = (most + least) / 2
  // Greys have no hue. Leaving here also keeps the divisions below from dividing by zero, as black
  // and white have no chroma either.
  if (chroma === 0) return [0, 0, Math.round(100 * light)]
  const saturation = chroma / (1 - Math.abs(2 * light - 1))
  const sixth =
    most === r ? ((g - b) / chroma + 6) % 6 : most === g ? (b - r) / chroma + 2 : (r - g) / chroma + 4
  return [Math.round(60 * sixth), Math.round(100 * saturation), Math.round(100 * light)]
}

const PALETTE = 8
const CENTRE_WEIGHT = 4
const OPAQUE = 128
const ALIKE = 70
const TOO_LIGHT = 90
/**
 * Both must hold for a colour to be dropped, so dark greys and black stay.
 */
const GREYISH = { saturation: 18, lightness: 25 }

/** The colours that a picture has most of, made fresh for painting. With a width, its middle counts more. */
export function extractPalette(pixels: Uint8ClampedArray, count = PALETTE, width = 0): string[] {
  const weights = new Map<number, number>()
  const height = width > 0 ? pixels.length / 4 / width : 0
  // The middle half: of 48 places, 12 to 35.
  const isMiddle = (place: number, length: number) => Math.abs((place + 0.5) / length - 0.5) < 0.25
  for (let pixel = 0; pixel < pixels.length / 4; pixel++) {
    const [r = 0, g = 0, b = 0, alpha = 0] = pixels.subarray(4 * pixel, 4 * pixel + 4)
    if (alpha < OPAQUE) continue
    const isCentral =
      width > 0 && isMiddle(pixel % width, width) && isMiddle(Math.floor(pixel / width), height)
    // Sixteen steps a channel, so that near shades are counted together: 200, 30, 30 becomes 12,
    // 1, 1.
    const key = ((r >> 4) << 8) | ((g >> 4) << 4) | (b >> 4)
    weights.set(key, (weights.get(key) ?? 0) + (isCentral ? CENTRE_WEIGHT : 1))
  }

  const taken: [number, number, number][] = []
  const palette: string[] = []
  // Heaviest first; among equals, the one met first in the picture.
  for (const [key] of [...weights].sort(([, one], [, other]) => other - one)) {
    if (palette.length >= count) break
    // Back from the step to its middle: 12 becomes 200, and 1 becomes 24.
    const colour: [number, number, number] = [
      (key >> 8) * 16 + 8,
      ((key >> 4) & 15) * 16 + 8,
      (key & 15) * 16 + 8,
    ]
    const [hue, saturation, lightness] = hslOf(...colour)
    if (lightness > TOO_LIGHT) continue
    if (saturation < GREYISH.saturation && lightness > GREYISH.lightness) continue
    // Compared with the colours as found, not as freshened: 200, 24, 24 and 200, 40, 40 are about
    // 23 apart, so the second is left out.
    const isAlike = taken.some(
      (other) => Math.hypot(...other.map((value, at) => value - (colour[at] ?? 0))) < ALIKE,
    )
    if (isAlike) continue
    taken.push(colour)
    // Livelier, and neither too dark nor too pale to paint with: saturation 79 would become 103.75
    // and is cut to 100, and black comes out with lightness 22.
    palette.push(hslToHex(hue, Math.min(100, 1.25 * saturation + 5), Math.min(78, Math.max(22, lightness))))
  }
  return palette
}

const SAMPLE_PX = 48
const FEWEST = 4

/** The colours to begin a page with, from the small picture it was drawn from. */
export async function pagePalette(thumb: string | null): Promise<string[]> {
  // This is the shared array itself, not a copy, so callers mustn't change it.
  if (!thumb) return BASIC_PALETTE
  try {
    const response = await fetch(thumb)
    const picture = await createImageBitmap(await response.blob())
    const canvas = new OffscreenCanvas(SAMPLE_PX, SAMPLE_PX)
    const context = canvas.getContext('2d', { willReadFrequently: true })
    context?.drawImage(picture, 0, 0, SAMPLE_PX, SAMPLE_PX)
    // Frees the bitmap's memory, so it has to come after the drawing.
    picture.close()
    const pixels = context?.getImageData(0, 0, SAMPLE_PX, SAMPLE_PX).data
    const palette = pixels ? extractPalette(pixels, PALETTE, SAMPLE_PX) : []
    return palette.length >= FEWEST ? palette : BASIC_PALETTE
  } catch {
    return BASIC_PALETTE
  }
}
