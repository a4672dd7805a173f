import { useRef } from 'preact/hooks'

/** The value as it was last drawn, for what runs long after the drawing. */
export function useLatest<Value>(value: Value): { readonly current: Value } {
  const latest = useRef(value)
  latest.current = value
  return latest
}
