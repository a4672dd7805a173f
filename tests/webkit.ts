import { resolve } from 'node:path'
import { defineBrowserProvider, parseKeyDef } from '@vitest/browser'
import { startWebKit } from '../scripts/webkit.mjs'

type Place = { x: number; y: number }
type Drag = { sourcePosition?: Place; targetPosition?: Place; steps?: number }

declare module 'vitest/browser' {
  /** What `userEvent` and locators ask of a browser, as far as our tests use them. */
  interface BrowserCommands {
    __vitest_click: (selector: string, options?: { position?: Place }) => Promise<void>
    __vitest_dragAndDrop: (source: string, target: string, options?: Drag) => Promise<void>
    __vitest_fill: (selector: string, text: string) => Promise<void>
    __vitest_type: (selector: string, text: string) => Promise<{ unreleased: string[] }>
    __vitest_keyboard: (text: string) => Promise<{ unreleased: string[] }>
    __vitest_tab: () => Promise<{ unreleased: string[] }>
    __vitest_cleanup: () => Promise<void>
  }
}

/**
 * What an iPhone has and WebKit on Linux hasn't. A test that can't do without it carries the name as its tag,
 * and is left out there.
 */
const MISSING = {
  'stored-size': 'There is no navigator.storage.',
  'live-video': 'Debian builds it without RTCPeerConnection.',
  'exact-sound': 'A decoded sound bends more where it begins and ends.',
  'sure-playback': 'A film or voice may stand still as it starts.',
}
export const tagsIn = (browser: 'chromium' | 'webkit') =>
  Object.entries(MISSING).map(([name, description]) => ({
    name,
    description,
    skip: browser === 'webkit',
  }))

/** Runs page tests in WebKit. */
export const webkit = () =>
  defineBrowserProvider({
    name: 'webkit',
    providerFactory({ browser }) {
      let started: ReturnType<typeof startWebKit> | undefined
      const send = async (path: string, body: object) => {
        started ??= startWebKit()
        return (await started).send(path, body)
      }
      /** Calls what `webkitFrame.ts` offers in the frame of the tests. */
      const call = (name: string, ...args: unknown[]) =>
        send('/execute/sync', {
          script: 'return frames[0][arguments[0]](...arguments[1])',
          args: [name, args],
        })
      const act = (type: 'pointer' | 'key', actions: object[]) =>
        send('/actions', { actions: [{ type, id: type, actions }] })

      async function click(selector: string, place?: Place) {
        await act('pointer', [moveTo(await call('placeOf', selector, place)), DOWN, UP])
      }
      async function press(text: string) {
        await send('/execute/sync', { script: 'frames[0].focus()', args: [] })
        await act('key', parseKeyDef(text).flatMap(strokeOf))
        return { unreleased: [] }
      }

      browser?.registerCommand('__vitest_click', (_, selector, options) => click(selector, options?.position))
      browser?.registerCommand('__vitest_dragAndDrop', async (_, source, target, options = {}) => {
        const from: Place = await call('placeOf', source, options.sourcePosition)
        await act('pointer', [moveTo(from), DOWN])
        // What is dragged may make room for itself.
        const to: Place = await call('placeOf', target, options.targetPosition)
        await act('pointer', [...wayFrom(from, to, options.steps).map(moveTo), UP])
      })
      browser?.registerCommand('__vitest_fill', (_, selector, text) => call('write', selector, text))
      browser?.registerCommand('__vitest_type', async (_, selector, text) => {
        await click(selector)
        return press(text)
      })
      browser?.registerCommand('__vitest_keyboard', (_, text) => press(text))
      browser?.registerCommand('__vitest_tab', () => press('{Tab}'))
      browser?.registerCommand('__vitest_cleanup', async () => {})

      return {
        name: 'webkit',
        supportsParallelism: false,
        // Playwright's locators are plain selectors: they do here, too.
        initScripts: [resolve('node_modules/@vitest/browser-playwright/dist/locators.js')],
        getCommandsContext: () => ({}),
        openPage: async (_, url) => {
          await send('/url', { url })
        },
        close: async () => (await started)?.close(),
      }
    },
  })

const DOWN = { type: 'pointerDown', button: 0 }
const UP = { type: 'pointerUp', button: 0 }
const moveTo = ({ x, y }: Place) => ({ type: 'pointerMove', duration: 0, x, y })

function wayFrom(from: Place, to: Place, steps = 1): Place[] {
  const between = (start: number, end: number, step: number) =>
    Math.round(start + ((end - start) * step) / steps)
  return Array.from({ length: steps }, (_, at) => ({
    x: between(from.x, to.x, at + 1),
    y: between(from.y, to.y, at + 1),
  }))
}

/** What WebDriver calls the keys that write nothing. */
const KEYS: Record<string, string> = {
  Backspace: '\uE003',
  Tab: '\uE004',
  Enter: '\uE007',
  Escape: '\uE00C',
  End: '\uE010',
  Home: '\uE011',
  ArrowLeft: '\uE012',
  ArrowUp: '\uE013',
  ArrowRight: '\uE014',
  ArrowDown: '\uE015',
}

function strokeOf({ keyDef: { key = '' } }: ReturnType<typeof parseKeyDef>[number]) {
  const value = KEYS[key] ?? key
  return [
    { type: 'keyDown', value },
    { type: 'keyUp', value },
  ]
}
