import type { ComponentChildren } from 'preact'
import { useLayoutEffect, useRef } from 'preact/hooks'
import controls from './controls.module.css'
import styles from './FitText.module.css'

const STEP_PX = 0.5
/** Widths are fractions; a hair's breadth is no overflow. */
const TOLERANCE_PX = 0.5

type FitTextProps = {
  children: ComponentChildren
  class?: string
  className?: string
  /** The smallest size in px. */
  min?: number
  /** A new value asks for a new fit; the children do when it is absent. */
  fitKey?: unknown
}

/** A line of text that grows smaller until it fits. */
export function FitText({
  children,
  class: classes,
  className = classes,
  min = 9,
  fitKey = children,
}: FitTextProps) {
  const span = useRef<HTMLSpanElement>(null)
  useLayoutEffect(() => {
    const element = span.current
    if (!element) return
    shrinkToFit(element, min)
    if (typeof ResizeObserver === 'undefined') return
    let frame = 0
    const refit = () => {
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(() => shrinkToFit(element, min))
    }
    const sizes = new ResizeObserver(refit)
    sizes.observe(element)
    addEventListener('resize', refit)
    return () => {
      cancelAnimationFrame(frame)
      sizes.disconnect()
      removeEventListener('resize', refit)
    }
  }, [fitKey, min, className])
  return (
    <span ref={span} class={`${styles.fit} ${className ?? ''}`}>
      {children}
    </span>
  )
}

function shrinkToFit(span: HTMLElement, min: number) {
  span.style.fontSize = ''
  let size = Number.parseFloat(getComputedStyle(span).fontSize)
  while (size > min && overflows(span)) {
    size -= STEP_PX
    span.style.fontSize = `${size}px`
  }
}

function overflows(span: HTMLElement): boolean {
  if (span.scrollWidth > span.clientWidth) return true
  const { paddingLeft, paddingRight } = getComputedStyle(span)
  const room =
    span.getBoundingClientRect().width - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight)
  return contentWidth(span) > room + TOLERANCE_PX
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
