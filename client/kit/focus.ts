import type { RefObject } from 'preact'
import { useEffect, useLayoutEffect, useRef } from 'preact/hooks'
import { entryNow } from './back'

/** Takes the focus into a dialog; `useInertBehind`, called before, gives it back. */
export function useFocusWithin(panel: RefObject<HTMLElement | null>) {
  useLayoutEffect(() => {
    if (!panel.current?.contains(document.activeElement)) panel.current?.focus({ preventScroll: true })
  }, [panel])
}

/** A button that can't be pressed for a moment loses the focus, and has it back when the work is done. */
export function useFocusKept(isBusy: boolean) {
  useLayoutEffect(() => (isBusy ? rememberFocus(false) : undefined), [isBusy])
}

/** The button by which a screen was left last, and in which opening of it. */
let left = ''

/** Of a button that leads away from its screen: it has the focus when that is drawn again on the way back. */
export function useFocusOnReturn(name: string, press: () => void) {
  const button = useRef<HTMLButtonElement>(null)
  const place = () => `${entryNow().opening} ${name}`
  useEffect(() => {
    if (left === place() && document.activeElement?.contains(button.current)) button.current?.focus()
  }, [])
  return {
    ref: button,
    onClick() {
      left = place()
      press()
    },
  }
}

/** A thing on the page, and the way to it: when it is gone, what has come into its place is found there. */
type Place = { element: Element | null; way: [parent: Element, index: number][] }

/** What the dialogs that leave in this turn remember, the outermost dialog first. */
let returns: Place[] = []

/**
 * Remembers where the focus is. Answers how to give it back there, or to what has come into that place, unless it has
 * gone elsewhere by itself.
 */
export function rememberFocus(hasHeirs = true): () => void {
  // A dialog that takes another's place owes the focus to where that one had it from.
  const before = takeReturn() ?? (isFree() ? pressed : placeOf(document.activeElement))
  return () => {
    returns.push(before)
    queueMicrotask(() => {
      const place = takeReturn()
      if (place && isFree() && (hasHeirs || place.element?.isConnected)) giveFocusTo(place)
    })
  }
}

function takeReturn(): Place | undefined {
  const first = returns.find(({ element }) => element?.isConnected) ?? returns[0]
  returns = []
  return first
}

const isFree = () => !document.activeElement || document.activeElement === document.body

function placeOf(element: Element | null): Place {
  const way: Place['way'] = []
  for (let inner = element; inner?.parentElement; inner = inner.parentElement)
    way.push([inner.parentElement, [...inner.parentElement.children].indexOf(inner)])
  return { element, way }
}

/** Headings can have the focus, too; a field would open the keyboard of a phone. */
const HEIRS = 'a, button:enabled, [tabindex]'

const giveFocusTo = (place: Place) => heirOf(place)?.focus({ preventScroll: true })

function heirOf({ element, way }: Place): HTMLElement | null {
  if (element instanceof HTMLElement && element.isConnected) return element
  const [parent, index = 0] = way.find(([parent]) => parent.isConnected) ?? []
  const next = parent?.children[index] ?? parent?.children[index - 1]
  if (next instanceof HTMLElement && next.matches(HEIRS)) return next
  return next?.querySelector<HTMLElement>(HEIRS) ?? parent?.querySelector<HTMLElement>(HEIRS) ?? null
}

/** What was pressed last: iPhones give it no focus. */
let pressed: Place = { element: null, way: [] }
/** A page that takes the place of what was pressed has the focus by then, but on a slow phone. */
const LOST_AFTER_MS = 400
let lentTo: Element | null = null

/** Whether the focus is where it is only because nobody had asked for it yet. */
export const isFocusLent = () => lentTo !== null && document.activeElement === lentTo

if (typeof window !== 'undefined') {
  const note = ({ target }: MouseEvent) => {
    const place = placeOf(target instanceof Element ? target.closest('a, button') : null)
    pressed = place
    setTimeout(() => {
      if (!isFree() || place.element?.isConnected !== false) return
      giveFocusTo(place)
      lentTo = document.activeElement
    }, LOST_AFTER_MS)
  }
  /** Whoever uses no keyboard wants no ring where the focus is moved to. */
  const see = ({ type }: Event) =>
    document.documentElement.toggleAttribute('data-touched', type === 'pointerdown')
  addEventListener('click', note, true)
  addEventListener('pointerdown', see, true)
  addEventListener('keydown', see, true)
}
