import { pageStore } from '../platform/storage'

type StateStore = Pick<typeof pageStore, 'getItem' | 'setItem' | 'removeItem'> & {
  /** Ends when the phone has been given everything to keep. */
  tried?: () => Promise<void>
  /** The phone's own store couldn't be read, and may hold more than this one. */
  isUnread?: true
}

let store: StateStore = pageStore

/** Small values that must survive a wiped web view: in the phone's own store once that is read, until then in the page's. */
export const durableState = {
  getItem: (key: string) => store.getItem(key),
  setItem: (key: string, value: string) => store.setItem(key, value),
  removeItem: (key: string) => store.removeItem(key),
  tried: async () => store.tried?.(),
  isUnread: () => store.isUnread === true,
}

export function connectStateStore(next: StateStore): void {
  store = next
}
