/** What a finger on the light does: a tap turns the panel, a drag up or down the brightness. */

import type { TargetedPointerEvent, TargetedTouchEvent } from 'preact'
import { useEffect, useRef } from 'preact/hooks'
import { useLatest } from '../../../kit/latest'
import { BRIGHTEST, snapBrightness } from './look'

/** Less is the trembling of a tap. */
const DRAG_BEGINS_PX = 8
const WHOLE_RANGE_PX = 300

type TouchActions = {
  isOut: boolean
  brightness: number
  onBrightness: (brightness: number) => void
  onTap: () => void
  onClose: () => void
}

type Press = { y: number; brightness: number; isDrag: boolean }

export function useTouch({ isOut, brightness, onBrightness, onTap, onClose }: TouchActions) {
  const press = useRef<Press | null>(null)
  return {
    onPointerDown(event: TargetedPointerEvent<HTMLElement>) {
      if (!event.isPrimary) return
      event.currentTarget.setPointerCapture(event.pointerId)
      press.current = { y: event.clientY, brightness, isDrag: false }
    },
    onPointerMove({ isPrimary, clientY }: TargetedPointerEvent<HTMLElement>) {
      const begun = press.current
      if (!begun || !isPrimary || isOut) return
      const rise = begun.y - clientY
      begun.isDrag ||= Math.abs(rise) >= DRAG_BEGINS_PX
      if (!begun.isDrag) return
      const wanted = snapBrightness(begun.brightness + (rise / WHOLE_RANGE_PX) * BRIGHTEST)
      if (wanted !== brightness) onBrightness(wanted)
    },
    onPointerUp({ isPrimary }: TargetedPointerEvent<HTMLElement>) {
      const begun = press.current
      if (!begun || !isPrimary) return
      press.current = null
      if (!begun.isDrag && !isOut) onTap()
    },
    onPointerCancel() {
      press.current = null
    },
    /** The click that follows a tap would land on the panel that has just opened under the finger. */
    onTouchEnd(event: TargetedTouchEvent<HTMLElement>) {
      if (!isOut) event.preventDefault()
    },
    onClick() {
      if (isOut) onClose()
    },
  }
}

type KeyActions = { isOut: boolean; isPanelShown: boolean; onPanel: () => void; onClose: () => void }

/** For those who have a keyboard: Escape leaves, and the controls come back at the keys that would use them. */
export function useKeys(actions: KeyActions) {
  const latest = useLatest(actions)
  useEffect(() => {
    const typed = (event: KeyboardEvent) => {
      const { isOut, isPanelShown, onPanel, onClose } = latest.current
      const isWanted = ['Tab', 'Enter', ' '].includes(event.key)
      if (event.key !== 'Escape' && (isPanelShown || !isWanted)) return
      event.preventDefault()
      // What lies below must not hear it.
      event.stopImmediatePropagation()
      if (event.key === 'Escape' || isOut) onClose()
      else onPanel()
    }
    addEventListener('keydown', typed, true)
    return () => removeEventListener('keydown', typed, true)
  }, [])
}
