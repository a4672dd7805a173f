import { useEffect } from 'preact/hooks'
import { useRedraw } from '../core/platform/store'

/** Draws the component again every so often, or not at all without a period; it reads the clock itself. */
export function useTicker(periodMs: number | undefined) {
  const redraw = useRedraw()
  useEffect(() => {
    if (periodMs === undefined) return
    const timer = setInterval(redraw, periodMs)
    return () => clearInterval(timer)
  }, [periodMs])
}
