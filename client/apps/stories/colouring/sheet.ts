/** The line art of a page, ready to be painted. */

import { fetchPageBlob } from './pages'
import { findRegions, type ReadRows, type RegionMap } from './regions'

const SHEET_MAX_SIDE = 1536
const STRIP_ROWS = 96
/** So long may the page stand still. */
const SLICE_MS = 8

export type LoadedSheet = {
  /** As the service sent it. */
  blob: Blob
  /** A local address of the line art. */
  url: string
  sheet: ImageBitmap | HTMLImageElement
  /** The size of the picture. */
  nw: number
  nh: number
  /** The size in which it is painted. */
  w: number
  h: number
  regions: RegionMap
}

/** With a blob, nothing is asked of the service. */
export async function loadSheet(page: string, kept?: Blob, signal?: AbortSignal): Promise<LoadedSheet> {
  const blob = kept ?? (await fetchPageBlob(page))
  signal?.throwIfAborted()
  const url = URL.createObjectURL(blob)
  const picture = await decodeSheet(blob, url)
  const { sheet, nw, nh } = picture
  const { w, h } = workingSize(nw, nh)
  try {
    const regions = await inSlices(findRegions(rowsOf(sheet, w, h), w, h), signal)
    return { ...picture, blob, url, w, h, regions }
  } catch (error) {
    closeSheet({ url, sheet })
    throw error
  }
}

export function closeSheet({ url, sheet }: Pick<LoadedSheet, 'url' | 'sheet'>) {
  URL.revokeObjectURL(url)
  if (sheet instanceof ImageBitmap) sheet.close()
}

/** The largest size that phones can paint in. */
export function workingSize(nw: number, nh: number) {
  const scale = Math.min(1, SHEET_MAX_SIDE / Math.max(nw, nh))
  return { w: Math.round(nw * scale), h: Math.round(nh * scale) }
}

/** Frees the address when the picture can't be read. */
export async function decodeSheet(
  blob: Blob,
  url: string,
): Promise<Pick<LoadedSheet, 'sheet' | 'nw' | 'nh'>> {
  try {
    if (blob.type.includes('svg') || typeof createImageBitmap === 'undefined') return await decodeLines(url)
    const sheet = await createImageBitmap(blob)
    return { sheet, nw: sheet.width, nh: sheet.height }
  } catch (error) {
    URL.revokeObjectURL(url)
    throw error
  }
}

function decodeLines(url: string): Promise<Pick<LoadedSheet, 'sheet' | 'nw' | 'nh'>> {
  return new Promise((resolve, reject) => {
    const sheet = new Image()
    sheet.onload = () =>
      resolve({ sheet, nw: sheet.naturalWidth || SHEET_MAX_SIDE, nh: sheet.naturalHeight || SHEET_MAX_SIDE })
    sheet.onerror = () => reject(new Error('coloring svg'))
    sheet.src = url
  })
}

/** Draws the page in strips: all of it at once would hold up a finger. */
function rowsOf(sheet: LoadedSheet['sheet'], w: number, h: number): ReadRows {
  const canvas = new OffscreenCanvas(w, STRIP_ROWS)
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) throw new Error('canvas')
  let strip: Uint8ClampedArray = new Uint8ClampedArray()
  let from = 0
  let to = 0
  return (top, rows) => {
    if (top < from || top + rows > to) {
      from = top
      to = Math.min(h, top + STRIP_ROWS)
      context.fillStyle = '#fff'
      context.fillRect(0, 0, w, STRIP_ROWS)
      context.drawImage(sheet, 0, -top, w, h)
      strip = context.getImageData(0, 0, w, STRIP_ROWS).data
    }
    return strip.subarray((top - from) * w * 4, (top + rows - from) * w * 4)
  }
}

async function inSlices<Result>(work: Generator<void, Result>, signal?: AbortSignal): Promise<Result> {
  for (;;) {
    const until = performance.now() + SLICE_MS
    while (performance.now() < until) {
      const { done, value } = work.next()
      if (done) return value
    }
    await nextTurn()
    signal?.throwIfAborted()
  }
}

/** Hands the page back at once; a timer would wait four milliseconds each time. */
const nextTurn = () =>
  new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.onmessage = () => {
      port1.close()
      resolve()
    }
    port2.postMessage(undefined)
  })
