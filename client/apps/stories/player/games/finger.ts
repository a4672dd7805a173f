import { useRef } from 'preact/hooks'

type Touch = PointerEvent & { currentTarget: HTMLElement }
type Gesture = {
  press?: (event: Touch) => void
  /** Where the finger has been since the last call: a slow page hears of a quick finger only now and then. */
  move?: (way: readonly PointerEvent[], event: Touch) => void
  lift?: (event: Touch) => void
  /** The system took the finger away. */
  lose?: () => void
}

/**
 * Handlers for things that a finger strokes, wipes, traces or carries; while it holds one of them, a second finger
 * changes nothing. The click that ends a touch is swallowed: what arrives at `onClick` comes from a keyboard or a
 * screen reader.
 */
export function useFinger() {
  const holding = useRef<number>(undefined)
  const wasTouched = useRef(false)
  return ({ press, move, lift, lose }: Gesture) => ({
    onPointerDown(event: Touch) {
      wasTouched.current = true
      if (holding.current !== undefined || event.button !== 0) return
      event.currentTarget.setPointerCapture(event.pointerId)
      holding.current = event.pointerId
      press?.(event)
    },
    onPointerMove(event: Touch) {
      if (holding.current === event.pointerId) move?.(wayOf(event), event)
    },
    onPointerUp(event: Touch) {
      if (holding.current !== event.pointerId) return
      holding.current = undefined
      lift?.(event)
    },
    onLostPointerCapture(event: Touch) {
      if (holding.current !== event.pointerId) return
      holding.current = undefined
      lose?.()
    },
    onContextMenu: (event: Event) => event.preventDefault(),
    onClickCapture(event: MouseEvent) {
      if (wasTouched.current && event.detail > 0) event.stopPropagation()
      wasTouched.current = false
    },
  })
}

function wayOf(event: PointerEvent): readonly PointerEvent[] {
  // Safari learned it late.
  const way = 'getCoalescedEvents' in event ? event.getCoalescedEvents() : []
  return way.length > 0 ? way : [event]
}
