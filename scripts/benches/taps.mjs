// How much work it is until a tap is answered on the screen, for a processor several times slower than this one.
import { newPhone } from '../phone.mjs'
import { openStory } from './story.mjs'
import { SLOWDOWN, workAfter } from './work.mjs'

const STORY = 'The hedgehog who'
const ROUNDS = 5
const LIMIT_MS = 100
/** Until a screen rests, and its neighbours are loaded. */
const SETTLED_MS = 3_000
const WATCHED_MS = 600

/** @typedef {{ url: string, browser: import('playwright').Browser }} App */

/** What is pressed on the way to each tap. @type {Record<string, string[]>} */
const TAPS = {
  Read: [],
  'Story options': ['Read'],
  'Night light': [],
  'Next page': ['Read'],
  'Next page, while listening': ['Listen'],
}

/** @param {App} app */
export default async function taps(app) {
  /** @type {Record<string, object>} */
  const work = {}
  for (const [tap, way] of Object.entries(TAPS)) work[tap] = await repeat(() => inBook(app, tap, way))
  work.Settings = await repeat(() => settings(app))
  console.log(`Work until a tap is answered, in ms, on a processor ${SLOWDOWN} times slower:`)
  console.table(work)
}

/** @param {() => Promise<number>} measure */
async function repeat(measure) {
  const times = []
  for (let round = 0; round < ROUNDS; round += 1) times.push(await measure())
  times.sort((one, other) => one - other)
  const [median, longest] = [times[ROUNDS >> 1], times.at(-1)].map((ms) => Math.round(ms ?? Number.NaN))
  return { median, longest, limit: LIMIT_MS }
}

/** @param {App} app @param {string} tap @param {string[]} way */
async function inBook(app, tap, way) {
  const { page, close } = await openStory(app, { title: STORY })
  await page.waitForTimeout(SETTLED_MS)
  for (const name of way) {
    await page.getByRole('button', { name, exact: true }).click()
    await page.waitForTimeout(SETTLED_MS)
  }
  const { untilShown } = await workAfter(page, tap.replace(/,.*/, ''), WATCHED_MS)
  await close()
  return untilShown
}

/** @param {App} app */
async function settings({ url, browser }) {
  const context = await newPhone(browser)
  const page = await context.newPage()
  await page.goto(url)
  await page.getByRole('button', { name: 'Settings', exact: true }).waitFor()
  await page.waitForTimeout(SETTLED_MS)
  const { untilShown } = await workAfter(page, 'Settings', WATCHED_MS)
  await context.close()
  return untilShown
}
