import { registerPlugin } from '@capacitor/core'

/** What the app store offers to the app. Never called in a browser. */
type ReviewPlugin = {
  /** Shows the store's review prompt; `done` when it was shown. */
  ask: () => Promise<{ done: boolean }>
  source: () => Promise<{ testFlight?: boolean; store?: string | null }>
  /** The build number of an update that waits in the store, 0 for none. */
  update: () => Promise<{ code: number }>
  /** `done` when the update was installed from inside the app. */
  startUpdate: () => Promise<{ done: boolean }>
  /** The platform's token that tells which advertisement led here (iOS). */
  adToken: () => Promise<{ token: string }>
}

export const reviewPlugin = registerPlugin<ReviewPlugin>('Review')
