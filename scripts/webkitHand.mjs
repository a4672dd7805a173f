// The page's side of `webkitPage.mjs`: finds elements as Playwright does, and touches them where a person could.
import { Ivya } from 'ivya'
import { isElementVisible } from 'ivya/utils'

const finder = Ivya.create({ browser: 'webkit' })

/** @param {string} selector */
const find = (selector) => finder.queryLocatorSelectorAll(selector)[0]

/** @param {string} selector */
export const isThere = (selector) => find(selector) !== undefined

/** @param {string} selector */
export function isVisible(selector) {
  const element = find(selector)
  return element !== undefined && isElementVisible(element)
}

/**
 * The middle of an element, and whether a touch there would meet it. It is brought into view once it stands where it
 * stood `before`: what slides in comes by itself.
 * @param {string} selector
 * @param {{ x: number, y: number }} before
 */
export function spotOf(selector, before) {
  const element = find(selector)
  if (!element || !isElementVisible(element) || element.matches(':disabled')) return undefined
  const middle = () => {
    const { left, top, width, height } = element.getClientRects()[0] ?? element.getBoundingClientRect()
    return { x: Math.round(left + width / 2), y: Math.round(top + height / 2) }
  }
  const { x, y } = middle()
  if (x !== before.x || y !== before.y) return { x, y, isFree: false }
  const touched = document.elementFromPoint(x, y)
  const labels = element instanceof HTMLInputElement ? [...(element.labels ?? [])] : []
  const takers = [element.closest('button, a, label') ?? element, ...labels]
  const isFree = touched !== null && takers.some((one) => one.contains(touched))
  if (!isFree) element.scrollIntoView({ block: 'center', inline: 'nearest', behavior: 'instant' })
  return { x, y, isFree }
}

/** @param {string} selector */
export function focus(selector) {
  const element = find(selector)
  if (element instanceof HTMLElement) element.focus()
}

/** @param {string} selector @param {string} text */
export function write(selector, text) {
  focus(selector)
  document.execCommand('selectAll')
  document.execCommand('insertText', false, text)
}

/** @param {string} selector @param {{ name: string, type: string, bytes: number[] }[]} files */
export function choose(selector, files) {
  const input = find(selector)
  if (!(input instanceof HTMLInputElement)) return
  const chosen = new DataTransfer()
  for (const { name, type, bytes } of files)
    chosen.items.add(new File([Uint8Array.from(bytes)], name, { type }))
  input.files = chosen.files
  input.dispatchEvent(new Event('change', { bubbles: true }))
}

/** What a script answers that is given the element. @param {string} selector @param {string} script */
export const run = (selector, script) =>
  new Function('element', `return (${script})(element)`)(find(selector))
