import type { Frame, Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { followWords, listenIn } from './voice'

afterAll(closeBrowser)

const STORY = {
  type: 'story',
  story: { id: 'x', title: 'A foreign story', minutes: 1, age: 4, lang: 'en', segments: [{ text: 'Once.' }] },
  voices: [],
}

async function previewIn(page: Page): Promise<Frame> {
  await page.locator('iframe').first().waitFor()
  const frame = page.frames().find((one) => one.url().includes('preview'))
  if (!frame) throw new Error('The preview did not open.')
  await frame.waitForFunction(() => document.documentElement.dataset.theme !== undefined)
  await frame.waitForLoadState('networkidle')
  // Tells that a message has come, whoever obeys it.
  await frame.evaluate(() => {
    addEventListener('message', () => document.body.setAttribute('data-heard', ''), { once: true })
  })
  return frame
}

/** The site of the app, under a name that isn't the local machine's. */
const SITE = 'http://stories.example.org'

it.each([
  ['a foreign page around it', 'http://other.example.org', 'parent', false],
  ['a page that only begins like the local machine', 'http://localhost.example.com', 'parent', false],
  ['another frame of its own site', SITE, 'sibling', false],
  ['the page around it, when that is its own', SITE, 'parent', true],
] as const)('the preview hears %s', async (_who, origin, sender, isObeyed) => {
  const app = await openApp({ storage: {} })
  const { page, context } = app
  await context.route(`${SITE}/**`, async (route) => {
    const { pathname, search } = new URL(route.request().url())
    await route.fulfill({ response: await route.fetch({ url: app.url + pathname + search }) })
  })
  const frames = [`${SITE}/?preview=en`, `${origin}/sibling`].map((src) => `<iframe src="${src}"></iframe>`)
  await context.route(`${origin}/host`, (route) =>
    route.fulfill({ contentType: 'text/html', body: frames.join('') }),
  )
  await context.route(`${origin}/sibling`, (route) =>
    route.fulfill({ contentType: 'text/html', body: 'sibling' }),
  )
  await page.goto(`${origin}/host`)
  const frame = await previewIn(page)
  const sibling = page.frames().find((one) => one.url().endsWith('/sibling'))
  const from = sender === 'parent' ? page.mainFrame() : sibling
  await from?.evaluate((message) => window.top?.frames[0]?.postMessage(message, '*'), STORY)
  await frame.locator('[data-heard]').waitFor()
  const title = frame.getByRole('heading', { name: 'A foreign story' })
  if (isObeyed) await title.waitFor()
  expect(await title.count()).toBe(isObeyed ? 1 : 0)
  await app.close()
})

it('presents a shared story in a device, with its voice and in its other language', async () => {
  const app = await openApp({ storage: {}, viewport: { width: 1180, height: 820 } })
  const { page } = app
  await listenIn(app.context)
  await page.goto(`${app.url}/?share=hedgehog-en&lang=xx`)
  const device = page.frameLocator('iframe')
  // By keyboard: a finger of the test doesn't find its way into a frame that is drawn smaller.
  await device.getByRole('button', { name: 'Listen', exact: true }).press('Enter')
  const preview = page.frames().find((one) => one.url().includes('preview='))
  expect(preview && (await followWords(preview, 3))).toHaveLength(3)
  expect(new URL(page.url()).searchParams.get('lang')).toBe('en')

  await page.getByRole('button', { name: 'Night' }).click()
  await device.locator('html[data-theme="dark"]').waitFor()
  await page.getByLabel('Book language').selectOption('ru')
  await device.getByRole('heading', { name: 'Ёжик, который не мог уснуть' }).waitFor()
  expect(new URL(page.url()).searchParams.get('lang')).toBe('ru')

  // On a phone the same story fills the window, and brings the buttons with it.
  await page.setViewportSize({ width: 390, height: 844 })
  await device.getByRole('button', { name: /HD/ }).waitFor()
  expect(await page.getByRole('button', { name: 'Night' }).count()).toBe(0)
  const kept = await page.evaluate(() =>
    ['nuvika.theme', 'stories.history', 'stories.marks'].map((key) => localStorage.getItem(key)),
  )
  expect(kept).toEqual([null, null, null])
  expect(app.errors).toEqual([])
  await app.close()
})
