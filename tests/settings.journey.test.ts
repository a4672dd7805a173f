/*
 * Drives the app in a browser through three journeys: signing out with an unsent message, setting
 * a reminder time, and reloading after the account's language was changed elsewhere. Each test
 * opens an app of its own and closes it as its last step, while the browser is closed once, after
 * them all. Where a session is needed, its token goes straight into localStorage and no sign-in
 * screen is passed.
 */
import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'

afterAll(closeBrowser)

it('says what a sign-out would lose, and lets the family go only when it gives that up', async () => {
  const app = await openApp()
  const { page, service, url } = app
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await page.goto(url)
  const { token } = service.familyApp.openAccount()
  // localStorage belongs to an origin, so a page of the app has to be open before the token can be
  // stored; the reload then starts the app with it.
  await page.evaluate((session) => localStorage.setItem('nuvika:token', session), token)
  await page.reload()
  await page.getByText('Story of the day').waitFor()
  await button('Settings').click()
  await button('Write to the developers').click()
  await page.getByRole('textbox').fill('The moon was too bright')
  // Set only after the form is open and filled in, so that the message is what meets the fault and
  // is still unsent at sign-out.
  service.faults.set({ kind: 'drop' })
  await button('Send').click()
  await page.getByText('Sent', { exact: false }).waitFor()
  await button('Close').click()

  // The first round leaves the warning open, and the second presses "Sign out" again: asking twice
  // must bring the same warning and not count as consent. Only the click after the loop gives the
  // message up.
  for (let tries = 0; tries < 2; tries++) {
    await button('Sign out').click()
    await page.getByRole('alert').filter({ hasText: 'Not everything has been sent yet' }).waitFor()
    await page.getByText('will be gone for good: messages').waitFor()
    await button('Go on anyway').waitFor()
  }
  await button('Go on anyway').click()
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0)
  expect(await page.evaluate(() => localStorage.getItem('nuvika:token'))).toBeNull()
  expect(app.errors).toEqual([])
  await app.close()
})

it('shows the time that a phone will remind at, also when the field was emptied', async () => {
  const phone = createPhone('ios', { Review: { source: () => ({ testFlight: true }) } })
  const app = await openApp({ phone })
  const { page } = app
  await page.goto(app.url)
  await page.getByRole('button', { name: 'Settings' }).click()
  await page.getByText('Fenwyn · v6.0.0 · TestFlight (6000)').waitFor()
  await page.getByRole('button', { name: 'Reading and sleep' }).click()
  await page.getByRole('switch', { name: 'Evening reminder' }).click()
  const time = page.getByLabel('Remind me at')
  // The second row empties a field that held 21:15 and expects 20:30, not the time typed before.
  // The third empties it again while 20:30 is already there, so a correction that leaves the value
  // unchanged must still reach the field.
  for (const [typed, kept] of [
    ['21:15', '21:15'],
    ['', '20:30'],
    ['', '20:30'],
  ] as const) {
    await time.fill(typed)
    await time.blur()
    expect(await time.inputValue()).toBe(kept)
  }
  expect(app.errors).toEqual([])
  await app.close()
})

it('keeps its language and the open story while another phone of the family speaks German', async ({
  expect,
}) => {
  const app = await openApp({ phone: createPhone('android') })
  const { page, service, url } = app
  const { token } = service.familyApp.openAccount({ children: [] })
  // Runs before the page's own scripts on every load, reloads included. Once `nuvika.mode` is
  // stored, the token is left as the app has it.
  await page.addInitScript((session) => {
    if (!localStorage.getItem('nuvika.mode')) localStorage.setItem('nuvika:token', session)
  }, token)
  await page.goto(url)
  // The phone has been told which language the app speaks.
  await expect
    .poll(() => page.evaluate(() => Reflect.get(window, 'Capacitor').nativePromise('AppLang', 'get')))
    .toEqual({ tag: 'en' })

  const headers = { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` }
  // Sent from the test and not from the page, as another phone would do it, so the open page has
  // no part in the change.
  await fetch(`${url}/api/me/lang`, { method: 'PATCH', headers, body: '{"lang":"de"}' })
  const seen = async () => page.evaluate(() => [document.documentElement.lang, history.state?.overlay])
  // The second reload starts from what the first one stored, which catches a language that is
  // taken over only one start later.
  for (const _ of ['the first evening after', 'the second']) {
    await page.reload()
    await page
      .getByRole('button', { name: /\d min/i })
      .first()
      .click()
    await expect.poll(async () => (await seen())[1]).toBe('player')
    // The poll ends as soon as the player is open. The wait gives a late change of language, or a
    // late closing of the story, time to show before the single check.
    await page.waitForTimeout(4_000)
    expect(await seen()).toEqual(['en', 'player'])
  }
  await app.close()
})
