import { useEffect, useReducer } from 'preact/hooks'

/** Draws the component again every so often; it reads the clock itself. */
export function useTicker(periodMs: number) {
  const [, redraw] = useReducer((count: number, _: undefined) => count + 1, 0)
  useEffect(() => {
    const timer = setInterval(() => redraw(undefined), periodMs)
    return () => clearInterval(timer)
  }, [periodMs])
}
