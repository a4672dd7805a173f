import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'

afterAll(closeBrowser)

it('keeps a language that was chosen without a connection, and tells the account when there is one', async () => {
  const { url, page, context, errors, close } = await openApp()
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await page.goto(url)
  await page.getByRole('button', { name: 'Tram Number Nine' }).first().click()
  await button('Read').waitFor()
  await page.goto(url)

  await context.route('**/api/**', (route) => route.abort())
  await button('Settings').click()
  await page.getByRole('button', { name: /^Language/ }).click()
  await page
    .getByRole('dialog', { name: 'Languages' })
    .getByRole('button', { name: 'English' })
    .first()
    .click()
  await page.getByRole('dialog', { name: 'Language', exact: true }).getByText('Русский').click()
  await page.getByRole('dialog', { name: 'Настройки' }).waitFor()

  await context.unroute('**/api/**')
  const told: unknown[] = []
  page.on('request', (request) => request.method() === 'PATCH' && told.push(request.postDataJSON()))
  // The page listens only some time after it is drawn.
  const comeBackOnline = () => page.evaluate(() => void dispatchEvent(new Event('online')))
  await expect.poll(() => comeBackOnline().then(() => told[0])).toEqual({ lang: 'ru' })
  expect(errors).toEqual([])
  await close()
})
