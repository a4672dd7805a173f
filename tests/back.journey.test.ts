/*
 * Walks through the built app by taps, steps back and reloads, and checks which screen is left in
 * front. Each test opens the app beside a service of its own and closes both at the end, while the
 * browser is shared and closed once, after the last test. The later tests start from `openFamily`,
 * which signs in a family with one child. They slow the service down before the tap that saves
 * something, open a story meanwhile, and look whether a late answer has shut it.
 */
import { afterAll, it } from 'vitest'
import { KNOWN_FAMILY } from '../scripts/phone.mjs'
import { closeBrowser, openApp } from './app'

afterAll(closeBrowser)

it('leads back from a story to the world, and to the story it was opened from', async ({ expect }) => {
  // Home would ask at once what the new child likes.
  const app = await openApp({ storage: { ...KNOWN_FAMILY, 'stories.likesAsked': '1' } })
  const { page } = app
  // Covered screens stay in the document inside something `inert`, so a name may be found more
  // than once. Only a button outside of that can be tapped.
  const uncovered = page.locator(':not([inert] *)')
  const press = (name: string | RegExp) => page.getByRole('button', { name }).and(uncovered).first().click()
  // `history.state` is null on the entry that the app was opened with, hence the empty object. The
  // last heading counts, as an overlay comes after the screen beneath it.
  const place = async () => {
    const { overlay } = await page.evaluate(() => history.state ?? {})
    return [overlay, await page.getByRole('heading', { level: 1 }).last().textContent()]
  }
  await page.goto(app.url)
  await press(/Tram Number Nine/)
  await press('The world of “The Night Line”')
  const world = ['realm', 'The Night Line']
  await expect.poll(place).toEqual(world)

  // A story made up there takes the place of its form.
  await press('Make up a story')
  await page.getByPlaceholder('Child’s name').fill('Mira')
  await press('Make up the story')
  await press(/Open the story|Start reading now/)
  await expect.poll(place).toEqual(['player', expect.stringContaining('Mira')])
  await press('Back')
  await expect.poll(place).toEqual(world)
  await press('Back')
  await expect.poll(place).toEqual(['player', 'The passenger who filled the tram'])
  await press('Back')
  // Null means the entry from before the first tap. Three steps back have undone everything, so
  // the form left no entry of its own behind.
  await expect.poll(() => page.evaluate(() => history.state)).toBeNull()
  expect(app.errors).toEqual([])
  await app.close()
})

it('answers every tap after a reload and a step back', async ({ expect }) => {
  const app = await openApp()
  const { page } = app
  await page.goto(app.url)
  await page.getByRole('button', { name: /Tram Number Nine/ }).click()
  await page.getByRole('button', { name: 'Story options' }).click()
  await page.getByRole('dialog').waitFor()
  await page.reload()
  const settings = page.getByRole('button', { name: 'Settings' })
  await settings.waitFor()
  // A reload keeps the history, so this lands on an entry that the page made before it was loaded
  // anew.
  await page.goBack()
  await settings.click()
  await page.getByRole('dialog', { name: 'Settings' }).waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})

const LATE_MS = 1_000

async function openFamily(likes: string[]) {
  const app = await openApp()
  const { page, service, url } = app
  const { token } = service.familyApp.openAccount({ children: [] })
  await fetch(`${url}/api/stories/cast`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: JSON.stringify({ kind: 'hero', name: 'Mira', role: 'girl', born: '2022-03-04', likes }),
  })
  // Runs before the page's own scripts at each load, so the app finds the session on its very
  // first start.
  await page.addInitScript((session) => localStorage.setItem('nuvika:token', session), token)
  await page.goto(url)
  const button = (name: string | RegExp) =>
    page.getByRole('button', { name, exact: typeof name === 'string' }).first()
  /** Opens a story, and tells whether it is still there when all answers have come. */
  const isStoryLeftOpen = async () => {
    await button(/Tram Number Nine/).click()
    await button('Read').waitFor()
    // Four seconds outlast both delays used below, of one second and of two. `isVisible` looks
    // once without waiting, so the waiting has to be done here.
    await page.waitForTimeout(4 * LATE_MS)
    return button('Read').isVisible()
  }
  return { ...app, button, isStoryLeftOpen }
}

it.concurrent('leaves a story open when the likes of a child have been saved before it', async ({
  expect,
}) => {
  const { page, service, button, isStoryLeftOpen, close } = await openFamily([])
  await page.getByText('What does Mira love?').waitFor()
  await page.getByRole('dialog').getByRole('button', { pressed: false }).nth(1).click()
  // Set only after the question is on screen, so the start isn't slowed, but the stories fetched
  // after the likes are saved come late.
  service.faults.set({ kind: 'slow', path: '/stories', method: 'GET', ms: LATE_MS })
  await button('Pick stories').click()
  await page.getByText('What does Mira love?').waitFor({ state: 'detached' })
  expect(await isStoryLeftOpen()).toBe(true)
  await close()
})

it.concurrent('leaves a story open when a hero is saved that nobody waited for', async ({ expect }) => {
  const { page, service, button, isStoryLeftOpen, close } = await openFamily(['space'])
  await button('World').click()
  await button(/^Mira/).click()
  await page.getByPlaceholder('Name').fill('Vera')
  // The taps that follow don't wait for this save, so its answer can arrive while the story is
  // already open.
  service.faults.set({ kind: 'slow', path: '/stories/cast/', ms: 2 * LATE_MS })
  await button('Save').click()
  await button('Close').click()
  await button('Stories').click()
  expect(await isStoryLeftOpen()).toBe(true)
  await close()
})
