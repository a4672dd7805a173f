import { useCallback, useLayoutEffect, useRef } from 'preact/hooks'
import { useLatest } from './latest'

/** A callback that does its work the first time it is called after the component mounted, and never again. */
export function useOnce<Args extends unknown[]>(work: (...args: Args) => void): (...args: Args) => void {
  const latest = useLatest(work)
  const isArmed = useRef(false)
  useLayoutEffect(() => {
    isArmed.current = true
    return () => {
      isArmed.current = false
    }
  }, [])
  return useCallback((...args: Args) => {
    if (!isArmed.current) return
    isArmed.current = false
    latest.current(...args)
  }, [])
}
