/** The side of `webkit.ts` in the frame of the tests, and what WebKit on Linux lacks beside that of a phone. */
import { selectorEngine } from '@vitest/browser/locators'

// All files of tests follow each other in one window. WebKit steps back only where the same frame was there before:
// without an entry that knows this one, steps would get lost, or leave the page that runs the tests.
parent.history.pushState(null, '')

type Place = { x: number; y: number }

/** Less than a test may take: what it failed to find must not be clicked in the next one. */
const WAIT_LIMIT_MS = 30_000

/** Asks in each frame until there is an answer. */
async function frameWith<Answer>(selector: string, ask: () => Answer | undefined): Promise<Answer> {
  for (const start = performance.now(); performance.now() - start < WAIT_LIMIT_MS; ) {
    const answer = ask()
    if (answer !== undefined) return answer
    await new Promise(requestAnimationFrame)
  }
  throw new Error(`Not there, or not at rest: ${selector}`)
}

function find(selector: string) {
  const parsed = selectorEngine.parseSelector(selector)
  return frameWith(selector, () => {
    const element = selectorEngine.querySelector(parsed, document, true)
    return element instanceof HTMLElement ? element : undefined
  })
}

/** Where in the window a place in an element is, or its middle, once it is in view, at rest, and there for a finger. */
async function placeOf(selector: string, place: Place | null): Promise<Place> {
  const element = await find(selector)
  // A word in a button is pressed with the button, whichever part of that lies on top.
  const taker = element.closest('button, a') ?? element
  element.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  let last = ''
  return frameWith(selector, () => {
    const { left, top, width, height } = element.getBoundingClientRect()
    const x = Math.round(left + (place?.x ?? width / 2))
    const y = Math.round(top + (place?.y ?? height / 2))
    const isInView = x >= 0 && y >= 0 && x < innerWidth && y < innerHeight
    // An element may be larger than the page.
    if (!isInView) scrollBy(x - innerWidth / 2, y - innerHeight / 2)
    const isAtRest = last === `${x} ${y}`
    last = `${x} ${y}`
    // What has only just opened can't be touched yet, and the finger would press what lies beneath.
    const touched = document.elementFromPoint(x, y)
    const isFree = taker.contains(touched) || touched?.closest('label')?.control === element
    return isInView && isAtRest && isFree ? { x, y } : undefined
  })
}

async function write(selector: string, text: string) {
  const element = await find(selector)
  element.focus()
  document.execCommand('selectAll')
  document.execCommand(text ? 'insertText' : 'delete', false, text)
}

Object.assign(window, { placeOf, write })

/** WebKitGTK knows the events of fingers by name only. */
class Finger {
  constructor(init: TouchInit) {
    Object.assign(this, init)
  }
}
class FingerEvent extends UIEvent {
  constructor(type: string, { touches = [], changedTouches = [], ...init }: TouchEventInit) {
    super(type, init)
    Object.assign(this, { touches, changedTouches })
  }
}
Object.assign(window, { Touch: Finger, TouchEvent: FingerEvent })
