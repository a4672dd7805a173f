/*
 * Plays through the ways in which a family's account reaches another device or page: a mailed
 * code, a provider's sign-in, and a token changed in storage. The first two journeys make a story,
 * save it, then sign in from a separate browser context and look for its title on the shelf. The
 * helpers hand over at open dialogs: `makeStory` stops at the offer to save, where the mailed code
 * or the provider's button takes over. Journeys run concurrently, so each opens an app of its own.
 */
import type { Page } from 'playwright'
import { afterAll, expect, it, vi } from 'vitest'
import { newPhone } from '../scripts/phone.mjs'
import { offerProviders } from '../scripts/providers.mjs'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'
import { Refusal } from './phone/plugin'

afterAll(closeBrowser)

type App = Awaited<ReturnType<typeof openApp>>

const MAIL_LIMIT_MS = 30_000
const ANNA = 'anna@example.com'
/** It has been through the first screens, and was never asked to save anything. */
const NEW_FAMILY = { 'stories.welcomed': '1', 'st.whatsNew.guide': '1000' }

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** Makes a story about Mira, and answers its title. The app then offers by itself to save it. */
async function makeStory(page: Page) {
  await page.getByRole('button', { name: 'Make up a story' }).click()
  await page.getByLabel('Child’s name').fill('Mira')
  await button(page, 'Make up the story').click()
  await button(page, 'Open the story').click()
  await button(page, 'Read').waitFor()
  const title = await page.getByRole('heading', { name: /Mira/ }).first().innerText()
  // Leaving the story brings up the offer to save, so the title has to be read before this.
  await page.goBack()
  await page.getByRole('dialog', { name: 'Save your stories' }).waitFor()
  return title
}

/**
 * Remembers the last code before asking for another, so that the second phone doesn't pick up the
 * one that the first has used. `email` is only what gets typed; the code is looked up under `ANNA`
 * however the address was spelled.
 */
async function mailCode(app: App, page: Page, email: string) {
  const earlier = app.service.mailedCode(ANNA)
  await page.getByLabel('Your email').fill(email)
  await button(page, 'Send code').click()
  const newCode = () => {
    const code = app.service.mailedCode(ANNA)
    return code !== earlier && code
  }
  return vi.waitUntil(newCode, { timeout: MAIL_LIMIT_MS })
}

/** Another device of the same family, on its first evening. */
async function openOther(app: App, phone?: ReturnType<typeof createPhone>) {
  const browser = app.context.browser() ?? expect.fail('no browser')
  // A context of its own shares no storage with the first device, so the story can only come
  // through the account.
  const context = await newPhone(browser, { storage: {} })
  // Has to come before the page opens, so that the app starts with the phone already in place.
  await phone?.wrap(context)
  const page = await context.newPage()
  await page.goto(app.url)
  return page
}

/**
 * Closes the dialogs in the order in which they appear, before turning to the shelf. The question
 * that names Mira already shows that the hero has arrived along with the story.
 */
async function expectStory(page: Page, title: string) {
  await page.getByText('You’re signed in').waitFor()
  await button(page, 'OK').click()
  await page
    .getByRole('dialog', { name: 'What does Mira love?' })
    .getByRole('button', { name: 'Close' })
    .click()
  await button(page, 'Shelf').click()
  await page.getByText(title).first().waitFor()
}

it.concurrent('saves a family’s story and hero with a mailed code, and shows them on another phone', async ({
  expect,
}) => {
  const app = await openApp({ storage: NEW_FAMILY })
  const { page } = app
  await page.goto(app.url)
  const title = await makeStory(page)
  const code = await mailCode(app, page, ` ${ANNA.toUpperCase()}`)
  // No button is pressed after this: filling in the code is enough.
  await page.getByLabel('Code from the email').fill(code)
  await page.getByText('Your stories are saved').waitFor()
  await button(page, 'OK').click()

  const other = await openOther(app)
  await button(other, 'I already have an account').click()
  // As an Arabic keyboard writes it.
  const digits = (await mailCode(app, other, ANNA)).replace(/\d/g, (digit) =>
    '٠١٢٣٤٥٦٧٨٩'.charAt(Number(digit)),
  )
  await other.getByLabel('Code from the email').fill(digits)
  await expectStory(other, title)
  await other.context().close()
  expect(app.errors).toEqual([])
  await app.close()
})

// Each provider is tried once in a browser and once in the app, in opposite orders; `undefined`
// stands for the plain browser.
it.concurrent.for([
  { provider: 'Google', first: undefined, second: createPhone('android') },
  { provider: 'Apple', first: createPhone('ios'), second: undefined },
])(
  'saves a family’s story with $provider, in a browser and in the app',
  async ({ provider, first, second }, { expect }) => {
    const app = await openApp({ storage: NEW_FAMILY, phone: first })
    const { page } = app
    await page.goto(app.url)
    await offerProviders(page)
    const title = await makeStory(page)
    const signIn = button(page, `Continue with ${provider}`)
    if (first) {
      // Whoever changes their mind has nothing to read about it.
      first.refuse('SignIn', new Refusal('CANCELED'))
      await signIn.click()
      // Waits until the refusal has been dealt with; counting alerts any sooner could miss a late
      // one.
      await expect.poll(() => signIn.isEnabled()).toBe(true)
      expect(await page.getByRole('alert').count()).toBe(0)
      first.mend('SignIn')
    }
    await signIn.click()
    await page.getByText('You’re signed in').waitFor()

    const other = await openOther(app, second)
    await offerProviders(other)
    await button(other, 'I already have an account').click()
    await button(other, `Continue with ${provider}`).click()
    await expectStory(other, title)
    await other.context().close()
    expect(app.errors).toEqual([])
    await app.close()
  },
)

it.concurrent('a page that was left open goes over to the family that another one signs in', async ({
  expect,
}) => {
  const app = await openApp({ storage: NEW_FAMILY })
  const [anna, ben] = [app.service.familyApp.openAccount(), app.service.familyApp.openAccount()]
  const signIn = (token: string) =>
    app.page.evaluate((value) => localStorage.setItem('nuvika:token', value), token)
  // Storage belongs to an origin, so the app's page must be open before a token can be written.
  await app.page.goto(app.url)
  await signIn(anna.token)
  const other = await app.context.newPage()
  const asked = async () => {
    // The `\b` keeps out longer paths such as `/api/messages`.
    const request = await other.waitForRequest(/\/api\/me\b/)
    return request.headerValue('Authorization')
  }
  // Starts listening before the page loads, or the request could be over before anyone waits for
  // it.
  const first = asked()
  await other.goto(app.url)
  expect(await first).toContain(anna.token)
  const second = asked()
  // Written from the first page, while `other` is not reloaded: a request with Ben's token shows
  // that it noticed the change by itself.
  await signIn(ben.token)
  expect(await second).toContain(ben.token)
  await app.close()
})
