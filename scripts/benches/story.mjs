import { KNOWN_FAMILY, newPhone } from '../phone.mjs'

/**
 * Opens a story of the English library on its cover, on a phone of its own.
 * @param {{ url: string, browser: import('playwright').Browser }} app
 * @param {{ title: string, storage?: Record<string, string>, edit?: (story: any) => any }} story `edit` changes the story on its way.
 */
export async function openStory({ url, browser }, { title, storage = {}, edit }) {
  const context = await newPhone(browser, { storage: { ...KNOWN_FAMILY, ...storage } })
  const page = await context.newPage()
  const answer = page.waitForResponse((response) => /\/api\/stories\/[\w-]+-en(\?|$)/.test(response.url()))
  if (edit) {
    await page.route(/\/api\/stories\/[\w-]+-en(\?|$)/, async (route) => {
      const response = await route.fetch()
      await route.fulfill({ response, json: edit(await response.json()) })
    })
  }
  await page.goto(url)
  await page.getByRole('button', { name: title }).first().click()
  const story = await (await answer).json()
  await page.locator('[data-phase]').waitFor()
  return { page, story, close: () => context.close() }
}
