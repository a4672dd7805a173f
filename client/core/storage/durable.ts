import { pageStore } from '../platform/storage'

type StateStore = Pick<typeof pageStore, 'getItem' | 'setItem' | 'removeItem'> & {
  /** Ends when the phone has been given everything to keep. */
  tried?: () => Promise<void>
}

let store: StateStore = pageStore

/** Small values that must survive a wiped web view: in the phone's own store once that is read, until then in the page's. */
export const durableState: StateStore = {
  getItem: (key) => store.getItem(key),
  setItem: (key, value) => store.setItem(key, value),
  removeItem: (key) => store.removeItem(key),
  tried: async () => store.tried?.(),
}

export function connectStateStore(next: StateStore): void {
  store = next
}
