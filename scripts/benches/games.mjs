// How much work each movement of a finger is in a small game, for a processor several times slower than this one.
import { newPhone } from '../phone.mjs'
import { SLOWDOWN, workOfMoves } from './work.mjs'

const LIMIT_MS = 17
const SCREEN = { width: 844, height: 390 }
/** Until the picture is there, and the call has begun. */
const SETTLED_MS = 2_000
const MOVES_OF_TURN = 20

/** The story that has the game, and the way of the finger, in fractions of the screen. */
const GAMES = {
  wipe: { title: 'Good night, Tock!', from: [0.35, 0.3], to: [0.85, 0.7], turns: 9 },
  sort: { title: 'Tock’s toys go to bed', from: [0.13, 0.15], to: [0.5, 0.7], turns: 3 },
  puzzle: { title: 'The little bus goes home', from: [0.18, 0.25], to: [0.5, 0.7], turns: 3 },
}

/** @param {{ url: string, browser: import('playwright').Browser }} app */
export default async function games(app) {
  /** @type {Record<string, object>} */
  const work = {}
  for (const [kind, game] of Object.entries(GAMES)) {
    const page = await openGame(app, kind, game.title)
    const times = await workOfMoves(page, () => zigzag(page, game))
    times.sort((one, other) => one - other)
    const [median, longest] = [times[times.length >> 1], times.at(-1)].map((ms) => Number(ms?.toFixed(1)))
    work[kind] = { moves: times.length, median, longest, limit: LIMIT_MS }
    await page.context().close()
  }
  console.log(`Work for a movement of the finger, in ms, on a processor ${SLOWDOWN} times slower:`)
  console.table(work)
}

/**
 * A story that is cut down to the scene with the game.
 * @param {{ url: string, browser: import('playwright').Browser }} app @param {string} kind @param {string} title
 */
async function openGame({ url, browser }, kind, title) {
  const context = await newPhone(browser, { viewport: SCREEN })
  const page = await context.newPage()
  await page.route(/\/api\/stories\/[\w-]+-en(\?|$)/, async (route) => {
    const response = await route.fetch()
    const story = await response.json()
    const scenes = story.scenes.filter((/** @type {{ game?: string }} */ { game }) => game === kind)
    await route.fulfill({ response, json: { ...story, scenes } })
  })
  await page.goto(url)
  await page.getByRole('button', { name: 'Play', exact: true }).click()
  await page.getByRole('button', { name: title }).first().click()
  await page.locator('main').getByRole('button', { name: 'Play', exact: true }).click()
  await page.locator(`[data-game=${kind}]`).waitFor()
  await page.waitForTimeout(SETTLED_MS)
  return page
}

/** @param {import('playwright').Page} page @param {(typeof GAMES)[keyof typeof GAMES]} way */
async function zigzag(page, { from, to, turns }) {
  const [left = 0, top = 0] = from
  const [right = 0, bottom = 0] = to
  await page.mouse.move(left * SCREEN.width, top * SCREEN.height)
  await page.mouse.down()
  for (let turn = 1; turn <= turns; turn += 1) {
    const x = turn % 2 ? right : left
    const y = top + ((bottom - top) * turn) / turns
    await page.mouse.move(x * SCREEN.width, y * SCREEN.height, { steps: MOVES_OF_TURN })
  }
  await page.mouse.up()
}
