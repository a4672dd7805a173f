/** What a phone and a page offer to code that a test runs without either. */

import { vi } from 'vitest'
import { deviceParts } from './deviceParts'
import type { Disk } from './files'
import type { Plugin } from './plugin'

/** Puts a phone's shell around code that runs without a page; to be called before that code is imported. */
export function putShell(platform: 'ios' | 'android') {
  const shell: { parts: Record<string, Plugin>; disk: Disk; renew: () => void } = {
    parts: {},
    disk: { free: 0 },
    renew() {
      shell.disk = { free: Number.POSITIVE_INFINITY }
      shell.parts = deviceParts(platform, () => {}, shell.disk)
    },
  }
  shell.renew()
  const bridge = { postMessage() {} }
  vi.stubGlobal('androidBridge', platform === 'android' ? bridge : undefined)
  vi.stubGlobal('webkit', platform === 'ios' ? { messageHandlers: { bridge } } : undefined)
  vi.stubGlobal('Capacitor', {
    PluginHeaders: Object.entries(shell.parts).map(([name, methods]) => ({
      name,
      methods: [
        ...Object.keys(methods).map((method) => ({ name: method, rtype: 'promise' })),
        { name: 'addListener', rtype: 'callback' },
      ],
    })),
    nativePromise: async (plugin: string, method: string, options: Record<string, unknown> = {}) =>
      shell.parts[plugin]?.[method]?.(options),
    nativeCallback: async () => 'listener',
  })
  return shell
}

/** Page storage as an object with its values, like the real one. */
export class TestStorage {
  [key: string]: unknown
}
Object.defineProperties(TestStorage.prototype, {
  getItem: {
    value(key: string) {
      return this[key] ?? null
    },
  },
  setItem: {
    value(key: string, value: string) {
      this[key] = value
    },
  },
  removeItem: {
    value(key: string) {
      delete this[key]
    },
  },
})
