/** Brings a page to paint: drawn already or to be ordered, with what was painted on it before. */

import type { ColoringLevel, ColoringPage, Drawing, PageShape } from '../../../../shared/stories/records'
import { quietly } from '../../../core/platform/jobs'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { coloringKey, drawingLayerUrl } from '../content/links'
import { soundColours } from './colours'
import { familyDrawings, isPainted } from './drawings'
import { drawBox, type PaintLayer, readBox, takeLayer } from './layer'
import { createPainting, type Painting } from './painting'
import { putPatch } from './pixels'
import { knownPage, pendingOrders, recordReadyPage, sourcePalettes } from './readiness'
import { orderColoring } from './requests'
import { closeSheet, type LoadedSheet, loadSheet } from './sheet'
import type { ColoringSource } from './sources'
import { findUnsent, type UnsentDrawing } from './unsent'

export type Choice = { source: ColoringSource; level: ColoringLevel; shape: PageShape }

export type Loading = {
  signal: AbortSignal
  /** The family's drawings, none older than the last save. Fails when they can't be had. */
  drawings: () => Promise<Drawing[]>
  /** Loads the sheet, or takes one that was prepared. */
  sheet: (page: string) => Promise<LoadedSheet>
  /** The service has named colours for the page; late ones may come while the child paints. */
  onColours: (colours: string[], isLate?: boolean) => void
  onSaved: () => void
}

/** Loads the page of a drawing to go on with. */
export async function loadDrawing(drawing: Drawing, loading: Loading): Promise<Painting> {
  const colours = soundColours(drawing.colors)
  if (colours.length > 0) loading.onColours(colours)
  const { id, page, title } = drawing
  const unsent = await findUnsent((one) => one.id === id)
  // Its line art lies beside it, for an evening without a network.
  if (unsent)
    return paintingOf({ page, title, sheet: await loadSheet(page, unsent.lines), drawing, unsent }, loading)
  // What the family chose from may be older than the last save, which the next one would then replace.
  const [sheet, list] = await both(loading.sheet(page), loading.drawings())
  return paintingOf({ page, title, sheet, drawing: list.find((one) => one.id === id) ?? drawing }, loading)
}

/** Loads the chosen page, and what the family has painted on it already. */
export async function loadPage(choice: Choice, loading: Loading): Promise<Painting> {
  const { source, level, shape } = choice
  const key = coloringKey(source.src)
  const palette = sourcePalettes.get(key)
  if (palette) loading.onColours(palette)

  let page = knownPage(source.src, level, shape)
  if (page) {
    if (!palette) void quietly(() => learnColours(choice, loading))
    void orderOtherShape(choice)
    void quietly(loading.drawings)
  } else {
    await ensureDeviceAccount()
    void orderOtherShape(choice)
    void quietly(loading.drawings)
    const answer = await order(choice)
    const colours = keepColours(key, answer)
    loading.signal.throwIfAborted()
    if (colours.length > 0) loading.onColours(colours)
    page = answer.page
  }

  const [sheet, before] = await both(loading.sheet(page), paintedBefore(page, loading))
  return paintingOf({ page, title: source.title, sheet, ...before }, loading)
}

/** Without what belongs on it, the sheet is let go. */
async function both<Paint>(sheet: Promise<LoadedSheet>, paint: Promise<Paint>) {
  try {
    return await Promise.all([sheet, paint])
  } catch (error) {
    void quietly(async () => closeSheet(await sheet))
    throw error
  }
}

/** Looks on this device first: what isn't there has reached the service, and then stands in the list. */
async function paintedBefore(page: string, loading: Loading) {
  const ofPage = (one: { page: string }) => one.page === page
  const unsent = await findUnsent(ofPage)
  if (unsent) return { unsent, drawing: familyDrawings.get().find(ofPage) }
  try {
    return { drawing: (await loading.drawings()).find(ofPage) }
  } catch (error) {
    // A child who finds a blank page in place of its painting would begin a second one.
    if (isPainted(page) !== false) throw error
    return {}
  }
}

async function order({ source, level, shape }: Choice): Promise<ColoringPage> {
  const answer = await orderColoring(source.src, level, shape === 'square' ? undefined : shape)
  recordReadyPage(source.src, level, shape, answer.page)
  return answer
}

function keepColours(key: string, { colors }: ColoringPage): string[] {
  const colours = soundColours(colors)
  if (colours.length > 0) sourcePalettes.set(key, colours)
  return colours
}

/** A page that was drawn before has its colours only in the answer to an order. */
async function learnColours(choice: Choice, { signal, onColours }: Loading) {
  await ensureDeviceAccount()
  const colours = keepColours(coloringKey(choice.source.src), await order(choice))
  if (colours.length > 0 && !signal.aborted) onColours(colours, true)
}

/** A phone may be turned: the page for that is drawn in the background. */
async function orderOtherShape(choice: Choice) {
  const { source, level, shape } = choice
  if (shape === 'square') return
  const other = shape === 'portrait' ? 'landscape' : 'portrait'
  const key = `${coloringKey(source.src)}:${level}:${other}`
  if (pendingOrders.has(key) || knownPage(source.src, level, other)) return
  pendingOrders.add(key)
  try {
    await ensureDeviceAccount()
    await order({ source, level, shape: other })
  } catch {
    pendingOrders.delete(key)
  }
}

type Found = {
  page: string
  title: string
  sheet: LoadedSheet
  drawing?: Drawing
  unsent?: UnsentDrawing
}

async function paintingOf(found: Found, { signal, onSaved }: Loading): Promise<Painting> {
  const { page, title, sheet, drawing, unsent } = found
  try {
    signal.throwIfAborted()
    const layer = takeLayer(sheet.w, sheet.h)
    const url = drawing && drawingLayerUrl(drawing)
    if (unsent && unsent.paint.w === sheet.w && unsent.paint.h === sheet.h) {
      putPatch(layer, unsent.paint)
      drawBox(layer, unsent.paint)
    } else if (url) await drawSaved(layer, url)
    signal.throwIfAborted()
    return createPainting({ page, title, sheet, layer, onSaved, id: unsent?.id ?? drawing?.id })
  } catch (error) {
    closeSheet(sheet)
    throw error
  }
}

async function drawSaved(layer: PaintLayer, url: string) {
  const response = await fetch(url)
  if (!response.ok) throw new Error(`layer ${response.status}`)
  const saved = await createImageBitmap(await response.blob())
  layer.context.drawImage(saved, 0, 0, layer.w, layer.h)
  saved.close()
  readBox(layer, { x: 0, y: 0, w: layer.w, h: layer.h })
}
