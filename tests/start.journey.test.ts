/*
 * Checks how the app starts and opens its first screens when something is in the way: no network,
 * a lost file, hasty taps, an outdated build, or a phone that was set up anew. Each test opens its
 * own app and bends it through request routes, a fake phone or the stored values. Routes are set
 * before the load or reload that they are meant to hit.
 */
import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'

afterAll(closeBrowser)

const story = /The hedgehog who/i
/** As the phone of these tests tells it. */
const DEVICE_KEY = 'ab'.repeat(32)

it('shows the last library when the next evening has no network', async () => {
  const app = await openApp()
  await app.page.goto(app.url)
  await app.page.getByText(story).first().waitFor()
  // Only the service's answers are cut off; the page and its scripts still load, so the story has
  // to come from what the first visit stored.
  await app.page.route('**/api/**', (route) => route.abort())
  await app.page.reload()
  await app.page.getByText(story).first().waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})

it('keeps to the family’s language when the file of its texts got lost once', async () => {
  const app = await openApp()
  // The first two requests for the file fail and later ones go through, so the English text below
  // appears only if the app asks again or finds it elsewhere.
  await app.page.route(/assets\/en-/, (route) => route.abort(), { times: 2 })
  await app.page.goto(app.url)
  await app.page.getByText('Story of the day').waitFor()
  await app.close()
})

it('opens a screen it has yet to fetch as soon as the connection is back', async () => {
  const app = await openApp()
  await app.page.route('**/assets/Settings-*', (route) => route.abort())
  // Begins to listen before the page opens, because the app asks for this file during its start,
  // and a request that has already gone out would be missed.
  const asked = app.page.waitForRequest('**/assets/Settings-*')
  await app.page.goto(app.url)
  await Promise.all([asked, app.page.getByText(story).first().waitFor()])
  // The early fetch has failed by now, and with everything cut off the tap can't get the screen
  // either. `unrouteAll` below lifts both routes before "Try again".
  await app.page.route('**/*', (route) => route.abort())
  await app.page.getByRole('button', { name: 'Settings' }).click()
  await app.page.getByText('No connection').waitFor()
  await app.page.unrouteAll()
  await app.page.getByRole('button', { name: 'Try again' }).click()
  await app.page.getByRole('dialog', { name: 'Settings' }).waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})

it('finds the same page again after ten quick taps and steps back', async () => {
  const app = await openApp()
  await app.page.goto(app.url)
  await app.page.getByText(story).first().waitFor()
  const before = await app.page.evaluate(() => history.length)
  // The loop runs inside the page, so the taps follow each other without a round trip to the test
  // between them.
  await app.page.getByRole('button', { name: 'Settings' }).evaluate(async (button: HTMLElement) => {
    for (let time = 0; time < 10; time++) {
      button.click()
      // A step back before the screen has its own entry would leave the app.
      while (!history.state) await new Promise(requestAnimationFrame)
      // `popstate` comes some time after `back()` returns. Waiting for it keeps the next tap from
      // falling into a step that is still under way.
      const landed = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }))
      history.back()
      await landed
    }
  })
  await expect.poll(() => app.page.getByRole('dialog').count()).toBe(0)
  // A null state means that the page is back on its first entry. A push after a step back replaces
  // the entry ahead, so ten rounds leave one extra entry: a length of 2 at the start becomes 3,
  // not 12.
  expect(await app.page.evaluate((start) => [history.state, history.length - start], before)).toEqual([
    null,
    1,
  ])
  await app.close()
})

