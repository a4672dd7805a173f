import { registerPlugin } from '@capacitor/core'
import type { CapacitorUpdaterPlugin } from '@capgo/capacitor-updater'

/** Keeps the downloaded bundles of the page's own files. The package's own entry would also patch the history. */
type UpdaterPlugin = Pick<
  CapacitorUpdaterPlugin,
  'current' | 'getDeviceId' | 'list' | 'download' | 'set' | 'reset' | 'delete' | 'notifyAppReady'
>

export const Updater = registerPlugin<UpdaterPlugin>('CapacitorUpdater')
