import { registerPlugin } from '@capacitor/core'

/** A key that outlives the app's data on Android, so that a family finds its stories after a new install. */
type DeviceKeyPlugin = { key: () => Promise<{ key?: unknown }> }

export const deviceKeyPlugin = registerPlugin<DeviceKeyPlugin>('DeviceKey')
