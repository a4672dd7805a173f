import { readFileSync } from 'node:fs'
import { chromium } from 'playwright'
import { build } from 'vite'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { inTime } from '../client/core/platform/jobs'
import { chromiumPath } from '../scripts/browser.mjs'
import type { liveThrough } from './queue/evenings'
import { listen } from './queue/service'

const EVENINGS = Number(process.env.FENWYN_EVENINGS ?? 240)
const FIRST = Number(process.env.FENWYN_FIRST_EVENING ?? 1)
const AT_ONCE = 8
/** Far more than an evening needs on the busiest machine: it hangs. */
const HANGS_AFTER_MS = 240_000

const browser = chromium.launch({ executablePath: chromiumPath() })
let service: Awaited<ReturnType<typeof listen>>

beforeAll(async () => {
  const [family, evenings] = await Promise.all([bundle('family'), bundle('evenings')])
  service = await listen({
    '/': '<!doctype html><body><script src="/evenings.js"></script>',
    '/page': readFileSync(new URL('queue/page.html', import.meta.url), 'utf8'),
    '/family.js': family,
    '/evenings.js': evenings,
  })
})

afterAll(async () => {
  await (await browser).close()
  service.close()
})

/** One script that a page loads at once: it is opened thousands of times. */
async function bundle(name: string): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      minify: true,
      rolldownOptions: {
        input: new URL(`queue/${name}.ts`, import.meta.url).pathname,
        output: { format: 'iife', codeSplitting: false },
      },
    },
  })
  const [bundled] = [built].flat()
  if (!bundled || !('output' in bundled)) throw new Error('Nothing was built')
  return bundled.output[0].code
}

it.for(['web', 'ios', 'android'] as const)(
  'keeps everything a family writes, in order and once (%s)',
  // Each evening has a limit of its own.
  { timeout: 0 },
  async (device) => {
    const seeds = Array.from({ length: Math.ceil(EVENINGS / 3) }, (_, index) => FIRST + index)
    const wrongs: string[] = []
    await Promise.all(
      Array.from({ length: AT_ONCE }, async () => {
        const context = await (await browser).newContext()
        const page = await context.newPage()
        await page.goto(service.url)
        for (let seed = seeds.shift(); seed !== undefined; seed = seeds.shift()) {
          const evening = page.evaluate(
            ([on, chance]) => {
              const live: typeof liveThrough = Reflect.get(window, 'liveThrough')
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
    expect(wrongs).toEqual([])
  },
)
