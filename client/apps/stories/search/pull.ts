/*
 * Listens to touches on a layer and calls close when one finger has made a pull downwards. The
 * start of a touch is noted and weighed against its end; a second finger, or a start inside
 * something scrolled, leaves no start, and then the end does nothing.
 */
import { isScrolledInside, isSwipeDismiss } from '../../../kit/swipe'

/** A pull downwards closes the screen, unless there is something to scroll back first. Answers how to stop. */
export function closeOnPull(layer: HTMLElement, close: () => void): () => void {
  let start: { x: number; y: number; at: number } | undefined

  function began({ touches, target, timeStamp }: TouchEvent) {
    const [touch] = touches
    const isFree = touches.length === 1 && !isScrolledInside(target, layer)
    start = touch && isFree ? { x: touch.clientX, y: touch.clientY, at: timeStamp } : undefined
  }

  function ended({ changedTouches: [touch], timeStamp }: TouchEvent) {
    const from = start
    start = undefined
    if (!from || !touch) return
    const down = touch.clientY - from.y
    // 60 px down and 80 across is a sideways swipe and doesn't count; an upward one gives a
    // negative number and fails too.
    const isDownward = down > Math.abs(touch.clientX - from.x)
    if (isDownward && isSwipeDismiss(down, timeStamp - from.at)) close()
  }

  layer.addEventListener('touchstart', began, { passive: true })
  layer.addEventListener('touchend', ended, { passive: true })
  return () => {
    layer.removeEventListener('touchstart', began)
    layer.removeEventListener('touchend', ended)
  }
}
