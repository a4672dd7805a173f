/** How much of the pictures a family wants to see, and whether they may move. */

import { readChoice, safeSet } from '../../../core/platform/storage'
import { createStore, useStore } from '../../../core/platform/store'

const VIEW_MODES = ['full', 'still', 'text'] as const
export type ViewMode = (typeof VIEW_MODES)[number]

const viewMode = createStore(readViewMode())

export const useViewMode = (): ViewMode => useStore(viewMode)

export function setViewMode(mode: ViewMode) {
  safeSet('stories.viewMode', mode)
  applyViewMode(mode)
  viewMode.set(mode)
}

/** Takes the stored mode again, as after the storage was cleared. */
export function reloadViewMode() {
  applyViewMode()
  viewMode.set(readViewMode())
}

/** Style rules of the whole page read the mode from the root element. */
export function applyViewMode(mode: ViewMode = readViewMode()) {
  if (typeof document !== 'undefined') document.documentElement.dataset.view = mode
}

/** Pictures hold still: by the parent's choice or by the system's. */
export const isCalmView = (mode: ViewMode = readViewMode()) => mode !== 'full' || prefersReducedMotion()

export const isTextView = (mode: ViewMode = readViewMode()) => mode === 'text'

/** Asked in every drawing of a picture, so the question is put to the browser only once. */
const lessMotion =
  typeof matchMedia === 'function' ? matchMedia('(prefers-reduced-motion: reduce)') : undefined

export const prefersReducedMotion = () => lessMotion?.matches ?? false

/** The same, as it was when the app started: for what can't change its manner in between. */
export const reducedMotionAtLoad = prefersReducedMotion()

function readViewMode(): ViewMode {
  return readChoice('stories.viewMode', VIEW_MODES) ?? 'full'
}

applyViewMode()
