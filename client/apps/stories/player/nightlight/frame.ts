/** What a renderer is told for each frame, and what all of them offer. */
import type { LightTone } from './settings'

export type NightLightFrame = {
  mode: 'heroes' | 'orb'
  tone: LightTone
  /** The overall light, 0 to 1; 0 while it is out. */
  gain: number
  /** How loud the voice is, 0 to 1. */
  env: number
  /** How far the voice drives the picture: 0 at rest, 1 while it speaks. */
  pulse: number
  /** The cloud of whoever speaks. */
  activeSlot: number
  slotCount: number
  /** The picture makes room for the panel. */
  isPanelOpen: boolean
  reducedMotion: boolean
  /** Seconds since the frame before. */
  dt: number
}

export type Renderer = {
  canvas: HTMLCanvasElement
  /** Fits the drawing to the canvas's place on the page; the next frame draws it anew. */
  resize: () => void
  /** Answers whether there was anything new to see. */
  render: (frame: NightLightFrame) => boolean
  dispose: () => void
}

/** How quickly the picture makes room, in seconds. */
export const MOVE_PACE = 0.22

const SHARPEST = 2
const SMALLEST_PX = 100

/** Gives the canvas the pixels of its place on the page, and answers that place's size. */
export function fitCanvas(canvas: HTMLCanvasElement) {
  const ratio = Math.min(SHARPEST, devicePixelRatio || 1)
  const width = Math.max(SMALLEST_PX, canvas.clientWidth || innerWidth || 390)
  const height = Math.max(SMALLEST_PX, canvas.clientHeight || innerHeight || 844)
  const [across, down] = [Math.round(width * ratio), Math.round(height * ratio)]
  if (canvas.width !== across) canvas.width = across
  if (canvas.height !== down) canvas.height = down
  return { width, height, ratio }
}
