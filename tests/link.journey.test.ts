/*
 * Links a phone that already has a hero with a family's account, and checks which account it ends
 * up in. `openLink` brings the app to the code, the tests play the diary's side through
 * `service.familyApp`, and `findHeroes` reads the outcome from the World. The stored token tells
 * whether the phone changed accounts, and the hero Vera whether its own stories came along.
 */
import type { Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import { KNOWN_FAMILY } from '../scripts/phone.mjs'
import { closeBrowser, openApp } from './app'

afterAll(closeBrowser)

type App = Awaited<ReturnType<typeof openApp>>

/** A phone on which a family has made a hero, with the settings open where the diary is linked. */
async function openLink() {
  const app = await openApp({ storage: { ...KNOWN_FAMILY, 'stories.likesAsked': '1' } })
  const { page, url } = app
  await page.goto(url)
  // Runs in the page, so that the requests have its origin and the token lands in its storage. The
  // hero needs the token of the new account, so the order is fixed.
  await page.evaluate(async () => {
    const send = async (path: string, body: object, token?: string) => {
      const headers = {
        'Content-Type': 'application/json',
        ...(token && { Authorization: `Bearer ${token}` }),
      }
      const answer = await fetch(`/api${path}`, { method: 'POST', headers, body: JSON.stringify(body) })
      return answer.json()
    }
    const { token } = await send('/auth/device', {})
    await send('/stories/cast', { kind: 'hero', role: 'mom', name: 'Vera' }, token)
    localStorage.setItem('nuvika:token', token)
  })
  // The app was already running without an account, and picks up the stored token as it starts
  // again.
  await page.reload()
  await press(page, 'Settings', 'Link with the diary')
  return app
}

async function press(page: Page, ...names: string[]) {
  // The last button of a name is taken, as an open dialog comes after the screen that it covers.
  for (const name of names) await page.getByRole('button', { name, exact: true }).last().click()
}

const sessionOf = (page: Page) => page.evaluate(() => localStorage.getItem('nuvika:token'))

/** The heroes of the account, as its World shows them. */
async function findHeroes(page: Page, ...names: string[]) {
  await page.getByRole('button', { name: 'Sign out' }).waitFor()
  await press(page, 'Close', 'World')
  // Only the beginning of the name is compared, since a hero's button may say more than that.
  for (const name of names) await page.getByRole('button', { name: new RegExp(`^${name}`) }).waitFor()
}

it('opens the family’s account when the diary lets this phone in, and brings its hero along', async () => {
  const app = await openLink()
  const { page, service } = app
  await page.getByText('Code valid for 4:5').waitFor()

  const { id } = service.familyApp.openAccount()
  service.familyApp.approve(id, { who: { name: 'Anna', family: ['Anna', 'Max'] } })
  await page.getByText('This is “Anna”’s login').waitFor()
  await press(page, 'Yes, that’s me')

  // A family's account is shared: it can be left, and no phone deletes it.
  await page.getByRole('button', { name: 'Sign out' }).waitFor()
  expect(await page.getByRole('button', { name: /Delete account|Link with the diary/ }).count()).toBe(0)
  // Vera was made on this phone. Mira and Leo were not, so they show that the family's account is
  // open.
  await findHeroes(page, 'Vera', 'Mira', 'Leo')
  expect(app.errors).toEqual([])
  await app.close()
})

it('shows a new code for one that ran out, and lets nobody into another’s login', async () => {
  const app = await openLink()
  const { page, service } = app
  // Kept to be compared at the end, where a different token proves the change of account.
  const own = await sessionOf(page)
  const { id } = service.familyApp.openAccount()

  // Just one poll is answered with 410, which stands for a code that ran out. Later polls reach
  // the service again, so the new code can work.
  await page.route('**/auth/qr/poll', (route) => route.fulfill({ status: 410, json: {} }), { times: 1 })
  await press(page, 'Show a new QR code')
  await page.getByText('Code valid for').waitFor()
  service.familyApp.approve(id, { who: { name: 'Max', family: [] } })
  // Turns down the login that was approved for Max and takes the other way in, with a code typed
  // by hand.
  await press(page, 'No, that’s not my login', 'I was invited')
  await page.getByLabel('Six-character code').fill(service.familyApp.transferCode(id))
  await findHeroes(page, 'Vera', 'Mira')
  expect(await sessionOf(page)).not.toBe(own)
  expect(app.errors).toEqual([])
  await app.close()
})

it('stays in its own account while the stories can’t be moved, and closes a code that nobody used', async () => {
  const app = await openLink()
  const { page, service } = app
  const own = await sessionOf(page)
  const { id } = service.familyApp.openAccount()
  await page.getByText('Code valid for').waitFor()
  await press(page, 'Close')
  // Closing the settings has to void the code at the service too. That takes a request, so it is
  // polled.
  await expect.poll(() => canApprove(service, id)).toBe(false)

  await press(page, 'Link with the diary')
  await page.getByText('Code valid for').waitFor()
  const refusal = { status: 422, json: { message: 'No', code: 'stories.adopt' } }
  // Refuses the move of the stories while the login itself is approved, so the phone stands
  // between two accounts.
  await page.route('**/stories/adopt', (route) => route.fulfill(refusal))
  service.familyApp.approve(id)
  await page.getByRole('alert').waitFor()
  // The session may change only after the stories have moved; otherwise Vera would stay behind in
  // an account that nobody opens.
  expect(await sessionOf(page)).toBe(own)
  // The code is still good for another try.
  await page.unroute('**/stories/adopt')
  // Nothing is pressed for the new try: `findHeroes` first waits for “Sign out”, and Leo shows
  // that the account was reached.
  await findHeroes(page, 'Vera', 'Leo')
  expect(app.errors).toEqual([])
  await app.close()
})

/**
 * Finds out by really approving, since `approve` throws when it can't. An answer of `true` has
 * therefore let the phone in.
 */
function canApprove(service: App['service'], id: string): boolean {
  try {
    service.familyApp.approve(id)
    return true
  } catch {
    return false
  }
}
