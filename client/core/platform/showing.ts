/**
 * An answer belongs to what was shown when it was asked for. When it comes, the parent may be elsewhere: it then
 * updates what is kept, and opens, closes, starts, orders and shares nothing. Whoever waits takes a signal first, and
 * asks afterwards whether it is `aborted`.
 */

import { useLayoutEffect, useMemo } from 'preact/hooks'

/**
 * Aborted once the component has gone or shows something else: another of the values named here. Take it from the
 * drawing in which the work began.
 */
export function useShowing(...what: readonly unknown[]): AbortSignal {
  const showing = useMemo(() => new AbortController(), what)
  useLayoutEffect(() => () => showing.abort(), [showing])
  return showing.signal
}

/** The same without a component: each call begins something new, and aborts the signal of what was begun before. */
export function newestOnly(): () => AbortSignal {
  let newest: AbortController | undefined
  return () => {
    newest?.abort()
    newest = new AbortController()
    return newest.signal
  }
}
