import type { RefObject } from 'preact'
import { useEffect, useLayoutEffect, useState } from 'preact/hooks'

const RESTS_AFTER_MS = 5_000

/** Whether the controls are shown. While the voice reads they go away by themselves, unless something is touched. */
export function usePanel(dialog: RefObject<HTMLElement | null>, isSpeaking: boolean) {
  const [isOpen, setOpen] = useState(true)
  const [touches, setTouches] = useState(0)
  const touched = () => setTouches((count) => count + 1)

  useEffect(() => {
    const element = dialog.current
    element?.addEventListener('pointerdown', touched)
    element?.addEventListener('keydown', touched)
    return () => {
      element?.removeEventListener('pointerdown', touched)
      element?.removeEventListener('keydown', touched)
    }
  }, [dialog])

  useEffect(() => {
    if (!isOpen || !isSpeaking) return
    const timer = setTimeout(setOpen, RESTS_AFTER_MS, false)
    return () => clearTimeout(timer)
  }, [isOpen, isSpeaking, touches])

  return { isOpen, touched, turn: () => setOpen((wasOpen) => !wasOpen) }
}

/** How much of the screen's height the panel leaves to the light, 0 to 1. */
export function useRoomAbove(panel: RefObject<HTMLElement | null>): number {
  const [room, setRoom] = useState(1)
  useLayoutEffect(() => setRoom(panel.current ? panel.current.offsetTop / innerHeight : 1))
  return room
}
