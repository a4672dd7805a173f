// How much work it is to open a chat of years with the developers, and which of its photos are fetched for that.
import { foundFamily } from '../family.mjs'
import { KNOWN_FAMILY, newPhone } from '../phone.mjs'
import { SLOWDOWN, workAfter } from './work.mjs'

const MESSAGES = 500
const PHOTOS = 60
const ROUNDS = 5
const LIMIT_MS = 1_000
const WATCHED_MS = 3_000
/**
 * Playwright resolves a relative path against the working directory, so the bench has to be
 * started from the folder that holds service/.
 */
const PHOTO = 'service/data/art/face-tock.webp'

/** @param {{ url: string, browser: import('playwright').Browser }} app */
export default async function chat({ url, browser }) {
  const times = []
  let fetched = 0
  for (let round = 0; round < ROUNDS; round += 1) {
    const context = await newPhone(browser, {
      storage: { ...KNOWN_FAMILY, ...(await foundFamily(url, 'en')) },
    })
    const page = await context.newPage()
    // Counting starts again with each round, so the table shows the photos of the last round
    // alone, not the sum of all five.
    fetched = 0
    // Both routes have to stand before the page is opened, or its first requests would pass them
    // by.
    await page.route('**/api/messages?*', (route) => route.fulfill({ json: thread() }))
    await page.route('**/api/messages/photos/*', (route) => {
      fetched += 1
      return route.fulfill({ path: PHOTO })
    })
    await page.goto(url)
    await page.getByRole('button', { name: 'Settings', exact: true }).click()
    await page.getByText('Write to the developers').waitFor()
    // What the start and the settings still have to do should be over before the measured tap, or
    // it would count as work of the chat.
    await page.waitForTimeout(WATCHED_MS)
    const opened = await workAfter(page, 'Write to the developers', WATCHED_MS, '[data-message]')
    times.push(opened.untilShown)
    await context.close()
  }
  // Without a comparison, sort would order the numbers as text. Of five sorted times, index 5 >> 1
  // = 2 is the median.
  times.sort((one, other) => one - other)
  console.log(
    `Opening a chat of ${MESSAGES} messages with ${PHOTOS} photos, on a processor ${SLOWDOWN} times slower:`,
  )
  console.table({
    'work, ms (median)': Math.round(times[ROUNDS >> 1] ?? Number.NaN),
    'work, ms (longest)': Math.round(times.at(-1) ?? Number.NaN),
    'limit, ms': LIMIT_MS,
    'photos fetched': fetched,
  })
}

/** Years of letters, with photos among them. */
export const thread = () =>
  Array.from({ length: MESSAGES }, (_, at) => {
    // Messages 1, 4, 7 and so on come from the developers. A photo goes where photosUntil steps
    // up: it is 0 for 8 and 1 for 9, so m8 has the first.
    const fromDev = at % 3 === 1
    return {
      id: `m${at}`,
      fromDev,
      text: fromDev
        ? 'That is **in the next release**. Until then:\n- open the story once more\n- see https://example.com/help.'
        : 'The hedgehog fell asleep before my daughter did, and now she wants to know where he sleeps by day.',
      at: new Date(Date.now() - (MESSAGES - at) * 7_200_000).toISOString(),
      ...(photosUntil(at + 1) > photosUntil(at) && { photos: [`p${at}`] }),
    }
  })

/** The photos are spread evenly. */
const photosUntil = (/** @type {number} */ at) => Math.floor((at * PHOTOS) / MESSAGES)
