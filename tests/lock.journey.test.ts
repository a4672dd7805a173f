import type { Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'

afterAll(closeBrowser)

/** A step back has landed, and what follows from it is drawn, when the history rests for some frames. */
const untilBackIsOver = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        const REST_FRAMES = 20
        let left = REST_FRAMES
        const stepped = () => {
          left = REST_FRAMES
        }
        addEventListener('popstate', stepped)
        const look = () => {
          left -= 1
          if (left > 0) return requestAnimationFrame(look)
          removeEventListener('popstate', stepped)
          resolve()
        }
        requestAnimationFrame(look)
      }),
  )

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
    if (press % 5 === 0) await untilBackIsOver(app.page)
  }
  await untilBackIsOver(app.page)
  expect(await exit.isVisible()).toBe(true)
  expect(await app.page.evaluate(() => history.state?.overlay)).toBe('player')
  await app.close()
})
