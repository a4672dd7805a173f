import { safeGet, safeRemove, safeSet } from '../../../core/platform/storage'

/**
 * A stored choice that is read again only when its text changed: another page or a sign-out may have
 * written it. After a failed write the new value still holds for this run.
 */
export function storedValue<Value>(key: string, parse: (stored: unknown) => Value) {
  let text: string | null | undefined
  let value: Value
  const remember = (next: Value) => {
    text = safeGet(key)
    value = next
  }
  return {
    get(): Value {
      const now = safeGet(key)
      if (now !== text) {
        text = now
        value = parse(parseJson(now))
      }
      return value
    },
    set(next: Value) {
      safeSet(key, JSON.stringify(next))
      remember(next)
    },
    remove() {
      safeRemove(key)
      remember(parse(undefined))
    },
  }
}

/** The value of a JSON text, or nothing for a missing or malformed one. */
export function parseJson(text: string | null): unknown {
  try {
    return text === null ? undefined : JSON.parse(text)
  } catch {
    return undefined
  }
}