it('leaves open what a hasty finger taps twice', async () => {
  const { page, url, close } = await openApp()
  await page.goto(url)
  const settings = page.getByRole('button', { name: 'Settings' })
  // Measured before the tap, while the button is still in its place and uncovered.
  const { x, y } = (await settings.boundingBox()) ?? expect.fail('no settings')
  const dialog = page.getByRole('dialog')
  // The second tap comes in the very frame that shows the screen, however busy the machine is.
  const under = page.evaluate(
    ([left, top]) =>
      new Promise<boolean>((resolve) => {
        // Looks once per frame until the dialog exists, then asks which element lies under the
        // finger at that moment. False means that a second tap there would not land in the dialog.
        const look = () => {
          const opened = document.querySelector('[role=dialog]')
          if (opened) resolve(opened.contains(document.elementFromPoint(left, top)))
          else requestAnimationFrame(look)
        }
        look()
      }),
    [x + 20, y + 20] as const,
  )
  // `under` is already watching but is awaited only after this click; awaited earlier, it would
  // wait for a dialog that nothing opens.
  await settings.click()
  expect(await under).toBe(false)
  await dialog.getByRole('button', { name: 'Close' }).click()
  await dialog.waitFor({ state: 'detached' })
  await close()
})

it('lets nobody past a build that is too old, not even without a network', async () => {
  const phone = createPhone('ios')
  const app = await openApp({ phone })
  await app.page.route('**/api/min-build?*', (route) => route.fulfill({ json: { required: true } }))
  await app.page.goto(app.url)
  const gate = app.page.getByRole('dialog', { name: 'Update Fenwyn' })
  await gate.waitFor()
  await expect.poll(() => app.page.getByText(story).count()).toBe(0)
  // Playwright asks the route added last first, so this one also cuts off the `min-build` answer
  // from above. After the reload, the gate has to come from what the app remembered.
  await app.page.route('**/api/**', (route) => route.abort())
  await app.page.reload()
  await gate.waitFor()
  await app.close()
})

it('takes a new install for a new one', async () => {
  const app = await openApp({ phone: createPhone('ios'), storage: {} })
  await app.page.goto(app.url)
  // Checks only the shape of a date and not the day, so the test holds whenever it runs.
  await expect
    .poll(() => app.page.evaluate(() => localStorage.getItem('nuvika.firstOpen')))
    .toMatch(/^\d{4}-\d\d-\d\d$/)
  await app.close()
})

it('speaks the language that the phone’s settings keep for the app', async () => {
  // The context's own language is left alone; the Russian text below has to follow from this
  // plugin's answer.
  const phone = createPhone('android', { AppLang: { get: () => ({ tag: 'ru-RU' }) } })
  const app = await openApp({ phone })
  const signedIn = await (await fetch(`${app.url}/api/auth/device`, { method: 'POST' })).json()
  // Init scripts run on every load; the check keeps a token that the app has stored since from
  // being overwritten.
  await app.context.addInitScript((token) => {
    if (!localStorage.getItem('nuvika:token')) localStorage.setItem('nuvika:token', token)
  }, signedIn.token)
  await app.page.goto(app.url)
  await app.page.getByText('Сказка дня').waitFor()
  await app.close()
})

it('offers a phone that was set up anew its stories of before', async () => {
  const app = await openApp({ phone: createPhone('android'), storage: {} })
  // Speaks to the service from outside the page but with the phone's device key, which is what
  // ties this earlier account to the phone.
  const call = async (path: string, body: unknown, token = '') => {
    const headers = { 'X-Device-Key': DEVICE_KEY, Authorization: token && `Bearer ${token}` }
    const response = await fetch(`${app.url}/api${path}`, {
      method: 'POST',
      body: JSON.stringify(body),
      headers: { ...headers, 'Content-Type': 'application/json' },
    })
    return response.json()
  }
  // The account and its hero have to exist before the app opens, since the offer appears at its
  // start. The app's storage holds nothing, so only the service can know about Mira.
  const { token } = await call('/auth/device', {})
  await call('/stories/cast', { kind: 'hero', role: 'girl', name: 'Mira', likes: ['dino'] }, token)

  await app.page.goto(app.url)
  const offer = app.page.getByRole('dialog', { name: 'Your stories are safe' })
  await offer.getByRole('button', { name: 'Mira' }).click()
  await offer.waitFor({ state: 'detached' })
  // Closing the offer is not enough: Mira must also turn up on a screen of the account that is now
  // open.
  await app.page.getByRole('button', { name: 'World' }).click()
  await app.page.getByText('Mira').first().waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})
