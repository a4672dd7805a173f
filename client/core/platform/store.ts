import { useEffect, useReducer } from 'preact/hooks'

/** A value that outlives the screens, with an announcement of every change. */
export type Store<Value> = {
  get: () => Value
  /** Keeps the value and tells the listeners, unless it is the very same one. */
  set: (value: Value) => void
  /** Calls back on every change; answers how to stop that. */
  on: (listener: () => void) => () => void
}

export function createStore<Value>(initial: Value): Store<Value> {
  let current = initial
  const listeners = new Set<() => void>()
  return {
    get: () => current,
    set(value) {
      if (Object.is(value, current)) return
      current = value
      for (const listener of [...listeners]) listener()
    },
    on(listener) {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },
  }
}

/** The same, kept as JSON in page storage. `check` answers the sound value, or nothing for a malformed one. */
export function savedStore<Value>(
  key: string,
  check: (stored: unknown) => Value | undefined,
  fallback: Value,
): Store<Value> & { reload: () => void } {
  const store = createStore(readSaved(key, check, fallback))
  return {
    ...store,
    set(value) {
      try {
        localStorage.setItem(key, JSON.stringify(value))
      } catch {
        // A full or closed storage costs the next start, not this one.
      }
      store.set(value)
    },
    reload: () => store.set(readSaved(key, check, fallback)),
  }
}

function readSaved<Value>(
  key: string,
  check: (stored: unknown) => Value | undefined,
  fallback: Value,
): Value {
  try {
    const text = localStorage.getItem(key)
    return (text === null ? undefined : check(JSON.parse(text))) ?? fallback
  } catch {
    return fallback
  }
}

/** The store's value in a component, drawn again on every change. */
export function useStore<Value>(store: Store<Value>): Value {
  const [, redraw] = useReducer((count: number, _: undefined) => count + 1, 0)
  const drawn = store.get()
  useEffect(() => {
    const stop = store.on(() => redraw(undefined))
    // A change between drawing and listening would otherwise be missed.
    if (!Object.is(drawn, store.get())) redraw(undefined)
    return stop
  }, [store])
  return drawn
}
