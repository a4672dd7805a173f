/** A sheet may take another's place in the same turn. The place then stands still, and only what it holds fades. */

import { depthNow } from './back'

const FADE_MS = 160

type Left = { panel: HTMLElement; depth: number; box: DOMRect; scrolled: [Element, number][] }

let left: Left | undefined
/** How far the sheet of each depth was scrolled. */
const scrolledTo = new Map<number, number>()

/** Until this turn is over, another sheet may take the place of this one, whose panel is still on the page. */
export function leavePlace(panel: HTMLElement, depth: number) {
  scrolledTo.set(depth, panel.scrollTop)
  const scrolled = [panel, ...panel.children].map((part): Left['scrolled'][0] => [part, part.scrollTop])
  const mine = { panel, depth, box: panel.getBoundingClientRect(), scrolled }
  // A sheet that lies on another one leaves with it.
  left ??= mine
  queueMicrotask(() => {
    if (left === mine) left = undefined
  })
}

/** Answers how deep in the history the sheet lay that stood here, if there was one. */
export function takePlace(panel: HTMLElement): number | undefined {
  const before = left
  left = undefined
  const depth = depthNow()
  // A sheet that comes back is found as it was left.
  if (before && before.depth > depth) panel.scrollTop = scrolledTo.get(depth) ?? 0
  if (before && !matchMedia('(prefers-reduced-motion: reduce)').matches) fadeFrom(before, panel)
  return before?.depth
}

function fadeFrom({ panel: old, box, scrolled }: Left, panel: HTMLElement) {
  const { top, left, width, height } = box
  const looks = { position: 'fixed', inset: 'auto', margin: '0', maxHeight: 'none', animation: 'none' }
  Object.assign(old.style, looks, {
    top: `${top}px`,
    left: `${left}px`,
    width: `${width}px`,
    height: `${height}px`,
  })
  old.inert = true
  old.ariaHidden = 'true'
  // The larger one lies above and fades, so that the scrim never shines through.
  const isLarger = panel.offsetHeight > height
  if (isLarger) panel.before(old)
  else panel.after(old)
  for (const [part, top] of scrolled) part.scrollTop = top
  const fading = isLarger
    ? panel.animate({ opacity: [0, 1] }, FADE_MS)
    : old.animate({ opacity: [1, 0] }, FADE_MS)
  const remove = () => old.remove()
  fading.onfinish = remove
  fading.oncancel = remove
}
