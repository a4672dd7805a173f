// What a family of three years waits for, beside one that has just come.
import { runnerImport } from 'vite'
import { foundFamily } from '../family.mjs'
import { KNOWN_FAMILY, newPhone } from '../phone.mjs'
import { thread } from './chat.mjs'
import { SLOWDOWN, workAfter } from './work.mjs'

const STORIES = 1500
const OWN = 400
const DRAWINGS = 300
/** The app remembers no more. */
const READ = 40
const SAVED = 200
const ROUNDS = 5
/** Until what follows a start is done with. */
const SETTLED_MS = 5_000
const WATCHED_MS = 3_000
const DAY_MS = 86_400_000

/** @typedef {import('playwright').Page} Page */
/** @typedef {import('playwright').Route} Route */
/** @typedef {{ url: string, browser: import('playwright').Browser }} App */

/** What stands in each, and the buttons on the way there. @type {Record<string, [string, ...string[]]>} */
const PLACES = {
  shelf: ['main h1', 'Shelf'],
  search: ['input[type=search], [role=searchbox]', 'Search'],
  'drawings and pictures': ['main h1', 'Play'],
  settings: ['[role=dialog]', 'Settings'],
  chat: ['[role=dialog] textarea', 'Settings', 'Write to the developers'],
}

/** @param {App} app */
export default async function years(app) {
  /** @type {Record<string, Record<string, number>>} */
  const work = {}
  for (let round = 0; round < ROUNDS; round += 1) {
    for (const [name, isOld] of /** @type {const} */ ([
      ['new', false],
      ['three years', true],
    ])) {
      for (const [place, ms] of Object.entries(await evening(app, isOld))) {
        work[place] = {
          ...work[place],
          [name]: Math.min(
            work[place]?.[name] ?? Number.POSITIVE_INFINITY,
            Math.round(ms) || Number.POSITIVE_INFINITY,
          ),
        }
      }
    }
  }
  console.log(
    `Work until it stands there, in ms, on a processor ${SLOWDOWN} times slower (best of ${ROUNDS}):`,
  )
  console.table(work)
  console.log(
    `Signing out with ${SAVED} stories on the phone takes ${((await signOut(app)) / 1000).toFixed(1)} of 5 s.`,
  )
}

/** @param {App} app @param {boolean} isOld @returns {Promise<Record<string, number>>} */
async function evening({ url, browser }, isOld) {
  const known = { ...KNOWN_FAMILY, ...(await foundFamily(url, 'en')) }
  const context = await newPhone(browser, {
    storage: isOld ? { ...known, 'stories.history': history() } : known,
  })
  const page = await context.newPage()
  if (isOld) await growUp(page)
  // The second start of an evening: what the first one kept is there.
  await page.goto(url)
  await page.getByRole('button', { name: 'Settings', exact: true }).waitFor()
  await page.waitForTimeout(SETTLED_MS)

  /** @type {Record<string, number>} */
  const work = { Home: await startWork(page) }
  for (const [place, [wanted, ...way]] of Object.entries(PLACES)) {
    await page.goto(url)
    await page.getByRole('button', { name: 'Settings', exact: true }).waitFor()
    await page.waitForTimeout(SETTLED_MS)
    for (const name of way.slice(0, -1)) {
      await page.getByRole('button', { name, exact: true }).click()
      await page.waitForTimeout(WATCHED_MS)
    }
    work[place] = (await workAfter(page, way.at(-1) ?? '', WATCHED_MS, wanted)).untilShown
  }
  await context.close()
  return work
}

/** All that the page computes until Home can be pressed. @param {Page} page */
async function startWork(page) {
  const browser = await page.context().newCDPSession(page)
  await browser.send('Performance.enable', { timeDomain: 'threadTicks' })
  await page.reload({ waitUntil: 'commit' })
  await page.locator('main [class*=hero] button').first().waitFor()
  const { metrics } = await browser.send('Performance.getMetrics')
  return 1000 * SLOWDOWN * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN)
}

/** Gives the family all that three years bring. @param {Page} page */
async function growUp(page) {
  await page.route(/\/api\/stories\/library\?/, (route) =>
    change(route, (answer) => ({ ...answer, stories: repeat(answer.stories, STORIES) })),
  )
  await page.route('**/api/messages?*', (route) => route.fulfill({ json: thread() }))
  await page.route(/\/api\/stories$/, (route) =>
    change(route, () => Array.from({ length: OWN }, (_, at) => ownStory(at))),
  )
  await page.route(/\/api\/stories\/drawings\/all$/, (route) =>
    route.fulfill({
      json: {
        drawings: Array.from({ length: DRAWINGS }, (_, at) => ({
          id: `drawing-${at}`,
          title: `Drawing ${at}`,
          page: 'mitten.little.portrait',
          fills: {},
        })),
      },
    }),
  )
}

/** @param {Route} route @param {(answer: any) => unknown} changed */
async function change(route, changed) {
  const response = await route.fetch()
  await route.fulfill({ response, json: changed(await response.json()) })
}

/** @param {{ id: string }[]} items @param {number} count */
const repeat = (items, count) =>
  Array.from({ length: count }, (_, at) => {
    const item = items[at % items.length] ?? { id: '' }
    return at < items.length ? item : { ...item, id: `${item.id}-${at}` }
  })

const ownStory = (/** @type {number} */ at) => ({
  id: `own-${at}`,
  title: `Mira and the ${at}th lantern`,
  mine: true,
  minutes: 5,
  age: 4,
  lang: 'en',
  createdAt: new Date(Date.now() - at * 2 * DAY_MS).toISOString(),
  segments: [{ text: 'Once there was a lantern that was afraid of the dark. '.repeat(20) }],
})

const history = () =>
  JSON.stringify(
    Array.from({ length: READ }, (_, at) => ({
      id: `own-${at}`,
      at: Date.now() - (at + 8) * DAY_MS,
      page: 9,
      pages: 9,
      done: true,
    })),
  )

/**
 * From the tap on "Sign out" to the first screen, on an Android phone with stories for evenings without a network.
 * @param {App} app
 */
async function signOut({ url, browser }) {
  const story = { ...ownStory(0), scenes: [{ at: 0, art: 'mitten' }] }
  const saved = Array.from({ length: SAVED }, (_, at) => `saved-${at}`)
  const context = await newPhone(browser, {
    storage: {
      ...KNOWN_FAMILY,
      ...(await foundFamily(url, 'en')),
      'stories.saved': JSON.stringify(saved),
      ...Object.fromEntries(
        saved.map((id) => [
          `stories.saved.${id}`,
          JSON.stringify({ audio: id, key: id, story: { ...story, id } }),
        ]),
      ),
    },
  })
  /** @type {{ module: typeof import('../../tests/phone/phone.ts') }} */
  const { module } = await runnerImport('./tests/phone/phone.ts')
  await module.createPhone('android').wrap(context)
  const page = await context.newPage()
  await page.route(/\/api\/me$/, (route) =>
    change(route, (me) => ({ ...me, user: { ...me.user, loginEmail: 'anna@example.com' } })),
  )
  await page.goto(url)
  await page.getByRole('button', { name: 'Settings', exact: true }).click()
  const button = page.getByRole('button', { name: 'Sign out', exact: true })
  await button.waitFor()
  await page.waitForTimeout(SETTLED_MS)
  const begun = performance.now()
  await button.click()
  // The token goes first, then the stories.
  await page.waitForFunction(() => !Object.keys(localStorage).some((key) => key.startsWith('stories.saved')))
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  const lasted = performance.now() - begun
  await context.close()
  return lasted
}
