const LIFE_MS = 3_000
const AFTER_RELEASE_MS = 450
const NEAR_PX = 64

/**
 * A long press closes the screen while the finger still lies on it. The click that comes when it is lifted would press
 * whatever lies below; this takes that one click away.
 */
export function swallowClickAfterHold(pointer: number, x: number, y: number) {
  const stop = new AbortController()
  let isReleased = false
  let timer = setTimeout(() => stop.abort(), LIFE_MS)
  stop.signal.addEventListener('abort', () => clearTimeout(timer))

  const isNear = (event: MouseEvent) => Math.hypot(event.clientX - x, event.clientY - y) <= NEAR_PX
  const released = () => {
    if (isReleased) return
    isReleased = true
    clearTimeout(timer)
    timer = setTimeout(() => stop.abort(), AFTER_RELEASE_MS)
  }
  const pointerReleased = (event: PointerEvent) => {
    if (event.pointerId === pointer) released()
  }

  const options = { capture: true, signal: stop.signal }
  addEventListener('pointerup', pointerReleased, options)
  addEventListener('pointercancel', pointerReleased, options)
  addEventListener('touchend', released, options)
  addEventListener(
    'pointerdown',
    (event) => {
      if (isReleased || (event.pointerId !== pointer && !isNear(event))) stop.abort()
    },
    options,
  )
  addEventListener(
    'click',
    (event) => {
      stop.abort()
      if (isReleased && !isNear(event)) return
      event.preventDefault()
      event.stopImmediatePropagation()
    },
    options,
  )
}
