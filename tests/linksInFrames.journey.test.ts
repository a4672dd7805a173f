/*
 * These browser tests check how the app behaves as a preview inside an iframe. The app is served
 * under an outside host name by rerouting requests, so that it can't pass for a page on the local
 * machine. Host pages made up on the spot then hold the preview in a frame, post messages to it
 * and, in the long test, gather what it posts back. One table of senders settles whose messages
 * are obeyed, the long test follows a whole exchange, and the last one opens a share address,
 * where the app itself puts up the frame.
 */
import type { Frame, Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import { SAMPLE_RATE, wavFile } from '../service/wav'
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
  // The host page may hold a second frame, so the preview is picked by its address and not by its
  // place.
  const frame = page.frames().find((one) => one.url().includes('preview'))
  if (!frame) throw new Error('The preview did not open.')
  // A message posted before the app is listening would be lost, so the frame is handed out only
  // once the theme is set and the network has gone quiet.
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

async function openSite() {
  const app = await openApp({ storage: {} })
  // The browser keeps SITE as the origin while the content is fetched from the test's own server:
  // `${SITE}/?preview=en` is answered with `${app.url}/?preview=en`.
  await app.context.route(`${SITE}/**`, async (route) => {
    const { pathname, search } = new URL(route.request().url())
    await route.fulfill({ response: await route.fetch({ url: app.url + pathname + search }) })
  })
  return app
}

it.each([
  ['a foreign page around it', 'http://other.example.org', 'parent', false],
  ['a page that only begins like the local machine', 'http://localhost.example.com', 'parent', false],
  ['another frame of its own site', SITE, 'sibling', false],
  ['the page around it, when that is its own', SITE, 'parent', true],
] as const)('the preview hears %s', async (_who, origin, sender, isObeyed) => {
  const app = await openSite()
  const { page, context } = app
  // The preview must come first, because the senders reach it as frames[0].
  const frames = [`${SITE}/?preview=en`, `${origin}/sibling`].map((src) => `<iframe src="${src}"></iframe>`)
  // Playwright asks the route added last first, so where origin is SITE, these two pages win over
  // the broad route of openSite.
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
  // From the parent, window.top is the window itself; from the sibling, it is the host page. So
  // one expression finds the preview for both, and only the sender differs.
  await from?.evaluate((message) => window.top?.frames[0]?.postMessage(message, '*'), STORY)
  // An absent title proves something only after the message has arrived. Without this wait, the
  // refused cases would pass before the preview had heard a word.
  await frame.locator('[data-heard]').waitFor()
  const title = frame.getByRole('heading', { name: 'A foreign story' })
  if (isObeyed) await title.waitFor()
  expect(await title.count()).toBe(isObeyed ? 1 : 0)
  await app.close()
})

it('shows a story in the making, asks for its voice when somebody wants to hear it, and tells what plays', async () => {
  const app = await openSite()
  const { page, context } = app
  const asked: string[] = []
  // Listening begins before the first navigation, so that the check at the end covers requests of
  // the whole visit, those of the frame included.
  page.on('request', (request) => asked.push(request.url()))
  const body = `<iframe src="${SITE}/?preview=en" width="390" height="800"></iframe>
    <script>heard = []; onmessage = ({ data }) => heard.push(data)</script>`
  await context.route(`${SITE}/host`, (route) => route.fulfill({ contentType: 'text/html', body }))
  await page.goto(`${SITE}/host`)
  const heard = (): Promise<Record<string, unknown>[]> => page.evaluate('heard')
  const send = (message: object) => page.evaluate((data) => window.frames[0]?.postMessage(data, '*'), message)
  const device = page.frameLocator('iframe')

  // The full list is compared, so these two messages have to come in this order, with nothing
  // before or between them.
  await expect
    .poll(async () => (await heard()).map(({ type }) => type))
    .toEqual(['preview-ready', 'preview-theme'])
  const voices = [{ id: 'v', mode: 'narrator', marks: [0], words: [[0]] }]
  // One picture has a full foreign address and one a path on the site itself. The host names both,
  // and neither may be requested.
  const urls = { owl: 'https://other.example/owl.webp', fox: '/fox.webp' }
  const story = { ...STORY.story, art: 'owl', scenes: [{ at: 0, art: 'fox' }] }
  await send({ ...STORY, story, voices, urls })
  await expect.poll(heard).toContainEqual({ type: 'preview-shown' })
  await device.getByRole('button', { name: 'Listen', exact: true }).click()
  // The story came with a voice but no sound. Pressing Listen makes the preview ask for it by the
  // id of the voice, and the answer below carries the same id.
  await expect.poll(heard).toContainEqual({ type: 'need-audio', id: 'v' })

  // SAMPLE_RATE * 5 samples last five seconds, whatever the rate, which is the len of 5 expected
  // below.
  const silence = wavFile(new Int16Array(SAMPLE_RATE * 5))
  // Arguments of evaluate are serialized, and a Blob wouldn't survive that. The bytes travel as
  // plain numbers and become a Blob inside the page.
  await page.evaluate(
    (bytes) => {
      const blob = new Blob([new Uint8Array(bytes)], { type: 'audio/wav' })
      window.frames[0]?.postMessage({ type: 'audio', id: 'v', blob }, '*')
    },
    [...silence],
  )
  const sound = { type: 'sound', key: 'audio:v', len: 5 }
  await expect.poll(heard).toContainEqual(expect.objectContaining({ ...sound, playing: true }))
  await send({ type: 'player', op: 'pause' })
  // Only the latest message tells the present state, so the last one is looked at here and not the
  // whole list.
  await expect.poll(async () => (await heard()).at(-1)).toMatchObject({ ...sound, playing: false })

  // Frame 0 is the host page itself, so frame 1 is its only iframe. The key is pressed in there,
  // and the host has to learn of it by message.
  await page.frames()[1]?.locator('body').press('Alt+2')
  await expect.poll(heard).toContainEqual({ type: 'preview-key', n: 2 })
  await device.getByRole('button', { name: 'Back' }).click()
  await expect.poll(heard).toContainEqual({ type: 'preview-close' })

  // Story and voice both get new ids, so that the silence sent for "v" can't serve here. A null
  // blob then answers for "w", and the preview has to say that the voice didn't load.
  await send({ ...STORY, story: { ...story, id: 'y' }, voices: [{ ...voices[0], id: 'w' }] })
  await send({ type: 'audio', id: 'w', blob: null })
  await device.getByText('Озвучка не загрузилась.').waitFor()
  expect(asked.filter((url) => /owl|fox/.test(url))).toEqual([])
  expect(app.errors).toEqual([])
  await app.close()
})

it('presents a shared story in a device, with its voice and in its other language', async () => {
  const app = await openApp({ storage: {}, viewport: { width: 1180, height: 820 } })
  const { page } = app
  await listenIn(app.context)
  // No book has the language "xx". The address is expected to be put right to "en", the language
  // of the shared story.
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
  // Read at the very end, after a voice was played and the theme and language were changed, since
  // null before that would say nothing.
  const kept = await page.evaluate(() =>
    ['nuvika.theme', 'stories.history', 'stories.marks'].map((key) => localStorage.getItem(key)),
  )
  expect(kept).toEqual([null, null, null])
  expect(app.errors).toEqual([])
  await app.close()
})
