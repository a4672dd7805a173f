// How long the family's diary takes to count and to answer, with the two years of one child in it.
import { build } from 'vite'
import { SLOWDOWN } from './work.mjs'

const DAYS = 730
const PAGE = 'http://diary.localhost/'

/** @param {{ browser: import('playwright').Browser }} app */
export default async function diary({ browser }) {
  const page = await browser.newPage()
  const script = await bundle()
  await page.route(`${PAGE}**`, (route) =>
    route.fulfill(
      route.request().url() === PAGE
        ? { contentType: 'text/html', body: '<!doctype html><script src="/diary.js"></script>' }
        : { contentType: 'text/javascript', body: script },
    ),
  )
  await page.goto(PAGE)
  const [whole, half] = [
    await page.evaluate((days) => window.timeRules(days), DAYS),
    await page.evaluate((days) => window.timeRules(days), DAYS / 2),
  ]
  console.log(`Counting, on a processor ${SLOWDOWN} times slower, in ms:`)
  console.table(
    Object.fromEntries(
      Object.entries(whole).map(([what, ms]) => [
        what,
        { 'two years': slowed(ms), 'one year': slowed(half[/** @type {keyof typeof half} */ (what)]) },
      ]),
    ),
  )
  const answers = await page.evaluate((days) => window.timeAnswers(days), DAYS)
  console.log('Answering from the database, in ms:')
  console.table(Object.fromEntries(Object.entries(answers).map(([what, ms]) => [what, slowed(ms)])))
  await page.close()
}

/** @param {number} ms */
const slowed = (ms) => Math.round(ms * SLOWDOWN)

/** The diary's code as one script. */
async function bundle() {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      rolldownOptions: {
        input: new URL('../../tests/diary/twoYears.ts', import.meta.url).pathname,
        output: { format: 'iife', codeSplitting: false },
      },
    },
  })
  const [chunk] = 'output' in built ? built.output : []
  if (chunk?.type !== 'chunk') throw new Error('The diary could not be built.')
  return chunk.code
}
