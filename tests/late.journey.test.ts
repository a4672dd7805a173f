/*
 * Begins many things in the app while the service is slow, leaves each one before its answer,
 * opens a story and checks that the late answer changes nothing there. `BEGUN` holds the
 * beginnings and the loop at the end runs them one after another in the same page. Through all
 * rounds the test keeps the open requests, the writes and whatever was shared, so a trace left by
 * one round can still fail a later one.
 */
import type { Page, Request } from 'playwright'
import { afterAll, it } from 'vitest'
import { foundFamily } from '../scripts/family.mjs'
import { fillStorage, KNOWN_FAMILY } from '../scripts/phone.mjs'
import { closeBrowser, openApp } from './app'

afterAll(closeBrowser)

/** Before a parent has turned away, while the next screen opens, and long after it. */
const LATE_MS = [700, 2_000, 6_000]
/** What the app makes of an answer is done by then. */
const SETTLED_MS = 500
/** What may be said again; all else a family would have twice. */
const REPEATED = /\/(mark|play|events|lang-demand|adopt|ready|fault|diagnostics)$|\/funnel\//

/**
 * Presses buttons one after another. A string has to be the whole name, while a RegExp may match a
 * part of it.
 */
type Press = (...names: (string | RegExp)[]) => Promise<void>

/** What a parent begins, and leaves before it has been answered. */
const BEGUN: Record<string, (press: Press, page: Page) => Promise<void>> = {
  settings: (press) => press('Settings'),
  news: (press) => press('Settings', /^What’s new/),
  'a search': (press) => press('Stories', 'Search'),
  'a world': (press) => press('Stories', /Boom, said the tail/, /Fern Valley/),
  'a message': async (press, page) => {
    await press('Settings', 'Write to the developers')
    await page.getByLabel('Your message').fill('Good evening')
    await press('Send')
  },
  'a code by mail': async (press, page) => {
    await press('Settings', 'Save your stories')
    await page.getByLabel('Your email').fill('anna@example.com')
    await press('Send code')
  },
  'a hero that is saved': async (press, page) => {
    await press('World', /^Mira/)
    await page.getByPlaceholder('Name').fill('Nora')
    await press('Save')
  },
  'a place that is deleted': async (press, page) => {
    await press('World')
    await page.getByRole('tab', { name: 'Places' }).click()
    await press(/^The cottage/, 'Delete')
  },
  'a link for a voice': async (press, page) => {
    await press('World')
    await page.getByRole('tab', { name: 'Voices' }).click()
    await press(/^Dad/, 'Send a link')
  },
  'an order': (press) => press('Stories', /^Make up a story/, 'Make up the story'),
  'a picture to colour': (press) => press('Play', /^Boom, said the tail/),
  'a play story': (press) => press('Play', /Good night, Tock/),
  'a link to a story': (press) => press('Stories', /Tram Number Nine/, 'Share', 'Send'),
  // It is offered as soon as it is ready, so it comes last.
  'a video of a story': async (press, page) => {
    await press('Stories', /Tram Number Nine/, 'Share')
    await page.getByRole('tab', { name: /^Video/ }).click()
    await press('Make a video')
  },
}

it('lets nothing that a parent has left come between them and the story that is open by then', async ({
  expect,
}) => {
  const app = await openApp({ storage: {} })
  const { page, service, url } = app
  const family = await foundFamily(url, 'en')
  const nothingAsked = { ...KNOWN_FAMILY, 'stories.likesAsked': '1', 'stories.saveAsked': '1' }
  await page.addInitScript(fillStorage, { ...nothingAsked, ...family })
  const shared: unknown[] = []
  await page.exposeFunction('noteShare', (data: unknown) => void shared.push(data))
  // Replaces the share sheet before the app's own scripts run, so that a late call lands in
  // `shared` instead of opening anything.
  await page.addInitScript(() => Object.assign(navigator, { share: Reflect.get(window, 'noteShare') }))

  const waiting = new Set<Request>()
  const written: string[] = []
  page.on('request', (request) => {
    waiting.add(request)
    // The path is compared without its query, so two writes that differ only there count as the
    // same.
    const { pathname } = new URL(request.url())
    if (request.method() !== 'GET' && !REPEATED.test(pathname))
      written.push(`${request.method()} ${pathname}`)
  })
  page.on('requestfinished', (request) => void waiting.delete(request))
  page.on('requestfailed', (request) => void waiting.delete(request))

  // Leaves out what lies inside an inert element, such as a screen covered by another.
  const uncovered = page.locator(':not([inert] *)')
  const press: Press = async (...names) => {
    for (const name of names) {
      const button = page.getByRole('button', { name, exact: typeof name === 'string' })
      // Screens can hold buttons of the same name, and the last one in the document is taken.
      await button.and(uncovered).last().click()
    }
  }
  await page.goto(url)
  for (const [index, [name, begin]] of Object.entries(BEGUN).entries()) {
    // The delays take turns by index: 700, 2000 and 6000 ms for the first three, then 700 again
    // for the fourth.
    service.faults.set({ kind: 'slow', ms: LATE_MS[index % LATE_MS.length] })
    await begin(press, page)
    // Leaves all open screens in one step: at depth 2 this is `go(-2)`. A depth of 0 would be
    // `go(0)`, which reloads the page.
    await page.evaluate(() => history.go(-(history.state?.depth ?? 0)))
    // `history.go` returns before the state has changed, so the way back is polled before the
    // story is opened.
    await expect.poll(() => page.evaluate(() => history.state?.overlay), { message: name }).toBeUndefined()
    await press('Stories', /Tram Number Nine/)
    // The slowed answer has to arrive while the story is open, or the checks below would prove
    // nothing. The pause after it gives the app time to act on it.
    await expect.poll(() => waiting.size, { message: name }).toBe(0)
    await page.waitForTimeout(SETTLED_MS)
    service.faults.reset()
    await page.getByRole('button', { name: 'Read', exact: true }).waitFor()
    // A depth of 1 with the player on top means that nothing was opened over the story or put in
    // its place.
    expect(await page.evaluate(() => history.state), name).toMatchObject({ overlay: 'player', depth: 1 })
    expect(shared, name).toEqual([])
    // Closes the story, so that the next round starts from the bottom again.
    await page.goBack()
  }
  // The set drops repeats, so the two lists are equal only if no write went out twice in the whole
  // run. `['POST /a', 'POST /a']` would be compared with `['POST /a']` and fail.
  expect(written).toEqual([...new Set(written)])
  // An empty list would pass the check above, so one write that must have happened is asked for by
  // name.
  expect(written).toContain('POST /api/stories')
  expect(app.errors).toEqual([])
  await app.close()
})
