/** Page storage that may be full, closed or forbidden: every failure is an ordinary answer here. */
export function safeGet(key: string): string | null {
  try {
    return localStorage.getItem(key)
  } catch {
    return null
  }
}

type MakeRoom = (key: string, length: number) => () => void
let makeRoom: MakeRoom | undefined

/** Connects what takes out, of a full storage, what is worth less than something new; it answers how to put that back. */
export const connectRoom = (make: MakeRoom) => {
  makeRoom = make
}

/** Answers whether the value is kept. */
export function safeSet(key: string, value: string): boolean {
  if (write(key, value)) return true
  const putBack = makeRoom?.(key, value.length)
  const isKept = putBack !== undefined && write(key, value)
  if (!isKept) putBack?.()
  return isKept
}

/** Answers whether there was room. */
export function write(key: string, value: string): boolean {
  try {
    localStorage.setItem(key, value)
    return true
  } catch {
    return false
  }
}

export function safeRemove(key: string): void {
  try {
    localStorage.removeItem(key)
  } catch {
    // What can't be reached can't be read later either.
  }
}

/** Whether the key exists. A storage that can't be asked counts as yes, so that nothing is repeated. */
export function safeHas(key: string): boolean {
  try {
    return localStorage.getItem(key) !== null
  } catch {
    return true
  }
}

/** What somebody set a switch to; nothing while nobody has touched it. */
export function readSwitch(key: string): boolean | undefined {
  const stored = safeGet(key)
  return stored === '1' || (stored === '0' ? false : undefined)
}

export const saveSwitch = (key: string, isOn: boolean) => safeSet(key, isOn ? '1' : '0')

/** Which of these choices is kept, if any. */
export function readChoice<Choice extends string | number>(
  key: string,
  choices: readonly Choice[],
): Choice | undefined {
  const stored = safeGet(key)
  return choices.find((choice) => String(choice) === stored)
}

/** Whether something else is kept, or nothing. A storage that can't be asked answers no: nothing is told twice. */
export function safeDiffers(key: string, value: string): boolean {
  try {
    return localStorage.getItem(key) !== value
  } catch {
    return false
  }
}

/** All keys that begin with one of the prefixes. */
export function safeKeys(...prefixes: string[]): string[] {
  try {
    return Object.keys(localStorage).filter((key) => prefixes.some((prefix) => key.startsWith(prefix)))
  } catch {
    return []
  }
}

/** What there was no room for, and what it was to replace. */
const refused = new Map<string, { value: string; before: string | null }>()

/** Page storage for what must not get lost on the way: a value it refuses lasts for the run at least. */
export const pageStore = {
  getItem: (key: string): string | null => refused.get(key)?.value ?? safeGet(key),
  /** Answers whether the next start will find the value, too. */
  setItem(key: string, value: string): boolean {
    const isKept = safeSet(key, value)
    if (isKept) {
      refused.delete(key)
      pageStore.tryAgain()
    } else refused.set(key, { value, before: safeGet(key) })
    return isKept
  },
  /** There may be room again for what was refused; what another open page has written meanwhile stays. */
  tryAgain(): void {
    for (const [key, { value, before }] of refused) {
      if (safeGet(key) === before && write(key, value)) refused.delete(key)
    }
  },
  removeItem(key: string): void {
    refused.delete(key)
    safeRemove(key)
  },
  /** All keys that begin with one of the prefixes. */
  keys: (...prefixes: string[]): string[] => {
    const kept = [...refused.keys()].filter((key) => prefixes.some((prefix) => key.startsWith(prefix)))
    return [...new Set([...safeKeys(...prefixes), ...kept])]
  },
}
