/** How much of the pictures a family wants to see, and whether they may move. */

import { savedChoice, useStore } from '../../../core/platform/store'

const VIEW_MODES = ['full', 'still', 'text'] as const
export type ViewMode = (typeof VIEW_MODES)[number]

const viewMode = savedChoice('stories.viewMode', VIEW_MODES, 'full')

export const useViewMode = (): ViewMode => useStore(viewMode)
export const setViewMode = viewMode.set
/** Takes the stored mode again, as after the storage was cleared. */
export const reloadViewMode = viewMode.reread

/** Style rules of the whole page read the mode from the root element. */
export function applyViewMode() {
  if (typeof document !== 'undefined') document.documentElement.dataset.view = viewMode.get()
}
viewMode.on(applyViewMode)
applyViewMode()

/** Pictures hold still: by the parent's choice or by the system's. */
export const isCalmView = (mode: ViewMode = viewMode.get()) => mode !== 'full' || prefersReducedMotion()

export const isTextView = (mode: ViewMode = viewMode.get()) => mode === 'text'

/** Asked in every drawing of a picture, so the question is put to the browser only once. */
const lessMotion =
  typeof matchMedia === 'function' ? matchMedia('(prefers-reduced-motion: reduce)') : undefined

export const prefersReducedMotion = () => lessMotion?.matches ?? false

/** The same, as it was when the app started: for what can't change its manner in between. */
export const reducedMotionAtLoad = prefersReducedMotion()
