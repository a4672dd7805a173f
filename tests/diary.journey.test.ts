import { availableParallelism } from 'node:os'
import { type Browser, chromium } from 'playwright'
import { beforeAll, expect, it } from 'vitest'
import { inTime } from '../client/core/platform/jobs'
import { chromiumPath } from '../scripts/browser.mjs'
import { liveThroughInBrowser } from './diary/inBrowsers'
import { pagesOf } from './seeds'

const wanted = process.env.FENWYN_EVENINGS
/** Each of them is as long as ten of the others. */
const EVENINGS = Math.ceil(Number(wanted ?? 80) / 10)
const FIRST = Number(process.env.FENWYN_FIRST_EVENING ?? 1)
const AT_ONCE = Number(process.env.FENWYN_AT_ONCE) || (wanted ? availableParallelism() : 4)
/** Far more than an evening needs on the busiest machine. */
const HANGS_AFTER_MS = 400_000

/** After some hundred of them a browser closes by itself. */
const EVENINGS_A_BROWSER = 150

let pages: Record<string, string>

beforeAll(async () => {
  pages = await pagesOf('diary')
})

it('keeps one diary on two phones, whatever breaks off', { timeout: 0 }, async () => {
  const seeds = Array.from({ length: EVENINGS }, (_, index) => FIRST + index)
  const wrongs: string[] = []
  while (seeds.length > 0) {
    const browser = await chromium.launch({ executablePath: chromiumPath() })
    const next = seeds.splice(0, EVENINGS_A_BROWSER)
    const playOn = async () => {
      for (let seed = next.shift(); seed !== undefined; seed = next.shift()) {
        const found = await play(browser, seed)
        wrongs.push(...found.map((wrong) => `evening ${seed}: ${wrong}`))
      }
    }
    await Promise.all(Array.from({ length: AT_ONCE }, playOn))
    await browser.close()
  }
  expect(wrongs).toEqual([])
})

/**
 * Two phones never meet twice in the same way. What goes wrong once in a hundred evenings is for `npm run soak`, which
 * counts every one; what is broken shows again.
 */
async function play(browser: Browser, seed: number): Promise<string[]> {
  let found: string[] = []
  for (let tries = wanted ? 1 : 3; tries > 0; tries--) {
    const evening = liveThroughInBrowser(browser, pages, seed).catch((error) => [`breaks off: ${error}`])
    found = await inTime(evening, HANGS_AFTER_MS, ['never ends'])
    if (found.length === 0) break
  }
  return found
}
