/**
 * What a child has painted: a canvas, and beside it a copy of its pixels. Reading a large canvas back takes longer than
 * a finger waits, so a fill changes the copy and draws it, and a stroke is read once it has ended.
 */

import { channelsOf, WHITE } from './colours'
import { type Box, cutPatch, putPatch, type Raster, type UndoPatch } from './pixels'
import type { RegionMap } from './regions'

const MOST_UNDO = 30
const SHOWN_AHEAD = 6

export type PaintLayer = Raster & {
  canvas: HTMLCanvasElement
  context: CanvasRenderingContext2D
  image: ImageData
  /** The newest last. */
  undo: UndoPatch[]
}

let spare: PaintLayer | undefined

/** Makes a layer ahead of need: so much memory isn't had in the time of a tap. */
export function prepareLayer(w: number, h: number) {
  if (spare?.w === w && spare.h === h) return
  takeSpare()
  spare = createLayer(w, h)
  void show(spare, SHOWN_AHEAD)
}

/** A browser gets the memory to show a canvas anew for each of its first pictures: that is done while nobody waits. */
async function show(layer: PaintLayer, times: number) {
  const { canvas, context } = layer
  canvas.style.cssText = 'position: fixed; inset: 0 auto auto 0; width: 1px; height: 1px; opacity: 0.01'
  document.body.append(canvas)
  for (let time = 0; time < times && layer === spare; time++) {
    context.fillRect(0, 0, 1, 1)
    await new Promise(requestAnimationFrame)
  }
  if (layer === spare) hide(layer)
}

function hide({ canvas }: PaintLayer) {
  canvas.remove()
  canvas.style.cssText = ''
}

/** From here on the layer is the caller's, and stands nowhere in the page. */
function takeSpare(): PaintLayer | undefined {
  const layer = spare
  spare = undefined
  if (layer) hide(layer)
  return layer
}

export const dropPreparedLayer = () => void takeSpare()

export function takeLayer(w: number, h: number): PaintLayer {
  const ready = takeSpare()
  return ready?.w === w && ready.h === h ? ready : createLayer(w, h)
}

export function createLayer(w: number, h: number): PaintLayer {
  const { canvas, context } = paper(w, h, true)
  const image = new ImageData(w, h)
  const pixels = new Uint32Array(image.data.buffer)
  pixels.fill(packed(WHITE))
  return { w, h, canvas, context, image, pixels, undo: [] }
}

/** White paper to draw on. */
export function paper(w: number, h: number, isReadOften = false) {
  const canvas = document.createElement('canvas')
  canvas.width = w
  canvas.height = h
  const context = canvas.getContext('2d', { willReadFrequently: isReadOften })
  if (!context) throw new Error('canvas')
  context.fillStyle = WHITE
  context.fillRect(0, 0, w, h)
  return { canvas, context }
}

/** A colour as one pixel of a raster holds it. */
const packed = (colour: string) => {
  const [r, g, b] = channelsOf(colour)
  return new Uint32Array(new Uint8ClampedArray([r, g, b, 255]).buffer)[0] ?? 0
}

/** Shows the copy's pixels of this box on the canvas. */
export const drawBox = ({ context, image }: PaintLayer, { x, y, w, h }: Box) =>
  context.putImageData(image, 0, 0, x, y, w, h)

/** Takes what was drawn on the canvas over into the copy. */
export function readBox(layer: PaintLayer, { x, y, w, h }: Box) {
  const drawn = new Uint32Array(layer.context.getImageData(x, y, w, h).data.buffer)
  for (let row = 0; row < h; row++) {
    layer.pixels.set(drawn.subarray(row * w, (row + 1) * w), (y + row) * layer.w + x)
  }
}

/** Paints one region. Answers what puts back the old pixels. */
export function fillRegion(layer: PaintLayer, regions: RegionMap, region: number, colour: string): UndoPatch {
  const box = boxOf(regions, region)
  const patch = cutPatch(layer, box)
  paintRegion(layer.pixels, regions, region, packed(colour))
  drawBox(layer, box)
  return patch
}

export function boxOf({ box }: RegionMap, region: number): Box {
  const [left = 0, top = 0, right = 0, bottom = 0] = box.subarray(4 * region, 4 * region + 4)
  return { x: left, y: top, w: right - left + 1, h: bottom - top + 1 }
}

function paintRegion(pixels: Uint32Array, { px, start }: RegionMap, region: number, colour: number) {
  const end = start[region + 1] ?? 0
  for (let at = start[region] ?? 0; at < end; at++) pixels[px[at] ?? 0] = colour
}

export function pushUndo({ undo }: PaintLayer, patch: UndoPatch) {
  undo.push(patch)
  if (undo.length > MOST_UNDO) undo.shift()
}

/** Takes back the newest change; false when there is none. */
export function undoLast(layer: PaintLayer): boolean {
  const patch = layer.undo.pop()
  if (!patch) return false
  putPatch(layer, patch)
  drawBox(layer, patch)
  return true
}
