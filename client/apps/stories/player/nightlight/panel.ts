import type { RefObject } from 'preact'
import { useEffect, useLayoutEffect, useState } from 'preact/hooks'

const RESTS_AFTER_MS = 5_000

/**
 * Whether the controls are shown. While the voice reads they go away by themselves, unless something is touched, has
 * the focus of a keyboard, or somebody listens to the screen, whose fingers nobody can notice.
 */
export function usePanel(dialog: RefObject<HTMLElement | null>, isSpeaking: boolean) {
  const [isOpen, setOpen] = useState(true)
  const [isHeld, setHeld] = useState(false)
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
    if (!isOpen || !isSpeaking || isHeld) return
    const timer = setInterval(() => {
      if (!dialog.current?.querySelector(':focus-visible')) setOpen(false)
    }, RESTS_AFTER_MS)
    return () => clearInterval(timer)
  }, [isOpen, isSpeaking, isHeld, touches])

  return {
    isOpen,
    isHeld,
    touched,
    turn() {
      setOpen((wasOpen) => !wasOpen)
      setHeld(false)
    },
    /** Shows them until they are put away by hand. */
    hold() {
      setOpen(true)
      setHeld(true)
    },
  }
}

/** How much of the screen's height the panel leaves to the light, 0 to 1. */
export function useRoomAbove(panel: RefObject<HTMLElement | null>): number {
  const [room, setRoom] = useState(1)
  useLayoutEffect(() => setRoom(panel.current ? panel.current.offsetTop / innerHeight : 1))
  return room
}
