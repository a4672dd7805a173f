/*
 * Follows one hero from its making to its deletion, with the things that go wrong on the way: a
 * dialog closed before the portrait is done, a photo that is no picture, and a deletion that the
 * service refuses. The steps build on one another, since the hero named at the start is the one
 * opened and deleted later.
 */
import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { expectFailureAbove } from './seenAbove'

afterAll(closeBrowser)

it('gives a hero a face, and says so when something doesn’t work', async () => {
  // The making takes long enough for the dialog to be closed while the portrait is still being
  // drawn.
  const { page, url, service, errors, close } = await openApp({ makingMs: 1_500 })
  const button = (name: string | RegExp) =>
    page.getByRole('button', { name, exact: typeof name === 'string' })
  await page.goto(url)
  await button('World').click()
  await button('Mom').click()
  await page.getByPlaceholder('Name').fill('Vera')
  await page.getByRole('textbox', { name: 'Looks' }).fill('Red hair, laughs at her own jokes')
  await button('Next').click()
  await page.getByText('Drawing the portrait').waitFor()
  // Whoever doesn't wait finds the portrait all the same.
  await button('Close').click()
  await page.getByRole('button', { name: /^Vera/ }).locator('img').waitFor()

  await button(/^Vera/).click()
  const photo = page.locator('input[type=file]')
  // Name and type say JPEG, but the bytes are plain text, so it is the content that has to be
  // refused.
  await photo.setInputFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: Buffer.from('no picture') })
  await page.getByRole('alert').filter({ hasText: 'photo' }).waitFor()

  // The fault is tied to the method as well as the path, and holds until it is reset below.
  service.faults.set({ kind: 'json503', path: '/stories/cast', method: 'DELETE' })
  await button('Delete').click()
  // The first press brings up a question whose button has the same name; it comes later in the
  // document, so `last` finds it.
  await button('Delete').last().click()
  await page.getByRole('alert').waitFor()
  await expectFailureAbove(page, 'Save')
  expect(await page.getByPlaceholder('Name').inputValue()).toBe('Vera')
  service.faults.reset()
  await button('Delete').click()
  await button('Delete').last().click()
  await page.getByText('Who lives').waitFor()
  expect(await button(/^Vera/).count()).toBe(0)
  expect(errors).toEqual([])
  await close()
})
