/**
 * The page storage of a device. In a browser each tab is a process with a view of its own: it sees at once what it
 * writes by itself, and a little later what another one writes.
 */

import type { Life } from './life'

const SLOWEST_MS = 4
/** For so little the app makes room itself: it lets go of a story that was opened once. */
const NOTE_LENGTH = 8

type View = {
  life: Life
  storage: PageStorage
  /** How many changes of a key are on their way from here: until then those of others don't count. */
  sent: Map<string, number>
  /** The ways of what it changes, and of what it hears of others. */
  post: (job: () => void) => void
  hear: (job: () => void) => void
  tell: (key: string, value: string | undefined) => void
}

export type PageStorages = ReturnType<typeof createPageStorages>

export function createPageStorages(disk: { isFull: boolean }) {
  const kept = new Map<string, string>()
  const views = new Set<View>()

  function keep(key: string, value: string | undefined) {
    if (value === undefined) kept.delete(key)
    else kept.set(key, value)
  }

  function send(from: View, key: string, value: string | undefined) {
    from.sent.set(key, (from.sent.get(key) ?? 0) + 1)
    let hasArrived = false
    const arrive = () => {
      if (hasArrived) return
      hasArrived = true
      forgetEnd()
      keep(key, value)
      // It hears of that after all that came before.
      from.hear(() => from.sent.set(key, (from.sent.get(key) ?? 0) - 1))
      for (const view of views) if (view !== from) view.hear(() => view.tell(key, value))
    }
    // What was sent outlives its page.
    const forgetEnd = from.life.onEnd(arrive)
    from.post(arrive)
  }

  return {
    /** What a page finds when it is opened; `onChange` hears of what others change. */
    on(life: Life, onChange: (key: string) => void): PageStorage {
      const storage = new PageStorage(kept, (key, value) => {
        if (!life.isOpen()) return false
        const growth = (value ?? '').length - String(storage.getItem(key) ?? '').length
        if (disk.isFull && growth > NOTE_LENGTH) throw new DOMException('No room', 'QuotaExceededError')
        send(view, key, value)
        return true
      })
      const view: View = {
        life,
        storage,
        ...{ sent: new Map(), post: life.post(SLOWEST_MS), hear: life.post(SLOWEST_MS) },
        tell(key, value) {
          if (!life.isOpen() || (view.sent.get(key) ?? 0) > 0) return
          if (value === undefined) delete storage[key]
          else storage[key] = value
          onChange(key)
        },
      }
      views.add(view)
      life.onEnd(() => views.delete(view))
      return storage
    },
    getItem: (key: string) => kept.get(key) ?? null,
    everything: () => Object.fromEntries(kept),
    forget: () => kept.clear(),
  }
}

type Change = (key: string, value: string | undefined) => boolean

/** An object with its values, like the real one. */
class PageStorage {
  [key: string]: unknown
  readonly #change: Change

  constructor(values: Iterable<[string, string]>, change: Change) {
    this.#change = change
    Object.assign(this, Object.fromEntries(values))
  }

  getItem(key: string) {
    return Object.hasOwn(this, key) ? this[key] : null
  }

  setItem(key: string, value: unknown) {
    if (this.#change(key, String(value))) this[key] = String(value)
  }

  removeItem(key: string) {
    if (this.#change(key, undefined)) delete this[key]
  }

  clear() {
    for (const key of Object.keys(this)) this.removeItem(key)
  }
}
