// How much work it is to keep what a family writes without a connection, to send it later, and to fetch a whole diary.
import { fileURLToPath } from 'node:url'
import { runnerImport } from 'vite'
import { SLOWDOWN } from './work.mjs'

const KNOWN = 13_000
const WRITTEN = 200
const ROUNDS = 5

/** @param {{ browser: import('playwright').Browser }} app */
export default async function queue({ browser }) {
  /** @type {{ module: typeof import('../../tests/diary/home.ts') }} */
  const { module } = await runnerImport(
    fileURLToPath(new URL('../../tests/diary/home.ts', import.meta.url)),
    { configFile: false, logLevel: 'error' },
  )
  // Each round gets a home and a browser context of its own, so what one round has stored in the
  // browser cannot shorten the next.
  const rounds = []
  for (let round = 0; round < ROUNDS; round += 1) {
    const home = await module.openHome(KNOWN)
    rounds.push(await timesOf(browser, home))
    await home.close()
  }
  console.log(`What a family writes, on a processor ${SLOWDOWN} times slower, in ms (median of ${ROUNDS}):`)
  console.table({
    [`fetching ${KNOWN} entries`]: medianOf(rounds.map(({ fetching }) => fetching)),
    [`keeping ${WRITTEN} more without a connection`]: medianOf(rounds.map(({ keeping }) => keeping)),
    'sending these': medianOf(rounds.map(({ sending }) => sending)),
  })
}

/** @param {number[]} times */
const medianOf = (times) => Math.round(times.toSorted((one, other) => one - other)[ROUNDS >> 1] ?? Number.NaN)

/**
 * @param {import('playwright').Browser} browser
 * @param {Awaited<ReturnType<typeof import('../../tests/diary/home.ts').openHome>>} home
 */
async function timesOf(browser, { url, token, script }) {
  const context = await browser.newContext()
  const page = await context.newPage()
  // An empty page under the home's own address gives the script that origin for its requests and
  // its storage.
  await page.route(`${url}/page`, (route) => route.fulfill({ contentType: 'text/html', body: '<body>' }))
  await page.goto(`${url}/page`)
  await page.addScriptTag({ content: script })
  const devtools = await context.newCDPSession(page)
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' })
  // TaskDuration is a running total in seconds, so only the difference of two readings means
  // anything. The processor is not slowed down: 0.02 s becomes 20 ms, and that is multiplied by
  // SLOWDOWN. A missing metric gives NaN, which shows in the table, where 0 would pass for a
  // result.
  const worked = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics')
    return (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN) * 1000 * SLOWDOWN
  }
  /** @param {() => Promise<unknown>} job */
  const during = async (job) => {
    const before = await worked()
    await job()
    return (await worked()) - before
  }
  /** @returns {import('../../tests/diary/family.ts').DiaryPage} */
  const opened = () => Object(window).family
  // The handle keeps the object inside the page, where the later calls use it. The script has to
  // be added before, since it is read from window here.
  const family = await page.evaluateHandle(opened)
  const settle = () =>
    family.evaluate(async (app) => {
      // One call may not finish everything, so it is repeated until the answer is truthy.
      while (!(await app.settle()));
    })

  // Functions given to evaluate cannot see variables out here, so the token goes in as an
  // argument.
  await family.evaluate((app, session) => app.open(async () => session), token)
  const fetching = await during(settle)
  // The connection goes only after the fetch has settled, and returns before the second settle, so
  // that each of the three numbers covers one job.
  await context.setOffline(true)
  const keeping = await during(() =>
    family.evaluate(async (app, count) => {
      for (let index = 0; index < count; index += 1) {
        const body = { id: crypto.randomUUID(), at: new Date().toISOString(), kind: 'wet' }
        await app.write('/diapers', { body })
      }
    }, WRITTEN),
  )
  await context.setOffline(false)
  const sending = await during(settle)
  await context.close()
  return { fetching, keeping, sending }
}
