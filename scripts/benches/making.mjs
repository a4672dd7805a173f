// What it costs to wait for a story that is being drawn: sketches in all its places, and a look at it now and then.
import { foundFamily } from '../family.mjs'
import { KNOWN_FAMILY, newPhone } from '../phone.mjs'
import { costOfAMinute, watchCosts } from './minute.mjs'

const MOST_SECONDS = 6

/** @param {{ url: string, browser: import('playwright').Browser }} app */
export default async function making({ url, browser }) {
  const storage = { ...KNOWN_FAMILY, ...(await foundFamily(url, 'en')) }
  const context = await newPhone(browser, { storage })
  const page = await context.newPage()
  // The cover is there, and not one of the scenes comes.
  await page.route(/\/api\/stories\/[\w-]{36}\?/, async (route) => {
    const response = await route.fetch()
    await route.fulfill({
      response,
      json: { ...(await response.json()), art: 'tram', scenes: [], drawing: true },
    })
  })
  await page.goto(url)
  await page.getByRole('button', { name: 'Make up a story' }).click()
  await page.getByRole('button', { name: 'Make up the story', exact: true }).click()
  await page.getByText('Drawing the pictures').waitFor()
  const cost = await costOfAMinute(await watchCosts(page))
  // An answer may still be on its way.
  await page.unrouteAll({ behavior: 'ignoreErrors' })
  await context.close()
  console.log(
    `Waiting for a story, a minute of it, in seconds of one core; the page may take ${MOST_SECONDS}:`,
  )
  console.table(cost)
}
