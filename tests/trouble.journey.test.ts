import { afterAll, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'

afterAll(closeBrowser)

/** Fewer than the tries of one read, which may meet them all. */
const FIRST_ANSWERS = 4

it.concurrent.for([
  ['come as an error page', { kind: 'html503' }],
  ['break off', { kind: 'cut' }],
  ['get lost', { kind: 'drop' }],
  ['come late', { kind: 'slow', ms: 2_000 }],
] as const)('shows the stories of today although the first answers %s', async ([, fault], { expect }) => {
  const app = await openApp()
  app.service.faults.set({ ...fault, times: FIRST_ANSWERS })
  await app.page.goto(app.url)
  await app.page.getByText('Story of the day').waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})

it.concurrent('says that there is no connection on a first evening without one, and tries again', async ({
  expect,
}) => {
  const app = await openApp({ phone: createPhone('ios') })
  app.service.faults.set({ kind: 'drop' })
  await app.page.goto(app.url)
  const again = app.page.getByRole('button', { name: 'No connection' })
  await again.waitFor()
  app.service.faults.reset()
  await again.click()
  await app.page.getByText('Story of the day').waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})

it.concurrent('opens the story of yesterday when the service is gone', async ({ expect }) => {
  const app = await openApp()
  const { page } = app
  const story = page.getByRole('button', { name: 'Boom, said the tail' })
  await page.goto(app.url)
  const read = page.getByRole('button', { name: 'Read', exact: true })
  await story.click()
  await read.click()
  const words = await page.locator('[data-segment]:not([inert])').first().innerText()

  app.service.faults.set({ kind: 'drop' })
  await page.reload()
  await story.click()
  await read.click()
  await page.getByText(words).waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})

it.concurrent('asks again for what works behind the screens when its file got lost', async ({ expect }) => {
  const app = await openApp()
  const { page, service, url } = app
  const { token } = service.familyApp.openAccount({ children: [] })
  await fetch(`${url}/api/stories/cast`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: JSON.stringify({ kind: 'hero', name: 'Mira', role: 'girl', born: '2022-03-04', likes: [] }),
  })
  await page.addInitScript((session) => localStorage.setItem('nuvika:token', session), token)
  let tries = 0
  await page.route('**/Prompts-*.js', (route) => (tries++ === 0 ? route.abort() : route.continue()))
  await page.goto(url)
  await page.getByText('What does Mira love?').waitFor()
  expect(tries).toBeGreaterThan(1)
  await app.close()
})
