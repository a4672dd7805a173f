import type { BrowserContext, Page } from 'playwright'
import { deviceParts } from './deviceParts'
import { createNotices } from './notices'
import { type Emit, type Plugin, Refusal } from './plugin'
import { storyPlayer } from './storyPlayer'
import { updater } from './updater'
import { createWidget } from './widget'

type Trouble = { kind: 'refuse'; refusal: Refusal } | { kind: 'hang' } | { kind: 'lose' }
type Call = { plugin: string; method: string; options: Record<string, unknown> }
type Answer = { value: unknown } | { error: { message: string; code?: string; data?: unknown } }

/**
 * The native shell of a phone, played by the test: the page meets the same bridge as on a real one.
 * Its state lives here, so it outlasts a reload and a killed page. A plugin that `changes` to nothing is missing,
 * as in older shells.
 */
export function createPhone(platform: 'ios' | 'android', changes: Record<string, Plugin | undefined> = {}) {
  const calls: Call[] = []
  const troubles = new Map<string, Trouble>()
  const pages = new Set<Page>()
  const disk = { free: Number.POSITIVE_INFINITY }

  const emit: Emit = (plugin, event, data) => {
    for (const page of pages) {
      page
        .evaluate(([name, type, detail]) => window.phoneEvent?.(name, type, detail), [
          plugin,
          event,
          data,
        ] as const)
        .catch(() => pages.delete(page))
    }
  }

  const notices = createNotices(platform)
  const widget = createWidget(notices.board.dismiss)
  const storySound = storyPlayer(emit)
  const plugins: Record<string, Plugin> = {
    ...deviceParts(platform, emit, disk, notices, widget),
    CapacitorUpdater: updater().plugin,
    StoryPlayer: storySound.methods,
  }
  for (const [name, plugin] of Object.entries(changes)) {
    if (plugin) plugins[name] = { ...plugins[name], ...plugin }
    else delete plugins[name]
  }

  let callsToLive = 0

  async function answer({ plugin, method, options }: Call): Promise<Answer> {
    calls.push({ plugin, method, options })
    if (callsToLive > 0 && --callsToLive === 0) {
      for (const page of pages) void page.close()
      return new Promise(() => {})
    }
    const trouble = troubles.get(`${plugin}.${method}`) ?? troubles.get(plugin)
    if (trouble?.kind === 'hang') return new Promise(() => {})
    try {
      if (trouble?.kind === 'refuse') throw trouble.refusal
      const value = await plugins[plugin]?.[method]?.(options)
      if (trouble?.kind === 'lose') return new Promise(() => {})
      return { value: value ?? {} }
    } catch (error) {
      if (!(error instanceof Error)) throw error
      const { code, data } = error instanceof Refusal ? error : { code: undefined, data: undefined }
      return { error: { message: error.message, code, data } }
    }
  }

  return {
    platform,
    calls,
    emit,
    disk,
    /** What waits to ring, what rang, and what was asked by itself. */
    notices: notices.board,
    /** The home screen and the lock screen. */
    widget: widget.board,
    /** The calls of one method, oldest first. */
    callsOf: (plugin: string, method: string) =>
      calls.filter((call) => call.plugin === plugin && call.method === method).map((call) => call.options),
    /** From now on a plugin, or one method of it (`Plugin.method`), answers with this failure. */
    refuse: (what: string, refusal: Refusal) => troubles.set(what, { kind: 'refuse', refusal }),
    /** From now on it neither acts nor answers. */
    hang: (what: string) => troubles.set(what, { kind: 'hang' }),
    /** From now on it acts, but the answer gets lost. */
    lose: (what: string) => troubles.set(what, { kind: 'lose' }),
    mend: (what: string) => troubles.delete(what),
    /** The system ends the app at this call from now, before the shell acts; at none when 0. */
    killAt(call: number) {
      callsToLive = call
    },
    /** A call comes in, or the headphones are pulled: the system pauses the story. */
    interruptSound: storySound.interrupt,
    finishStory: storySound.finish,
    isReading: storySound.isReading,
    /** The system's back button (Android). */
    pressBack: () => emit('App', 'backButton', { canGoBack: true }),
    /** The app goes to the background or comes back. */
    setActive: (isActive: boolean) => emit('App', 'appStateChange', { isActive }),
    /** Puts this shell around every page of a browser context. */
    async wrap(context: BrowserContext) {
      await context.exposeBinding('phoneCall', ({ page }, call: Call) => {
        pages.add(page)
        return answer(call)
      })
      const headers = Object.entries(plugins).map(([name, plugin]) => ({
        name,
        methods: [
          ...Object.keys(plugin).map((method) => ({ name: method, rtype: 'promise' })),
          { name: 'addListener', rtype: 'callback' },
          { name: 'removeListener', rtype: 'promise' },
          { name: 'removeAllListeners', rtype: 'promise' },
        ],
      }))
      await context.addInitScript(putBridge, { platform, headers })
    },
  }
}

export type Phone = ReturnType<typeof createPhone>

declare global {
  interface Window {
    phoneCall?: (call: Call) => Promise<Answer>
    phoneEvent?: (plugin: string, event: string, data: unknown) => void
  }
}

/** Runs in the page before its own scripts: the bridge as the native shell offers it. */
function putBridge({ platform, headers }: { platform: 'ios' | 'android'; headers: unknown }) {
  type Listener = { id: string; plugin: string; event: string; tell: (data: unknown) => void }
  let listeners: Listener[] = []
  let nextId = 1

  async function nativePromise(plugin: string, method: string, options: Record<string, unknown> = {}) {
    if (method === 'removeListener' || method === 'removeAllListeners') {
      listeners = listeners.filter(
        (one) => one.plugin !== plugin || (method === 'removeListener' && one.id !== options.callbackId),
      )
      return {}
    }
    const answer = await window.phoneCall?.({ plugin, method, options })
    if (!answer) throw new Error('No phone')
    if ('value' in answer) return answer.value
    throw Object.assign(new Error(answer.error.message), { code: answer.error.code, data: answer.error.data })
  }

  async function nativeCallback(
    plugin: string,
    _method: string,
    options: { eventName: string },
    tell: (data: unknown) => void,
  ) {
    const id = String(nextId++)
    listeners.push({ id, plugin, event: options.eventName, tell })
    return id
  }

  window.phoneEvent = (plugin, event, data) => {
    for (const one of [...listeners]) if (one.plugin === plugin && one.event === event) one.tell(data)
  }
  const bridge = { postMessage() {} }
  Object.assign(window, {
    Capacitor: { isNativePlatform: () => true, PluginHeaders: headers, nativePromise, nativeCallback },
    ...(platform === 'android' ? { androidBridge: bridge } : { webkit: { messageHandlers: { bridge } } }),
  })
}
