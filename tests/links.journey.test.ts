/*
 * Opens the app through links, as somebody would who has no account, and checks what the page
 * shows, asks of the service and leaves behind. The tests cover links of several kinds, a shared
 * story that is read aloud, a link that is closed or just fails to load, and a web view that is
 * too old. Where sound matters, `listenIn` is set up before the page opens, and the test then
 * reads and moves the place through `window.reader`.
 */
import { afterAll, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'
import { followWords, listenIn } from './voice'

afterAll(closeBrowser)

it.concurrent.for(['share=hedgehog-en', 's=hedgehog-en', 'voice=', 'preview'])(
  'opens ?%s for somebody who has no app, without an account',
  async (page, { expect }) => {
    const app = await openApp({ storage: {} })
    // A link for a voice needs a token from the service, so it is made first. The other links are
    // complete as they stand.
    const link = page === 'voice=' ? page + (await askForVoice(`${app.url}/api`)) : page
    const asked: string[] = []
    app.page.on('request', (request) => asked.push(new URL(request.url()).pathname))
    await app.page.goto(`${app.url}/?${link}`)
    // The preview stays empty until a page around it gives it a story.
    if (page !== 'preview') await app.page.locator('#root > *').first().waitFor()
    await app.page.waitForLoadState('networkidle')
    // Compares the beginnings of paths, so `/api/me` and all that lies below it count as asking
    // for an account.
    expect(asked.filter((path) => /^\/api\/(auth|me|stories\/library)/.test(path))).toEqual([])
    expect(await app.page.getByRole('navigation').count()).toBe(0)
    expect(await app.page.evaluate(() => localStorage.getItem('nuvika:token'))).toBeNull()
    expect(app.errors).toEqual([])

    // The browsers inside other apps put scripts of their own into a page. Nobody who reads of a fault can open the link.
    const report = app.page.waitForRequest(/\/api\/fault/)
    // The name is defined nowhere, and the timer makes it an uncaught error of the page instead of
    // one inside `addScriptTag`.
    await app.page.addScriptTag({ content: 'setTimeout(() => inAppBrowser.ready())' })
    const request = await report
    // The bare address, without the query: the link is its own key, so neither this header nor the
    // body may carry it.
    expect(await request.headerValue('Referer')).toBe(`${app.url}/`)
    expect(request.postData()).toContain('inAppBrowser')
    expect(request.postData()).not.toContain(link)
    await app.close()
  },
)

/** A family asks its grandma for her voice; answers the token of the link. */
async function askForVoice(service: string): Promise<string> {
  const post = async (path: string, token?: string, body = {}) => {
    const headers = { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) }
    return (await fetch(service + path, { method: 'POST', headers, body: JSON.stringify(body) })).json()
  }
  // The three requests build on one another: the account gives the token, the token makes the
  // grandma, and her id is asked for the voice.
  const family = await post('/auth/device')
  const grandma = await post('/stories/cast', family.token, { kind: 'hero', name: 'Nina', role: 'grandma' })
  return (await post(`/stories/cast/${grandma.id}/ask`, family.token)).token
}

/**
 * Handed to `page.evaluate` and run in the page, so it can't use anything from this module.
 */
const barColour = () => document.querySelector('meta[name="theme-color"]')?.getAttribute('content')

