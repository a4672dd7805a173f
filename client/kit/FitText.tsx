import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import { classes } from './classes'
import controls from './controls.module.css'
import styles from './FitText.module.css'
import { addLetterLine } from './letterLine'

const STEP_PX = 0.5
/** Widths are fractions; a hair's breadth is no overflow. */
const TOLERANCE_PX = 0.5

type FitTextProps = {
  children: ComponentChildren
  class?: string
  /** The smallest size in px. */
  min?: number
  /** A new value asks for a new fit; the children do when it is absent. */
  fitKey?: unknown
}

/** A line of text that grows smaller until it fits; inside `data-same-size`, all lines are as small as the smallest. */
export function FitText({ children, class: look, min = 9, fitKey = children }: FitTextProps) {
  const span = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => {
    const element = span.current
    if (!element) return
    const resize = () => {
      shrinkToFit(element, min)
      matchNeighbours(element)
    }
    resize()
    if (typeof ResizeObserver === 'undefined') return
    let frame = 0
    const refit = () => {
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(resize)
    }
    const sizes = new ResizeObserver(refit)
    sizes.observe(element)
    const letters = addLetterLine(element)
    sizes.observe(letters)
    addEventListener('resize', refit)
    return () => {
      cancelAnimationFrame(frame)
      sizes.disconnect()
      removeEventListener('resize', refit)
      letters.remove()
    }
  }, [fitKey, min, look])
  return (
    <span ref={span} class={classes(styles.fit, look)}>
      {children}
    </span>
  )
}

function shrinkToFit(span: HTMLElement, min: number) {
  span.style.fontSize = ''
  const whole = Number.parseFloat(getComputedStyle(span).fontSize)
  if (whole <= min) return
  // Every try costs a layout, but a text grows with its letters: that tells the size, give or take a step.
  const tooLarge = whole - whole / crowding(span)
  if (tooLarge === 0) return
  let size = Math.max(min, whole - Math.floor(tooLarge / STEP_PX) * STEP_PX)
  span.style.fontSize = `${size}px`
  while (size > min && crowding(span) > 1) {
    size -= STEP_PX
    span.style.fontSize = `${size}px`
  }
}

/** The size that each line would have by itself, in px. */
const ownSizes = new WeakMap<Element, number>()

function matchNeighbours(span: HTMLElement) {
  const row = span.closest('[data-same-size]')
  if (!row) return
  ownSizes.set(span, Number.parseFloat(getComputedStyle(span).fontSize))
  const lines = [...row.getElementsByTagName('span')].filter((line) => ownSizes.has(line))
  const smallest = Math.min(...lines.map((line) => ownSizes.get(line) ?? 0))
  for (const line of lines) line.style.fontSize = `${smallest}px`
}

/** How many times wider the text is than its room; 1 when it fits. */
function crowding(span: HTMLElement): number {
  const { paddingLeft, paddingRight } = getComputedStyle(span)
  const room =
    span.getBoundingClientRect().width - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight)
  const width = contentWidth(span)
  const isTooWide = width > room + TOLERANCE_PX || span.scrollWidth > span.clientWidth
  return isTooWide ? Math.max(width / room, span.scrollWidth / span.clientWidth, 1 + Number.EPSILON) : 1
}

function contentWidth(span: HTMLElement): number {
  const seen = [...span.childNodes].filter(
    (node) => !(node instanceof Element && node.classList.contains(controls.unseen ?? '')),
  )
  const [first] = seen
  const last = seen.at(-1)
  if (!first || !last) return 0
  const range = document.createRange()
  range.setStartBefore(first)
  range.setEndAfter(last)
  return range.getBoundingClientRect().width
}
