import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'

afterAll(closeBrowser)

it('takes a hero of a story world into a story of the family’s own', async () => {
  const { page, url, service, errors, close } = await openApp()
  const button = (name: string | RegExp) =>
    page.getByRole('button', { name, exact: typeof name === 'string' })
  await page.goto(url)
  await page.getByText('Boom, said the tail').first().click()
  await button(/Fern Valley/).click()

  // Quick fingers: what the button shows in the end is what the service knows.
  await button('Follow this world').dblclick()
  await button('Follow this world').click()
  await button('Following this world').waitFor()

  await button('Tock').click()
  service.faults.set({ kind: 'json503', path: '/stories/worlds', method: 'POST' })
  await button('Just add to your world').click()
  await page.getByRole('alert').waitFor()
  service.faults.reset()
  await page.getByRole('dialog').last().getByRole('button', { name: 'Make up a story' }).click()
  await page.getByRole('button', { name: 'Tock', pressed: true }).waitFor()

  await page.goBack()
  await button(/Already in your world Tock/).waitFor()
  await page.reload()
  await page.getByText('Boom, said the tail').first().click()
  await button(/Fern Valley/).click()
  await button('Following this world').waitFor()
  expect(errors).toEqual([])
  await close()
})
