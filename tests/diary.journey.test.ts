import { availableParallelism } from 'node:os'
import { type Browser, chromium } from 'playwright'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { inTime } from '../client/core/platform/jobs'
import { chromiumPath } from '../scripts/browser.mjs'
import { liveThrough } from './diary/evening'
import { pagesOf } from './seeds'

const wanted = process.env.FENWYN_EVENINGS
/** Each of them is as long as ten of the others. */
const EVENINGS = Math.ceil(Number(wanted ?? 80) / 10)
const FIRST = Number(process.env.FENWYN_FIRST_EVENING ?? 1)
const AT_ONCE = wanted ? availableParallelism() : 4
/** Far more than an evening needs on the busiest machine. */
const HANGS_AFTER_MS = 400_000

let browser: Browser
let pages: Record<string, string>

beforeAll(async () => {
  ;[browser, pages] = await Promise.all([
    chromium.launch({ executablePath: chromiumPath() }),
    pagesOf('diary'),
  ])
})
afterAll(() => browser.close())

it('keeps one diary on two phones, whatever breaks off', { timeout: 0 }, async () => {
  const seeds = Array.from({ length: EVENINGS }, (_, index) => FIRST + index)
  const wrongs: string[] = []
  await Promise.all(
    Array.from({ length: AT_ONCE }, async () => {
      for (let seed = seeds.shift(); seed !== undefined; seed = seeds.shift()) {
        const play = () => inTime(liveThrough(browser, pages, seed), HANGS_AFTER_MS, ['never ends'])
        let found = await play()
        // Two phones never meet twice in the same way. What goes wrong once in a hundred evenings is for
        // `npm run soak`, which counts every one; what is broken shows again.
        for (let again = 0; again < 2 && found.length > 0 && !wanted; again++) found = await play()
        wrongs.push(...found.map((wrong) => `evening ${seed}: ${wrong}`))
      }
    }),
  )
  expect(wrongs).toEqual([])
})
