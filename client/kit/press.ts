import { useRef } from 'preact/hooks'

type Pressed = (event: MouseEvent & { currentTarget: HTMLElement }) => void

/**
 * Handlers for a thing that answers as soon as a finger lies on it. Two fingers that come together bring no click; a
 * keyboard and a screen reader bring nothing else.
 */
export function usePress(press: Pressed) {
  const isAnswered = useRef(false)
  return {
    onPointerDown(event: PointerEvent & { currentTarget: HTMLElement }) {
      if (event.button !== 0) return
      isAnswered.current = true
      press(event)
    },
    onClick(event: MouseEvent & { currentTarget: HTMLElement }) {
      const wasAnswered = isAnswered.current && event.detail > 0
      isAnswered.current = false
      if (!wasAnswered) press(event)
    },
  }
}
