/** Lives through many evenings, each from a seed of its own: the same seed makes the same choices. */

import { readFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { inTime } from '../client/core/platform/jobs'
import { chromiumPath } from '../scripts/browser.mjs'
import { bundle } from './bundle'
import type { Device } from './queue/frame'

const AT_ONCE = 8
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
  const browser = await chromium.launch({ executablePath: chromiumPath() })
  const seeds = Array.from({ length: count }, (_, index) => first + index)
  const wrongs: string[] = []
  try {
    await Promise.all(
      Array.from({ length: AT_ONCE }, async () => {
        const context = await browser.newContext()
        const page = await context.newPage()
        await page.goto(url)
        for (let seed = seeds.shift(); seed !== undefined; seed = seeds.shift()) {
          const evening = page.evaluate(
            ([on, chance]) => {
              const live: LiveThrough = Reflect.get(window, 'liveThrough')
              return live(on, chance)
            },
            [device, seed] as const,
          )
          const found = await inTime(evening, HANGS_AFTER_MS, undefined)
          if (!found) throw new Error(`evening ${seed} never ends`)
          wrongs.push(...found.map((wrong) => `evening ${seed}: ${wrong}`))
        }
        await context.close()
      }),
    )
  } finally {
    await browser.close()
  }
  return wrongs
}
