/*
 * Keeps a list of app bundles in memory and answers the plugin calls that download, choose and
 * remove them. The plugin and the returned `state` share the running id and the download log, so a
 * test can read or change what the next call works with.
 */
import { type Plugin, Refusal } from './plugin'

type Bundle = { id: string; version: string; status: 'success' | 'pending' }

const BUILT_IN: Bundle = { id: 'builtin', version: 'builtin', status: 'success' }

/** The phone's keeper of downloaded bundles; it outlives every page. */
export function updater() {
  let bundles: Bundle[] = [BUILT_IN]
  const state = {
    /** The id of the bundle that the next page comes from. */
    running: BUILT_IN.id,
    downloads: [] as Record<string, unknown>[],
    /** Every archive arrives cut off. */
    isBroken: false,
  }
  // Deleting the running bundle leaves its id in `state.running`; the lookup then finds nothing
  // and answers with the built-in bundle.
  const current = () => bundles.find(({ id }) => id === state.running) ?? BUILT_IN
  const plugin: Plugin = {
    current: () => ({ bundle: current(), native: '1' }),
    getDeviceId: () => ({ deviceId: 'test-device' }),
    list: () => ({ bundles }),
    download(options) {
      // Noted before the refusal, so failed downloads are in the log too.
      state.downloads.push(options)
      if (state.isBroken) throw new Refusal('CHECKSUM', 'The checksum does not match')
      const version = String(options.version)
      const bundle: Bundle = { id: `bundle-${version}`, version, status: 'pending' }
      bundles = [...bundles, bundle]
      return bundle
    },
    set({ id }) {
      state.running = String(id)
    },
    reset() {
      state.running = BUILT_IN.id
    },
    delete({ id }) {
      bundles = bundles.filter((bundle) => bundle.id !== id)
    },
    notifyAppReady: () => ({ bundle: current() }),
  }
  return { plugin, state }
}
