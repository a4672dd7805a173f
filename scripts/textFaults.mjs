import { runnerImport } from 'vite'
import { literally } from './screens.mjs'

/** @type {{ module: typeof import('../shared/i18n/languages.ts') }} */
const { module: languages } = await runnerImport('./shared/i18n/languages.ts')
const LANGUAGE_NAMES = Object.values(languages.LANGUAGE_NAMES)

/** Written in Cyrillic letters of their own. */
const CYRILLIC = ['ru', 'uk', 'bg', 'kk']
const PLACEHOLDER = /\{\w+\}/
const A_NAME = /^[\p{L}\p{M}]+$/u
/** Patterns with fewer letters of their own would fit any text. */
const FEWEST_LETTERS = 3

/** @typedef {{ text: string, hidden: string }} CutText */

/**
 * What is wrong with the texts on the screen: what is cut off, and what is still Russian.
 * @param {import('playwright').Page} page
 * @param {string} language
 * @param {Record<string, string>} texts of that language
 */
export async function textFaults(page, language, texts) {
  const keyOf = keysOf(texts)
  const cut = (await page.evaluate(cutTexts))
    .map((one) => ({ ...one, key: keyOf(one.text) }))
    // Titles, addresses and quoted words may end in dots; a name and what is put together from our texts may not.
    .filter(({ key, text }) => key || A_NAME.test(text) || text.split(' · ').some(keyOf))
    .map(({ key, text, hidden }) => `${[key, `“${text}”`].join(' ').trim()} is cut off: ${hidden}`)
  if (CYRILLIC.includes(language)) return cut
  const russian = await page.evaluate(cyrillicTexts)
  const foreign = russian.filter((text) => !LANGUAGE_NAMES.some((name) => name === text))
  return [...cut, ...foreign.map((text) => `“${text}” is in Cyrillic`)]
}

/** Finds the key of a text, whatever stands in its placeholders. @param {Record<string, string>} texts */
function keysOf(texts) {
  const entries = Object.entries(texts).map(([key, text]) => ({ key, text: text.replace(/\s+/g, ' ') }))
  const patterns = entries
    .filter(({ text }) => PLACEHOLDER.test(text) && lettersIn(text) >= FEWEST_LETTERS)
    .map(({ key, text }) => ({
      key,
      pattern: new RegExp(`^${text.split(PLACEHOLDER).map(literally).join('.+')}$`),
    }))
  return (/** @type {string} */ shown) =>
    (entries.find(({ text }) => text === shown) ?? patterns.find(({ pattern }) => pattern.test(shown)))?.key
}

/** @param {string} text */
const lettersIn = (text) => text.split(PLACEHOLDER).join('').match(/\p{L}/gu)?.length ?? 0

/** Runs in the page. @returns {CutText[]} */
function cutTexts() {
  const hides = (/** @type {string} */ overflow) => overflow === 'hidden' || overflow === 'clip'
  /** How far a text stands out of a box that it lies on. @param {Node} node @param {Element} element @param {number} line */
  const distanceOut = (node, element, line) => {
    const range = document.createRange()
    range.selectNodeContents(node)
    const { left, right, top, bottom } = range.getBoundingClientRect()
    const box = element.getBoundingClientRect()
    // What scrolls by in a box is on its way.
    if (left > box.right || right < box.left) return 0
    return Math.max(box.left - left, right - box.right, box.top - top - line, bottom - box.bottom - line)
  }
  /** @type {CutText[]} */
  const cut = []
  for (const element of document.querySelectorAll('body *')) {
    const letters = [...element.childNodes].filter((node) => node instanceof Text && node.data.trim())
    const style = getComputedStyle(element)
    const isRead = element.clientWidth !== 1 && style.clipPath === 'none'
    if (letters.length === 0 || !isRead || element.closest('[inert]')) continue
    if (!element.checkVisibility({ visibilityProperty: true })) continue

    const { scrollWidth, clientWidth, scrollHeight, clientHeight } = element
    // Letters have room above and below them that may be missing; a line may not.
    const line = Number.parseFloat(style.fontSize) / 2
    const told = (/** @type {string} */ hidden) =>
      cut.push({
        text: (element.textContent ?? '').replace(/\s+/g, ' ').trim(),
        hidden,
      })
    if (hides(style.overflowX) && scrollWidth > clientWidth)
      told(`${clientWidth} of ${scrollWidth} px are seen`)
    else if (hides(style.overflowY) && letters.some((node) => distanceOut(node, element, line) > 0))
      told(`${clientHeight} of ${scrollHeight} px of its height are seen`)
    else if (!hides(style.overflowX)) {
      const box = element.closest('button, a, label')
      const out = Math.max(...letters.map((node) => (box ? distanceOut(node, box, line) : 0)))
      if (out > 1) told(`it stands ${Math.round(out)} px out of its box`)
    }
  }
  for (const field of document.querySelectorAll('input')) {
    const { placeholder, value } = field
    if (!placeholder || value || field.closest('[inert]')) continue
    // Only what is written in a field has a width there.
    field.value = placeholder
    const { scrollWidth, clientWidth } = field
    field.value = value
    if (scrollWidth > clientWidth)
      cut.push({ text: placeholder, hidden: `${clientWidth} of ${scrollWidth} px are seen` })
  }
  return cut
}

/** Runs in the page: what is read there, by eye or by ear. */
function cyrillicTexts() {
  /** @type {string[]} */
  const found = []
  for (const element of document.querySelectorAll('body, body *')) {
    if (element.closest('[inert], script') || !element.checkVisibility({ visibilityProperty: true })) continue
    const written = [...element.childNodes].map((node) => (node instanceof Text ? node.data : ''))
    const spoken = ['aria-label', 'placeholder', 'alt', 'title'].map(
      (name) => element.getAttribute(name) ?? '',
    )
    found.push(...[...written, ...spoken].filter((text) => /\p{Script=Cyrillic}/u.test(text)))
  }
  return found.map((text) => text.trim())
}
