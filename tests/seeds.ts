/** Lives through many evenings, each from a seed of its own: the same seed makes the same choices. */

import { readFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { inTime } from '../client/core/platform/jobs'
import { chromiumPath } from '../scripts/browser.mjs'
import { startWebKit } from '../scripts/webkit.mjs'
import { bundle } from './bundle'
import type { Device } from './queue/frame'

/** Each page of WebKit has a screen of its own. */
const AT_ONCE = { chromium: 8, webkit: 3 }
type Engine = keyof typeof AT_ONCE
/** Far more than an evening needs on the busiest machine: it hangs. */
const HANGS_AFTER_MS = 240_000

/** Lives through one evening; answers what went wrong. */
export type LiveThrough = (device: Device, seed: number) => Promise<string[]>

/** The pages of the evenings in a folder: `evenings.ts` runs them, each in frames with the app's code of `family.ts`. */
export async function pagesOf(folder: string): Promise<Record<string, string>> {
  const [family, evenings] = await Promise.all([bundle(`${folder}/family`), bundle(`${folder}/evenings`)])
  return {
    '/': '<!doctype html><body><script src="/evenings.js"></script>',
    '/page': readFileSync(new URL('queue/page.html', import.meta.url), 'utf8'),
    '/family.js': family,
    '/evenings.js': evenings,
  }
}

export async function liveThroughAll(url: string, device: Device, first: number, count: number) {
  const engine: Engine = process.env.FENWYN_ENGINE === 'webkit' ? 'webkit' : 'chromium'
  const { openPage, close } = await ENGINES[engine]()
  const seeds = Array.from({ length: count }, (_, index) => first + index)
  const wrongs: string[] = []
  try {
    await Promise.all(
      Array.from({ length: AT_ONCE[engine] }, async () => {
        const live = await openPage(url)
        for (let seed = seeds.shift(); seed !== undefined; seed = seeds.shift()) {
          const found = await inTime(live(device, seed), HANGS_AFTER_MS, undefined)
          if (!found) throw new Error(`evening ${seed} never ends`)
          wrongs.push(...found.map((wrong) => `evening ${seed}: ${wrong}`))
        }
      }),
    )
  } finally {
    await close()
  }
  return wrongs
}

type Pages = { openPage: (url: string) => Promise<LiveThrough>; close: () => Promise<unknown> }

const ENGINES: Record<Engine, () => Promise<Pages>> = {
  async chromium() {
    const browser = await chromium.launch({ executablePath: chromiumPath() })
    return {
      async openPage(url) {
        const context = await browser.newContext()
        const page = await context.newPage()
        await page.goto(url)
        return (device, seed) =>
          page.evaluate(
            ([on, chance]) => {
              const live: LiveThrough = Reflect.get(window, 'liveThrough')
              return live(on, chance)
            },
            [device, seed] as const,
          )
      },
      close: () => browser.close(),
    }
  },
  async webkit() {
    const browsers: Awaited<ReturnType<typeof startWebKit>>[] = []
    return {
      async openPage(url) {
        const browser = await startWebKit()
        browsers.push(browser)
        await browser.send('/timeouts', { script: HANGS_AFTER_MS })
        await browser.send('/url', { url })
        const script = 'const [device, seed, done] = arguments; liveThrough(device, seed).then(done)'
        return (device, seed) => browser.send('/execute/async', { script, args: [device, seed] })
      },
      close: () => Promise.all(browsers.map((browser) => browser.close())),
    }
  },
}
