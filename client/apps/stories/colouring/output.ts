/** A page on its way out of the app: printed on paper, or shared as a picture. */

import { Capacitor } from '@capacitor/core'
import { isNative } from '../../../core/platform/app'
import { canPrint, Print } from '../../../core/platform/native/print'
import { saveOrShare, toBase64 } from '../../../core/storage/files'
import { type PaintLayer, paper } from './layer'
import { writePdf } from './pdf'
import type { Box } from './pixels'
import type { LoadedSheet } from './sheet'

const A4_MM = [210, 297] as const
const LETTER_MM = [215.9, 279.4] as const
const LETTER_COUNTRIES = /-(US|CA|MX|PH|CL|CO|VE|GT|PR)$/i
const DOTS_PER_MM = 300 / 25.4
const PRINT_QUALITY = 0.96
const PICTURE_QUALITY = 0.92

type Sheet = Pick<LoadedSheet, 'sheet' | 'nw' | 'nh'>

/** Whether there is any way out; an old shell may have none. */
export const outputAvailable = () => !isNative() || canPrint() || Capacitor.isPluginAvailable('Share')

/** The paper that people use where this language is spoken, in millimetres. */
export function paperSize(language: string, isLying: boolean): [width: number, height: number] {
  const [short, long] = LETTER_COUNTRIES.test(language) ? LETTER_MM : A4_MM
  return isLying ? [long, short] : [short, long]
}

// Both fail, and open nothing, when the signal is aborted by the time their file is made.

/** Prints the page, blank without a layer. */
export async function printPage(
  sheet: Sheet,
  title: string,
  signal: AbortSignal,
  layer?: PaintLayer,
): Promise<void> {
  const mm = paperSize(navigator.language, sheet.nw > sheet.nh)
  const px: [number, number] = [Math.round(mm[0] * DOTS_PER_MM), Math.round(mm[1] * DOTS_PER_MM)]
  const { canvas, context } = paper(...px)
  const scale = Math.min(px[0] / sheet.nw, px[1] / sheet.nh)
  const [w, h] = [sheet.nw * scale, sheet.nh * scale]
  const place = { x: (px[0] - w) / 2, y: (px[1] - h) / 2, w, h }
  if (layer) context.drawImage(layer.canvas, place.x, place.y, w, h)
  drawLines(context, sheet.sheet, place)

  const jpeg = new Uint8Array(await (await canvasToBlob(canvas, 'image/jpeg', PRINT_QUALITY)).arrayBuffer())
  const pieces: Uint8Array<ArrayBuffer>[] = []
  const geometry = { px, mm, trim: [0, 0], bleed: [0, 0] } satisfies Parameters<typeof writePdf>[2]
  for await (const piece of writePdf(1, async () => jpeg, geometry, title)) pieces.push(piece)
  const pdf = new Blob(pieces, { type: 'application/pdf' })

  signal.throwIfAborted()
  const name = safeFileName(title)
  if (isNative() && canPrint()) {
    const { done } = await Print.print({ pdf: await toBase64(pdf), name })
    if (done) return
  }
  await saveOrShare(pdf, `${name}.pdf`)
}

/** Hands the coloured page on as a picture; false when the family changed its mind. */
export async function sharePicture(
  sheet: Sheet,
  title: string,
  signal: AbortSignal,
  layer: PaintLayer,
): Promise<boolean> {
  const picture = await canvasToBlob(composePicture(sheet, layer), 'image/jpeg', PICTURE_QUALITY)
  signal.throwIfAborted()
  return saveOrShare(picture, `${safeFileName(title)}.jpg`)
}

/** The coloured page in its full size. */
function composePicture({ sheet, nw, nh }: Sheet, layer: PaintLayer): HTMLCanvasElement {
  const { canvas, context } = paper(nw, nh)
  context.drawImage(layer.canvas, 0, 0, nw, nh)
  drawLines(context, sheet, { x: 0, y: 0, w: nw, h: nh })
  return canvas
}

/** Lays the line art over the paint, as the screen does. */
export function drawLines(context: CanvasRenderingContext2D, lines: CanvasImageSource, { x, y, w, h }: Box) {
  context.globalCompositeOperation = 'multiply'
  context.drawImage(lines, x, y, w, h)
  context.globalCompositeOperation = 'source-over'
}

/** A name that every system takes. */
export const safeFileName = (title: string) => title.replace(/[\\/:*?"<>|]+/g, ' ').trim() || 'coloring'

export function canvasToBlob(canvas: HTMLCanvasElement, type: string, quality?: number): Promise<Blob> {
  return new Promise((resolve, reject) => {
    canvas.toBlob((blob) => (blob ? resolve(blob) : reject(new Error('canvas'))), type, quality)
  })
}
