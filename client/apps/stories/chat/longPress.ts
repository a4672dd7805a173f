import { useEffect, useRef } from 'preact/hooks'
import { hapticPress } from '../../../core/platform/device'
import { useLatest } from '../../../kit/latest'

const HOLD_MS = 350
const DRIFT_PX = 10
/** Within this time the finger lifts, and must not press what lies under it. */
const LIFT_MS = 700

type Hold = { x: number; y: number; timer: ReturnType<typeof setTimeout> }
type On = { currentTarget: HTMLElement }

/** Handlers for a thing that is held, or clicked with the other button. */
export function useLongPress(pressed: (element: HTMLElement) => void) {
  const latest = useLatest(pressed)
  const held = useRef<Hold | undefined>(undefined)
  const stop = () => {
    clearTimeout(held.current?.timer)
    held.current = undefined
  }
  useEffect(() => stop, [])

  return {
    onPointerDown({ button, clientX: x, clientY: y, currentTarget }: PointerEvent & On) {
      stop()
      if (button !== 0) return
      const timer = setTimeout(() => {
        held.current = undefined
        hapticPress()
        swallowClick()
        latest.current(currentTarget)
      }, HOLD_MS)
      held.current = { x, y, timer }
    },
    onPointerMove({ clientX, clientY }: PointerEvent) {
      const start = held.current
      if (start && Math.hypot(clientX - start.x, clientY - start.y) > DRIFT_PX) stop()
    },
    onPointerUp: stop,
    onPointerCancel: stop,
    onContextMenu(event: MouseEvent & On) {
      event.preventDefault()
      stop()
      latest.current(event.currentTarget)
    },
  }
}

function swallowClick() {
  const swallow = (event: MouseEvent) => {
    event.stopPropagation()
    event.preventDefault()
  }
  document.addEventListener('click', swallow, { capture: true, once: true })
  setTimeout(() => document.removeEventListener('click', swallow, true), LIFT_MS)
}
