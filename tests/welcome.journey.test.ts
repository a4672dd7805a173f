import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'

afterAll(closeBrowser)

it('fills the shelf for a child on the first evening, though the line breaks in between', async () => {
  const app = await openApp({ phone: createPhone('android'), storage: {} })
  const { page } = app
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click()

  // Whoever starts before the languages are known is not asked for them.
  await page.goto(app.url, { waitUntil: 'networkidle' })
  await press('Start')
  await press('Next')
  await page.getByRole('textbox').fill('Mila')
  await press(String(new Date().getFullYear() - 5))
  await press('January')
  await press(/^January 1,/)
  await press('Next')
  await press('Dinosaurs')

  app.service.faults.set({ kind: 'drop' })
  await press('Pick stories')
  await page.getByText('No connection').waitFor()
  app.service.faults.reset()
  await press('Pick stories')
  await page.getByText('All set').waitFor()
  await press('All stories')
  await page.getByRole('button', { name: /^Mila/ }).waitFor()

  await page.reload()
  await page.getByRole('button', { name: /^Mila/ }).waitFor()
  await press('World')
  await expect.poll(() => page.getByText('Mila', { exact: true }).count()).toBe(1)
  expect(app.errors).toEqual([])
  await app.close()
})
