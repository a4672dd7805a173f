import { useEffect } from 'preact/hooks'
import { useRedraw } from '../core/platform/store'

/** Draws the component again every so often; it reads the clock itself. */
export function useTicker(periodMs: number) {
  const redraw = useRedraw()
  useEffect(() => {
    const timer = setInterval(redraw, periodMs)
    return () => clearInterval(timer)
  }, [periodMs])
}
