/** A button that answers only to whoever holds it down: a parent, not a child that taps. */

import { useEffect, useRef, useState } from 'preact/hooks'
import { useLatest } from './latest'

export const HOLD_MS = 1_500

export type Hold = ReturnType<typeof useHold>

/** Runs the action after a whole hold, by finger or by keyboard; `handlers` belong on the button. */
export function useHold(action: () => void, holdMs = HOLD_MS) {
  const [isHolding, setHolding] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const latest = useLatest(action)
  useEffect(() => () => clearTimeout(timer.current), [])

  const letGo = () => {
    clearTimeout(timer.current)
    setHolding(false)
  }
  const hold = () => {
    letGo()
    setHolding(true)
    timer.current = setTimeout(() => {
      setHolding(false)
      latest.current()
    }, holdMs)
  }
  return {
    isHolding,
    handlers: {
      onPointerDown: hold,
      onPointerUp: letGo,
      onPointerLeave: letGo,
      onPointerCancel: letGo,
      onKeyDown: (event: KeyboardEvent) => {
        if (event.key !== 'Enter' && event.key !== ' ') return
        event.preventDefault()
        if (!event.repeat) hold()
      },
      onKeyUp: letGo,
      onBlur: letGo,
      // A click without a finger or a key comes from a screen reader or a switch, which can't hold anything.
      onClick: ({ detail }: MouseEvent) => {
        if (detail === 0) latest.current()
      },
      // The finger is lifted when something else lies there already, and must not press that.
      onTouchStart: prevent,
      // A long press opens no menu.
      onContextMenu: prevent,
    },
  }
}

const prevent = (event: Event) => event.preventDefault()
