/**
 * Drawings that the service doesn't have yet. Each change is kept on this device first, so that neither a closed app
 * nor a missing network can take a stroke away; a copy goes once the service has it.
 */

import { newUuid } from '../../../core/platform/app'
import { inTurn, quietly } from '../../../core/platform/jobs'
import { ApiError, isNotFound } from '../../../core/request/errors'
import { isStrangersAnswer } from '../../../core/request/refusals'
import { ensureDeviceAccount } from '../../../core/session/deviceAccount'
import { getToken, LOCAL_TOKEN, ownerOfToken } from '../../../core/session/token'
import { databaseExists } from '../../../core/storage/database'
import { toBase64 } from '../../../core/storage/files'
import { unsentCopies } from '../../../core/storage/unsentCopies'
import { noteDeleted, noteSaved } from './drawings'
import { createLayer, drawBox, paper } from './layer'
import { canvasToBlob, drawLines } from './output'
import { putPatch, type UndoPatch } from './pixels'
import { deleteDrawing, saveDrawing } from './requests'
import { closeSheet, decodeSheet } from './sheet'

const NAME = 'nuvika-drawings'
const PREVIEW_PX = 768
const PREVIEW_QUALITY = 0.85

export type UnsentDrawing = {
  id: string
  /** Who painted it; nobody, when this device had no account yet. */
  owner?: string
  /** Another one for each change. */
  version: string
  page: string
  title: string
  /** The whole layer. */
  paint: UndoPatch
  /** The page's line art. */
  lines: Blob
  /** It is to be deleted from the service. */
  isDeleted?: boolean
  /** The service will never take it as it is. It stays here, and is sent again when it has changed. */
  isRefused?: boolean
}

const copies = unsentCopies<UnsentDrawing, 'id', 'lines'>(NAME, 'id', 'lines')
export const keepUnsent = copies.keep

/** Most families have never painted. */
export const hasEverPainted = () => databaseExists(NAME)

/** The saves of a drawing and its deletion follow each other. None of them waits for another drawing. */
const turns = new Map<string, ReturnType<typeof inTurn>>()
function inOrder(id: string, job: () => Promise<void>): Promise<void> {
  const turn = turns.get(id) ?? inTurn()
  turns.set(id, turn)
  return turn(job)
}

export const painter = () => ownerOfToken(getToken())

/** Whether whoever uses the app now may see and send it. What nobody's account painted goes to the first one. */
const isOurs = ({ owner }: UnsentDrawing) => owner === undefined || owner === painter()

/** The copy of a drawing that is opened again: it is newer than what the service has. */
export async function findUnsent(
  is: (drawing: UnsentDrawing) => boolean,
): Promise<UnsentDrawing | undefined> {
  return (await copies.all()).find((drawing) => !drawing.isDeleted && isOurs(drawing) && is(drawing))
}

/** A page as it lies on the desk. */
export type OnDesk = { paint: HTMLCanvasElement; lines: CanvasImageSource }

/**
 * Sends the newest copy of a drawing. Fails when the service can't take it now. From a page that lies on the desk the
 * pictures are taken at once; else they are made of the copy, which takes a phone longer.
 */
export const sendUnsent = (id: string, onDesk?: () => OnDesk | undefined): Promise<void> =>
  inOrder(id, async () => {
    const drawing = (await copies.all()).find((one) => one.id === id)
    if (drawing) await send(drawing, onDesk)
  })

async function send(drawing: UnsentDrawing, onDesk?: () => OnDesk | undefined) {
  if (drawing.owner === undefined) await ensureDeviceAccount()
  const token = getToken()
  if (!token || token === LOCAL_TOKEN || !isOurs(drawing)) return
  try {
    await (drawing.isDeleted ? deleteAtService(drawing, token) : saveAtService(drawing, token, onDesk))
  } catch (error) {
    if (isFinal(error))
      await (drawing.isDeleted ? copies.forget(drawing) : copies.mark(drawing, { isRefused: true }))
    throw error
  }
  await copies.forget(drawing)
}

// Both tell the list before the copy goes: whoever no longer finds the copy must not trust an older list.

async function saveAtService(drawing: UnsentDrawing, token: string, onDesk?: () => OnDesk | undefined) {
  await saveDrawing({ ...drawing, fills: {} }, await picturesOf(drawing, onDesk?.()), token)
  noteSaved(drawing.page)
}

