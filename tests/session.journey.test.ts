/*
 * Checks that a family's session survives what it should and ends when it must: a phone that loses
 * its web data or can't read its own store, a tab that hears late of an old session, and a
 * sign-out in another tab. The session is a token in page storage, which tabs of one context
 * share, so the tests sign in or out by changing it in one page and watch what the other does.
 * Each test opens an app of its own, as they run concurrently.
 */
import type { Page, Route } from 'playwright'
import { afterAll, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'
import { Refusal } from './phone/plugin'

afterAll(closeBrowser)

const sessionOf = (page: Page) => page.evaluate(() => localStorage.getItem('nuvika:token'))

/** The system takes the web view's data away, as phones do when they need the room. */
async function wipe(page: Page) {
  // Nothing of the app runs here that could write again.
  await page.goto(new URL('/api/health', page.url()).href)
  await page.evaluate(async () => {
    localStorage.clear()
    for (const { name = '' } of await indexedDB.databases()) indexedDB.deleteDatabase(name)
  })
}

it.concurrent.for(['ios', 'android'] as const)(
  'keeps a family signed in on a phone that forgets, is locked or does not answer (%s)',
  async (platform, { expect }) => {
    // The phone is made outside the page, so what its store took is still there when the page's
    // data is wiped.
    const phone = createPhone(platform)
    const app = await openApp({ phone })
    const { page } = app
    const start = async () => {
      await page.goto(app.url)
      await page.getByText('Story of the day').waitFor()
    }
    await start()
    await page.getByRole('button', { name: 'Tram Number Nine' }).first().click()
    await page.getByRole('button', { name: 'Read', exact: true }).waitFor()
    const family = await sessionOf(page)
    expect(family).toBeTruthy()

    await wipe(page)
    await start()
    expect(await sessionOf(page)).toBe(family)

    // Here the page still has its own data; only the phone's store refuses.
    phone.refuse('DiaryStorage', new Refusal('LOCKED'))
    await start()
    expect(await sessionOf(page)).toBe(family)
    await wipe(page)
    // With the page emptied and the store silent, there is nowhere to take the token from. The app
    // still has to open, without a session, and the one in the store must come back after mending.
    phone.hang('DiaryStorage')
    await start()
    expect(await sessionOf(page)).toBeNull()
    phone.mend('DiaryStorage')
    await start()
    expect(await sessionOf(page)).toBe(family)
    // What a start could not bring back is logged, and nothing else.
    expect(app.errors.filter((text) => !text.includes('не вернулась:'))).toEqual([])
    await app.close()
  },
)

it.concurrent('leaves a new session alone when another tab hears late of the old one', async ({ expect }) => {
  const app = await openApp()
  const { page, context } = app
  // Signs in without the app: a new token from the service goes straight into the storage that
  // both tabs read.
  const begin = async () => {
    const answer = await fetch(`${app.url}/api/auth/device`, { method: 'POST' })
    const { token } = await answer.json()
    await page.evaluate((value) => localStorage.setItem('nuvika:token', value), token)
    return token
  }
  await page.goto(app.url)
  const old = await begin()

  const late = await context.newPage()
  // Somebody writes in it: it can't just load itself again when the session changes.
  await late.addInitScript(() =>
    addEventListener('DOMContentLoaded', () =>
      document.body.appendChild(document.createElement('input')).focus(),
    ),
  )
  const asked: (string | undefined)[] = []
  const exchanges: Route[] = []
  let signOut = () => {}
  const isSignedOut = new Promise<void>((resolve) => {
    signOut = resolve
  })
  await late.route('**/api/me', async (route) => {
    const { authorization } = route.request().headers()
    asked.push(authorization)
    // Questions about the old session are held until signOut and then refused; those with another
    // token go on to the service.
    if (authorization !== `Bearer ${old}`) return route.continue()
    await isSignedOut
    await route.fulfill({ status: 401, json: { message: 'Signed out' } })
  })
  await late.route('**/api/auth/sessions/adopt', (route) => void exchanges.push(route))
  await late.goto(app.url)
  await expect.poll(() => asked).toContain(`Bearer ${old}`)
  // The new session is stored before the refusal of the old one arrives, and that refusal must not
  // remove it.
  let session = await begin()
  signOut()
  await expect.poll(() => asked).toContain(`Bearer ${session}`)
  await late.getByText('Story of the day').waitFor()
  expect([await sessionOf(page), await sessionOf(late)]).toEqual([session, session])

  await expect.poll(() => exchanges.length).toBe(1)
  // Another session begins while the exchange is still open, so the token 'exchanged' comes too
  // late and must not replace it.
  session = await begin()
  // The waiting starts before the answer is given, or the response could be missed.
  const answer = late.waitForResponse('**/api/auth/sessions/adopt')
  await exchanges[0]?.fulfill({ json: { token: 'exchanged' } })
  await (await answer).finished()
  // For a second it looks whether another page has signed in.
  await late.waitForTimeout(2_000)
  expect(await sessionOf(late)).toBe(session)
  expect(app.errors).toEqual([])
  await app.close()
})

it.concurrent('sends nothing of a family that has signed out in another tab, and shows it no more', async ({
  expect,
}) => {
  const app = await openApp()
  const { page, context, service } = app
  const { token } = service.familyApp.openAccount({ children: [] })
  const mia = { kind: 'hero', name: 'Mia', role: 'girl', born: '2022-03-04', likes: ['sea'] }
  await fetch(`${app.url}/api/stories/cast`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: JSON.stringify(mia),
  })
  await page.goto(app.url)
  // The first load gives the page an origin to store under; the reload then starts the app with
  // the token.
  await page.evaluate((session) => localStorage.setItem('nuvika:token', session), token)
  await page.reload()

  const other = await context.newPage()
  await other.goto(app.url)
  const button = (name: string | RegExp) => other.getByRole('button', { name }).first()
  await other.getByText('Starring Mia').waitFor()
  await button(/Starring Mia/).click()
  await button('Make up the story').waitFor()
  // The family signs out here while the other tab still shows its form, so the next press there
  // must end in the notice of an expired session.
  await page.evaluate(() => localStorage.removeItem('nuvika:token'))
  await button('Make up the story').click()
  await other.getByText('Your session has expired').waitFor()
  expect(await sessionOf(page)).toBeNull()
  // An open form is left to whoever reads it.
  await button('Close').click()
  await other.getByText('Starring your child').waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})
