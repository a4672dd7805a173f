import { createDecipheriv, createHash, publicDecrypt } from 'node:crypto'
import { type Plugin, Refusal } from './plugin'
import type { Releases } from './releases'

type Bundle = { id: string; version: string; status: 'success' | 'pending' }

const BUILT_IN: Bundle = { id: 'builtin', version: 'builtin', status: 'success' }

type Maker = Pick<Releases, 'archives' | 'publicKey'>
const NOBODY: Maker = { archives: new Map(), publicKey: '' }

/** The phone's keeper of downloaded bundles; it outlives every page, and knows the maker's key. */
export function updater({ archives, publicKey }: Maker = NOBODY) {
  let bundles: Bundle[] = [BUILT_IN]
  let lastConfirmed = BUILT_IN.id
  const state = {
    /** The id of the bundle that the next page comes from. */
    running: BUILT_IN.id,
    downloads: [] as Record<string, unknown>[],
    /** The page of the new bundle did not confirm in time that it works. */
    rollBack() {
      bundles = bundles.filter(({ id }) => id !== state.running)
      state.running = lastConfirmed
    },
  }
  const current = () => bundles.find(({ id }) => id === state.running) ?? BUILT_IN

  function checkArchive({ url, checksum, sessionKey }: Record<string, unknown>) {
    const archive = archives.get(new URL(String(url)).pathname)
    if (!archive) throw new Refusal('NOT_FOUND')
    try {
      const [start = '', key = ''] = String(sessionKey).split(':')
      const secret = publicDecrypt(publicKey, Buffer.from(key, 'base64'))
      const decipher = createDecipheriv('aes-128-cbc', secret, Buffer.from(start, 'base64'))
      const page = Buffer.concat([decipher.update(archive), decipher.final()])
      const sum = publicDecrypt(publicKey, Buffer.from(String(checksum), 'hex'))
      if (createHash('sha256').update(page).digest().equals(sum)) return
    } catch {
      // Whatever can't be decrypted was not made by the holder of the key.
    }
    throw new Refusal('CHECKSUM', 'The archive is not the signed one')
  }

  const plugin: Plugin = {
    current: () => ({ bundle: current(), native: '1' }),
    getDeviceId: () => ({ deviceId: 'test-device' }),
    list: () => ({ bundles }),
    download(options) {
      state.downloads.push(options)
      if (!options.manifest) checkArchive(options)
      const version = String(options.version)
      const bundle: Bundle = { id: `bundle-${version}`, version, status: 'pending' }
      bundles = [...bundles, bundle]
      return bundle
    },
    set({ id }) {
      state.running = String(id)
    },
    reset() {
      state.running = lastConfirmed = BUILT_IN.id
    },
    delete({ id }) {
      bundles = bundles.filter((bundle) => bundle.id !== id)
    },
    notifyAppReady() {
      lastConfirmed = state.running
      return { bundle: current() }
    },
  }
  return { plugin, state }
}