async function deleteAtService({ id }: UnsentDrawing, token: string) {
  try {
    await deleteDrawing(id, token)
  } catch (error) {
    // Another phone was quicker, or the answer to an earlier try was lost.
    if (!isNotFound(error)) throw error
  }
  noteDeleted(id)
}

const TOO_LARGE = 413
const REFUSALS = [404, 422]

/** Another try would end the same way. */
const isFinal = (error: unknown) =>
  error instanceof ApiError &&
  (error.status === TOO_LARGE || (REFUSALS.includes(error.status) && !isStrangersAnswer(error)))

const isWaiting = ({ isRefused }: UnsentDrawing) => !isRefused

/** Sends all that waits, each at most once; what fails goes on waiting. Answers whether there was anything. */
export async function sendAllUnsent(): Promise<boolean> {
  const waiting = (await copies.all()).filter(isWaiting)
  for (const { id } of waiting) await quietly(() => sendUnsent(id))
  return waiting.length > 0
}

/** Whether anything of whoever uses the app now still waits. */
export const isAnythingUnsent = async () =>
  (await copies.all()).some((drawing) => isWaiting(drawing) && isOurs(drawing))

/** Whether this device alone has a drawing of theirs because the service won't have it. */
export const isAnythingRefused = async () =>
  (await copies.all()).some((drawing) => !isWaiting(drawing) && isOurs(drawing))

/**
 * A family that goes over to another account takes along what still waits, also what is on its way to the old one:
 * as a new version it is sent again.
 */
export async function handOverUnsent(from: string, to: string): Promise<void> {
  const [before, owner] = [ownerOfToken(from), ownerOfToken(to)]
  const theirs = (await copies.all()).filter((drawing) => drawing.owner === before)
  for (const drawing of theirs) {
    await keepUnsent({ ...drawing, owner, version: newUuid(), isRefused: undefined })
  }
}

/** At a sign-out: nothing waits here any longer, whoever painted it. */
export const forgetAllUnsent = (): Promise<void> => copies.clear()

/**
 * Deletes a drawing once what is on its way has arrived. The wish itself is kept, so that it is carried out even if
 * the app is closed meanwhile; after a failure the drawing is there as before.
 */
export const deleteForGood = (id: string): Promise<void> =>
  inOrder(id, async () => {
    const before = (await copies.all()).find((one) => one.id === id)
    const wish: UnsentDrawing = {
      ...(before ?? EMPTY),
      id,
      owner: painter(),
      version: 'deleted',
      isDeleted: true,
    }
    await keepUnsent(wish)
    try {
      await send(wish)
    } catch (error) {
      // A family that has signed out meanwhile leaves nothing here.
      if (before && isOurs(before)) await keepUnsent(before)
      else await copies.forget(wish)
      throw error
    }
  })

const EMPTY = {
  page: '',
  title: '',
  lines: new Blob(),
  paint: { x: 0, y: 0, w: 0, h: 0, lengths: new Uint32Array(), colours: new Uint32Array() },
}

/** The two pictures that the service keeps: the whole page in small, and the paint alone. */
async function picturesOf(drawing: UnsentDrawing, onDesk?: OnDesk) {
  if (onDesk) return encode(onDesk)
  const layer = createLayer(drawing.paint.w, drawing.paint.h)
  putPatch(layer, drawing.paint)
  drawBox(layer, drawing.paint)
  const url = URL.createObjectURL(drawing.lines)
  const { sheet } = await decodeSheet(drawing.lines, url)
  const pictures = encode({ paint: layer.canvas, lines: sheet })
  closeSheet({ url, sheet })
  return pictures
}

/** Both are taken before the first wait: the next stroke belongs to the next save. */
async function encode({ paint, lines }: OnDesk) {
  const { width: w, height: h } = paint
  const scale = PREVIEW_PX / Math.max(w, h)
  const [width, height] = [Math.round(w * scale), Math.round(h * scale)]
  const { canvas, context } = paper(width, height)
  context.drawImage(paint, 0, 0, width, height)
  drawLines(context, lines, { x: 0, y: 0, w: width, h: height })
  const [preview, painted] = await Promise.all([
    canvasToBlob(canvas, 'image/jpeg', PREVIEW_QUALITY),
    canvasToBlob(paint, 'image/png'),
  ])
  return { preview: await toBase64(preview), layer: await toBase64(painted) }
}
