import { useEffect, useReducer } from 'preact/hooks'
import { parseJson } from './outside'
import { safeGet, safeRemove, safeSet } from './storage'

/** Tells that something happened, or that a value has changed which is kept elsewhere. */
type Notifier<Facts extends unknown[] = []> = {
  notify: (...facts: Facts) => void
  /** How many notices there were. */
  get: () => number
  /** Calls back on every notice; answers how to stop that. */
  on: (listener: (...facts: Facts) => void) => () => void
}

export function createNotifier<Facts extends unknown[] = []>(): Notifier<Facts> {
  const listeners = new Set<(...facts: Facts) => void>()
  let notices = 0
  return {
    notify(...facts) {
      notices++
      for (const listener of [...listeners]) listener(...facts)
    },
    get: () => notices,
    on(listener) {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },
  }
}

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
  const { notify, on } = createNotifier()
  return {
    get: () => current,
    set(value) {
      if (Object.is(value, current)) return
      current = value
      notify()
    },
    on,
  }
}

/** A store whose value outlives the page; without a value of its own it has the usual one. */
type SavedStore<Value> = Store<Value> & {
  remove: () => void
  /** Tells the listeners that the value may have changed behind the store's back, as by a sign-out. */
  reread: () => void
}

/** It is read again when its text has changed: another page or a sign-out may have written it. */
function keptStore<Value>(
  key: string,
  read: (text: string | null) => Value,
  write: (value: Value) => string,
): SavedStore<Value> {
  const { notify, on } = createNotifier()
  let known: { text: string | null; value: Value } | undefined

  function get(): Value {
    const text = safeGet(key)
    if (known?.text !== text) known = { text, value: read(text) }
    return known.value
  }
  /** A storage that refuses costs the next start, not this one. */
  function hold(next: Value, before: Value) {
    known = { text: safeGet(key), value: next }
    if (!Object.is(next, before)) notify()
  }

  return {
    get,
    set(next) {
      const before = get()
      safeSet(key, write(next))
      hold(next, before)
    },
    remove() {
      const before = get()
      safeRemove(key)
      hold(read(null), before)
    },
    reread: notify,
    on,
  }
}

/** Kept as JSON. `check` answers the sound value, or nothing for a malformed one. */
export const savedStore = <Value>(
  key: string,
  check: (stored: unknown) => Value | undefined,
  fallback: Value,
): SavedStore<Value> => keptStore(key, (text) => check(parseJson(text)) ?? fallback, JSON.stringify)

/** A switch that somebody can turn. */
export const savedSwitch = (key: string, usual: boolean): SavedStore<boolean> =>
  keptStore(
    key,
    (text) => text === '1' || (text !== '0' && usual),
    (isOn) => (isOn ? '1' : '0'),
  )

/** One of a few. */
export const savedChoice = <Choice extends string | number>(
  key: string,
  choices: readonly Choice[],
  usual: Choice,
): SavedStore<Choice> =>
  keptStore(key, (text) => choices.find((choice) => String(choice) === text) ?? usual, String)

/** The value of a store in a component, which is drawn again on every change; or the count of a notifier. */
export function useStore<Value>(store: Pick<Store<Value>, 'get' | 'on'>): Value {
  const redraw = useRedraw()
  const drawn = store.get()
  useEffect(() => {
    const stop = store.on(redraw)
    // A change between drawing and listening would otherwise be missed.
    if (!Object.is(drawn, store.get())) redraw()
    return stop
  }, [store])
  return drawn
}

/** Answers how to draw the component again. */
export function useRedraw(): () => void {
  const [, redraw] = useReducer((count: number, _: undefined) => count + 1, 0)
  return () => redraw(undefined)
}
