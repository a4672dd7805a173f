import { afterAll, it } from 'vitest'
import { KNOWN_FAMILY } from '../scripts/phone.mjs'
import { closeBrowser, openApp } from './app'

afterAll(closeBrowser)

it('leads back from a story to the world, and to the story it was opened from', async ({ expect }) => {
  // Home would ask at once what the new child likes.
  const app = await openApp({ storage: { ...KNOWN_FAMILY, 'stories.likesAsked': '1' } })
  const { page } = app
  const uncovered = page.locator(':not([inert] *)')
  const press = (name: string | RegExp) => page.getByRole('button', { name }).and(uncovered).first().click()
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
  await page.goBack()
  await settings.click()
  await page.getByRole('dialog', { name: 'Settings' }).waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})
