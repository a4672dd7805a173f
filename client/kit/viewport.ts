/** The keyboard on the screen must not hide the field that is written in. */

const ZOOMED_IN = 1.01

/** The page itself stands still; everything scrolls inside this element. */
export const pageScroller = (): HTMLElement => document.getElementById('root') ?? document.documentElement

/** Brings the field back into view whenever the app's room grows less. */
export function keepFieldInView(root: HTMLElement) {
  if (typeof ResizeObserver === 'undefined') return
  let height = Number.POSITIVE_INFINITY
  new ResizeObserver(([entry]) => {
    const now = entry?.contentRect.height ?? height
    if (now < height) showField()
    height = now
  }).observe(root)
}

/** Publishes the part of the page that can be seen: `--vv-top`, `--vv-h`, and `--vv-cut` for what the keyboard covers. */
export function trackVisualViewport() {
  const viewport = window.visualViewport
  if (!viewport) return
  const { style } = document.documentElement
  let height = 0
  const track = () => {
    if (viewport.scale > ZOOMED_IN) {
      for (const name of ['--vv-top', '--vv-h', '--vv-cut']) style.removeProperty(name)
      return
    }
    // All is read before anything is set: a change of the page's style makes the next reading lay it out.
    const now = viewport.height
    const top = Math.max(0, viewport.offsetTop)
    const cut = Math.max(0, window.innerHeight - now)
    style.setProperty('--vv-top', `${top}px`)
    style.setProperty('--vv-h', `${now}px`)
    style.setProperty('--vv-cut', `${cut}px`)
    if (now < height) requestAnimationFrame(showField)
    height = now
  }
  viewport.addEventListener('resize', track)
  viewport.addEventListener('scroll', track)
  track()
}

function showField() {
  const field = document.activeElement
  const isText =
    field instanceof HTMLTextAreaElement || (field instanceof HTMLInputElement && isTextInput(field))
  if (isText) field.scrollIntoView({ block: 'center', behavior: 'smooth' })
}

const isTextInput = (field: HTMLInputElement) =>
  !['button', 'checkbox', 'color', 'file', 'image', 'radio', 'range', 'reset', 'submit'].includes(field.type)
