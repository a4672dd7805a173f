/** What a renderer is told for each frame, and what all of them offer. */

import type { LightTone } from '../../light/look'

/** The pictures that are drawn on a canvas. */
export type CanvasMode = 'heroes' | 'orb'

export type NightLightFrame = {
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
  /** The share of the height that the panel leaves free; 1 without a panel. */
  room: number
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

/** In layout px. */
export type Size = { width: number; height: number }

const SMALLEST_PX = 100

/** Gives the canvas so many pixels for each layout px of its place on the page, and answers that place's size. */
export function fitCanvas(canvas: HTMLCanvasElement, pixelsInPx: number): Size {
  const width = Math.max(SMALLEST_PX, canvas.clientWidth || innerWidth || 390)
  const height = Math.max(SMALLEST_PX, canvas.clientHeight || innerHeight || 844)
  const [across, down] = [Math.round(width * pixelsInPx), Math.round(height * pixelsInPx)]
  if (canvas.width !== across) canvas.width = across
  if (canvas.height !== down) canvas.height = down
  return { width, height }
}
