import { useEffect, useReducer } from 'preact/hooks'
import { onCdnChange } from '../../content/cdn'

/** Draws again when pictures and films come from another host. */
export function useMediaHost() {
  const [, redraw] = useReducer((count: number, _: undefined) => count + 1, 0)
  useEffect(() => onCdnChange(() => redraw(undefined)), [])
}
