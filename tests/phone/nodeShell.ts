/** What a phone and a page offer to code that a test runs without either. */

import { vi } from 'vitest'
import { deviceParts } from './deviceParts'
import type { Disk } from './files'
import { createNotices } from './notices'
import { createWidget } from './widget'

type Platform = 'ios' | 'android'
type Shell = ReturnType<typeof newParts> & {
  /** A new phone in place of the last one, of the same kind or another. */
  renew: (platform?: Platform) => void
}

function newParts(platform: Platform) {
  const disk: Disk = { free: Number.POSITIVE_INFINITY }
  const notices = createNotices(platform)
  const widget = createWidget(notices.board.dismiss)
  const parts = deviceParts(platform, () => {}, disk, notices, widget)
  return { parts, disk, notices: notices.board, widget: widget.board }
}

/** Puts a phone's shell around code that runs without a page; to be called before that code is imported. */
export function putShell(first: Platform) {
  const shell: Shell = {
    ...newParts(first),
    renew(platform = first) {
      Object.assign(shell, newParts(platform))
      putBridge(platform)
    },
  }
  putBridge(first)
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

/** By its bridge the page knows which system it runs on. */
function putBridge(platform: Platform) {
  const bridge = { postMessage() {} }
  vi.stubGlobal('androidBridge', platform === 'android' ? bridge : undefined)
  vi.stubGlobal('webkit', platform === 'ios' ? { messageHandlers: { bridge } } : undefined)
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
