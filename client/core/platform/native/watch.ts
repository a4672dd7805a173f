import { registerPlugin } from '@capacitor/core'

/** The family's app on a watch. */
type WatchPlugin = {
  /** What the watch needs to know of the phone, as JSON. */
  setContext: (context: { json: string }) => Promise<void>
}

export const Watch = registerPlugin<WatchPlugin>('Watch')