it('reads a shared story aloud in any browser, line by line or to its end, and keeps nothing of it', async ({
  expect,
}) => {
  const app = await openApp({ storage: {} })
  const { page } = app
  await listenIn(app.context)
  await page.goto(`${app.url}/?s=hedgehog-en`)
  const listen = page.getByRole('button', { name: 'Listen', exact: true })
  await listen.waitFor()
  expect(await page.title()).toBe('The hedgehog who could not sleep — Fenwyn')

  const install = page.getByRole('link', { name: 'Download' })
  expect(await install.getAttribute('rel')).toBe('noopener noreferrer')
  expect(await page.evaluate(barColour)).toBe('#2c2146')
  await page.getByRole('button', { name: 'Close' }).click()
  // The colour of the bar changes with the panel that offers the download, and has to change back
  // once that is closed.
  await expect.poll(() => page.evaluate(barColour)).not.toBe('#2c2146')

  await listen.click()
  expect(await followWords(page, 3)).toHaveLength(3)
  await page.getByRole('button', { name: 'Pause' }).click()

  const story = await (await fetch(`${app.url}/api/stories/public/hedgehog-en`)).json()
  // `marks` holds where the lines begin and `ms` how long the reading is, both in milliseconds.
  // The reader counts in seconds, hence the factor of 1000 below.
  const { marks, ms } = story.voices.at(-1)
  await page.locator('[data-segment="1"]').getByRole('button', { name: 'Listen' }).click()
  const heardMs = async () => (await page.evaluate(() => window.reader.at())) * 1000
  // One millisecond of slack, as the place goes through seconds and may come out slightly below
  // the mark.
  await expect.poll(heardMs).toBeGreaterThan(marks[1] - 1)
  // Jumps to shortly before the next line, to save listening to the whole one: with a mark at 9000
  // ms this is 8.6 s.
  await page.evaluate((near) => window.reader.jump(near / 1000), marks[2] - 400)
  let before = 0
  // The sound has stopped when two looks in a row find the same place. `before` keeps the latest
  // look for the check that follows.
  const hasStopped = async () => {
    const last = before
    before = await heardMs()
    return before === last
  }
  await expect.poll(hasStopped).toBe(true)
  // A line played by itself may run over by less than 200 ms; any more and the next line would be
  // heard.
  expect(before).toBeLessThan(marks[2] + 200)

  await listen.click()
  // Half a second before the end, so that the reading runs out by itself: 59.5 s for a story of
  // 60000 ms.
  await page.evaluate((end) => window.reader.jump(end), ms / 1000 - 0.5)
  await page.getByRole('link', { name: 'Make up your own story' }).waitFor()
  await page.getByRole('button', { name: 'Again' }).click()
  // A place under 10 seconds shows that the reading began anew instead of staying at its end.
  await expect.poll(() => page.evaluate(() => window.reader.at())).toBeLessThan(10)
  expect(await page.evaluate(() => localStorage.getItem('stories.history'))).toBeNull()
  expect(app.errors).toEqual([])
  await app.close()
})

it('says that a link was closed only when it was', async ({ expect }) => {
  const app = await openApp({ storage: {} })
  const { page, service } = app
  // A service that fails for now must lead to “Try again”, and not to the words for a closed link.
  service.faults.set({ kind: 'json503', path: '/stories/public' })
  await page.goto(`${app.url}/?s=hedgehog-en`)
  const again = page.getByRole('button', { name: 'Try again' })
  await again.waitFor()
  service.faults.reset()
  await again.click()
  await page.getByRole('button', { name: 'Listen', exact: true }).waitFor()
  await page.goto(`${app.url}/?s=closed`)
  await page.getByRole('heading', { name: 'This story is no longer here' }).waitFor()
  // Somebody with a closed link is still offered the app, and just once.
  expect(await page.getByRole('link', { name: 'Download' }).count()).toBe(1)
  await app.close()
})

it('leads a phone whose web view is too old to the page that helps', async ({ expect }) => {
  const app = await openApp({
    phone: createPhone('android'),
    userAgent: 'Mozilla/5.0 (Linux; Android 10; wv) Chrome/100.0.0.0 Mobile Safari/537.36',
  })
  // The app may send the phone to the other page while this one still loads, which makes `goto`
  // reject. The page that it reaches is what counts, so the rejection is dropped.
  await app.page.goto(app.url, { waitUntil: 'commit' }).catch(() => {})
  await app.page.getByRole('link', { name: 'Google Play' }).waitFor()
  expect(new URL(app.page.url()).pathname).toBe('/webview.html')
  await app.close()
})
