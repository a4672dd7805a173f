import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './shell/phone'

afterAll(closeBrowser)

it('keeps a child in its story, however often it presses back', async () => {
  const phone = createPhone('android')
  const app = await openApp({ phone })
  await app.page.goto(app.url)
  await app.page
    .getByText(/The hedgehog who/i)
    .first()
    .click()
  for (const name of ['Read', 'Story options', /^Hand to your child/]) {
    await app.page.getByRole('button', { name, exact: true }).click()
  }
  const exit = app.page.getByRole('button', { name: 'To leave, hold the lock' })
  await exit.waitFor()
  for (let press = 0; press < 15; press++) {
    phone.pressBack()
    if (press % 5 === 0) await app.page.waitForTimeout(150)
  }
  await app.page.waitForTimeout(500)
  expect(await exit.isVisible()).toBe(true)
  expect(await app.page.evaluate(() => history.state?.overlay)).toBe('player')
  await app.close()
})
