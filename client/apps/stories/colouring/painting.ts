/** One page under a child's hands, and the care that no stroke of it is lost. */

import { newUuid } from '../../../core/platform/app'
import { createNotifier } from '../../../core/platform/store'
import { fillRegion, type PaintLayer, pushUndo, undoLast } from './layer'
import { cutPatch, type UndoPatch } from './pixels'
import { closeSheet, type LoadedSheet } from './sheet'
import { keepUnsent, painter, sendUnsent } from './unsent'

const SEND_AFTER_MS = 1_500
/** The copy on this device comes first: a phone may close the app at any moment. */
const KEEP_AFTER_MS = 200

type Start = {
  page: string
  /** Of a drawing that is gone on with. */
  id?: string
  title: string
  sheet: LoadedSheet
  layer: PaintLayer
  onSaved: () => void
}

export type Painting = ReturnType<typeof createPainting>

export function createPainting({ page, title, sheet, layer, onSaved, ...start }: Start) {
  const { notify, get, on } = createNotifier()
  let { id } = start
  let owner: string | undefined
  let isResting = false
  /** A stroke under way may still be taken back. */
  let isDrawing = false
  let isPutAway = false
  /** Changes that are not on this device yet, and such that the service lacks. */
  let isUnkept = false
  let isUnsent = false
  let keeping: ReturnType<typeof setTimeout> | undefined
  let sending: ReturnType<typeof setTimeout> | undefined

  /** Keeps the paint on this device, as it is now. */
  async function keep() {
    clearTimeout(keeping)
    keeping = undefined
    if (!isUnkept || isResting) return
    isUnkept = false
    id ??= newUuid()
    owner ??= painter()
    const paint = cutPatch(layer, { x: 0, y: 0, w: sheet.w, h: sheet.h })
    await keepUnsent({ id, owner, version: newUuid(), page, title, paint, lines: sheet.blob })
  }

  const onDesk = () => (isPutAway || isDrawing ? undefined : { paint: layer.canvas, lines: sheet.sheet })

  async function autosaveDrawing() {
    clearTimeout(sending)
    const kept = keep()
    if (!isUnsent || isResting || !id) return
    isUnsent = false
    try {
      await kept
      await sendUnsent(id, onDesk)
    } catch {
      // It waits on this device, and goes out with the next change.
      isUnsent = true
      return
    }
    onSaved()
  }

  function changed() {
    isUnkept = true
    isUnsent = true
    keeping ??= setTimeout(keep, KEEP_AFTER_MS)
    clearTimeout(sending)
    sending = setTimeout(autosaveDrawing, SEND_AFTER_MS)
    notify()
  }

  return {
    sheet,
    layer,
    title,
    /** A store of how often it has changed. */
    changes: { get, on },
    id: () => id,
    isUntouched: () => layer.undo.length === 0 && !id,
    /** Sends what the service lacks, at once. */
    save: autosaveDrawing,
    /** Nothing is painted or saved from now on, until it is called off. */
    rest(isOn: boolean) {
      isResting = isOn
      if (!isOn && isUnsent) changed()
    },
    isResting: () => isResting,
    draws(isOn: boolean) {
      isDrawing = isOn
    },
    /** Another page takes its place. Resolves when its paint is kept on this device. */
    async putAway() {
      const kept = keep()
      void autosaveDrawing()
      isPutAway = true
      closeSheet(sheet)
      await kept
    },
    /** Notes a change of the layer, and how to take it back. */
    did(patch: UndoPatch) {
      pushUndo(layer, patch)
      changed()
    },
    undo() {
      if (!isResting && undoLast(layer)) changed()
    },
    /** Fills what lies under a point of the sheet. */
    fillAt(x: number, y: number, colour: string) {
      const [column, row] = [within(x, sheet.w), within(y, sheet.h)]
      const region = sheet.regions.owner[row * sheet.w + column] ?? -1
      if (region >= 0) this.did(fillRegion(layer, sheet.regions, region, colour))
    },
  }
}

const within = (value: number, length: number) => Math.min(length - 1, Math.max(0, Math.floor(value)))
