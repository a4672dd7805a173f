/*
 * Tries the app's queue against one service that runs for all tests here. First come seeded
 * evenings for each kind of device, which must report nothing wrong; then two tabs of one browser
 * context, which share storage while one sends and the other writes. The second test compares the
 * ids it handed out with the rows the service has in the end.
 */
import { chromium } from 'playwright'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { chromiumPath } from '../scripts/browser.mjs'
import type { Family } from './queue/family'
import { listen } from './queue/service'
import { liveThroughAll, pagesOf } from './seeds'

const EVENINGS = Number(process.env.FENWYN_EVENINGS ?? 240)
const FIRST = Number(process.env.FENWYN_FIRST_EVENING ?? 1)

/** A page by itself: the frames of an evening share one process, and with it one view of page storage. */
const TAB = `<!doctype html><body><script>
  shellOf = { device: 'web' }
  now = Date.now
</script><script src="/family.js"></script>`

declare const family: Family

let service: Awaited<ReturnType<typeof listen>>

beforeAll(async () => {
  service = await listen({ ...(await pagesOf('queue')), '/tab': TAB })
})
afterAll(() => service.close())

it.for(['web', 'ios', 'android'] as const)(
  'keeps everything a family writes, in order and once (%s)',
  // Each evening has a limit of its own.
  { timeout: 0 },
  async (device) => {
    // The evenings are split among three devices: 240 make 80 each, and 200 are rounded up to 67.
    expect(await liveThroughAll(service.url, device, FIRST, Math.ceil(EVENINGS / 3))).toEqual([])
  },
)

it('loses nothing of what is written in one tab while another one sends', async () => {
  await fetch(`${service.url}/calm?family=tabs`)
  const browser = await chromium.launch({ executablePath: chromiumPath() })
  const context = await browser.newContext()
  const [behind, front] = [await context.newPage(), await context.newPage()]
  for (const tab of [behind, front]) {
    await tab.goto(`${service.url}/tab`)
    await tab.evaluate(() => family.open('tabs'))
  }
  const write = async (ids: string[]) => {
    for (const id of ids) {
      await family.write('/notes', { body: { id } })
      await new Promise((resolve) => setTimeout(resolve, 50 * Math.random()))
    }
  }
  const written: string[] = []
  const newNotes = (who: string, count: number) => {
    // Numbers go on from all ids so far, so none comes twice: `evening-0` to `evening-19`,
    // `now-20` to `now-24`, then `evening-25`.
    const ids = Array.from({ length: count }, (_, index) => `${who}-${written.length + index}`)
    written.push(...ids)
    return ids
  }
  for (let round = 0; round < 10; round++) {
    await context.setOffline(true)
    await behind.evaluate(write, newNotes('evening', 20))
    await context.setOffline(false)
    // Twenty notes written offline are drained by one tab just as the other adds five.
    await Promise.all([
      behind.evaluate(() => family.waitForDrain(10_000)),
      front.evaluate(write, newNotes('now', 5)),
    ])
    for (const tab of [behind, front]) await tab.evaluate(() => family.waitForDrain(10_000))
  }
  const { rows } = await (await fetch(`${service.url}/account?family=tabs`)).json()
  await browser.close()
  expect(written.filter((id) => !rows[`/notes/${id}`])).toEqual([])
})
