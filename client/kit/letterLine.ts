import controls from './controls.module.css'

/**
 * Puts a hidden line of letters into an element, for a `ResizeObserver`: it gets another width with another size of the
 * letters, and when their font comes late. Safari has no event for that.
 */
export function addLetterLine(element: HTMLElement, text = element.textContent): HTMLElement {
  const line = document.createElement('i')
  line.className = controls.letterLine ?? ''
  line.dataset.letters = [...new Set(text)].join('')
  element.append(line)
  return line
}
