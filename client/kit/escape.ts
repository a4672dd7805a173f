import { useEffect } from 'preact/hooks'
import { useLatest } from './latest'

/** What Escape would close, the lowest first: sheets, and parts of them that have a way back of their own. */
const layers: object[] = []

/** Lays a thing on top of the others. Answers how to take it away. */
export function layOnTop(layer: object): () => void {
  layers.push(layer)
  return () => {
    layers.splice(layers.indexOf(layer), 1)
  }
}

export const isOnTop = (layer: object) => layers.at(-1) === layer

/** Escape closes what lies on top; the sheet under it doesn't hear of it. */
export function useEscape(close: () => void, isOpen = true) {
  const latest = useLatest(close)
  useEffect(() => {
    if (!isOpen) return
    const typed = (event: KeyboardEvent) => {
      if (event.key !== 'Escape' || !isOnTop(typed)) return
      event.stopImmediatePropagation()
      latest.current()
    }
    const leave = layOnTop(typed)
    addEventListener('keydown', typed, true)
    return () => {
      leave()
      removeEventListener('keydown', typed, true)
    }
  }, [isOpen])
}
