/*
 * These tests cover the locked player that a parent hands to a child. One presses the back button
 * of a pretended phone many times and expects the player to stay; the others hold the lock with a
 * real touch and look at what is left on the screen. Each first clicks its way to a story. Two
 * helpers do the waiting: one until the history has come to rest, the other around a long touch,
 * so that late effects are seen before anything is checked.
 */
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
        // Each popstate starts the count again: if one lands with 5 frames left, another 20 must
        // pass quietly. A single fixed wait could end between two steps of the history.
        const stepped = () => {
          left = REST_FRAMES
        }
        addEventListener('popstate', stepped)
        const look = () => {
          left -= 1
          if (left > 0) return requestAnimationFrame(look)
          // This runs several times on the same page, so the listener is taken off before the
          // promise resolves.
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
    // The waits mix slow and quick presses: the first is waited for alone, then presses 1 to 5 and
    // 6 to 10 come in bursts, and the last four are waited for after the loop.
    if (press % 5 === 0) await untilBackIsOver(app.page)
  }
  await untilBackIsOver(app.page)
  expect(await exit.isVisible()).toBe(true)
  expect(await app.page.evaluate(() => history.state?.overlay)).toBe('player')
  await app.close()
})

/** A parent holds the lock, and lifts the finger a moment after it has opened. */
async function holdLock(page: Page) {
  const lock = page.getByRole('button', { name: 'To leave, hold the lock' })
  // What has only just opened can't be touched yet.
  await lock.click({ trial: true })
  const box = await lock.boundingBox()
  if (!box) throw new Error('no lock')
  // A held finger needs its start and end sent apart, which a tap can't do, so the touches go
  // through the DevTools protocol. This ties the helper to Chromium.
  const wire = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    wire.send('Input.dispatchTouchEvent', { type, touchPoints })
  await touch('touchStart', [{ x: box.x + box.width / 2, y: box.y + box.height / 2 }])
  await page.waitForTimeout(1_900)
  // A touchEnd carries no points, since no finger is left on the screen.
  await touch('touchEnd', [])
  // Leaves time for whatever lifting the finger may set off. The callers check that something did
  // not appear, and would pass too early without this.
  await page.waitForTimeout(700)
}

it('gives a book back to the parent, and turns on no night light', async () => {
  const app = await openApp({ hasTouch: true })
  const button = (name: string | RegExp) => app.page.getByRole('button', { name, exact: true })
  await app.page.goto(app.url)
  await app.page
    .getByText(/The hedgehog who/i)
    .first()
    .click()
  for (const name of ['Read', 'Story options', /^Hand to your child/]) await button(name).click()
  await holdLock(app.page)
  // Counted after the finger was lifted over what had just opened, so a stray press on a night
  // light would show here as a "Turn off" button.
  expect(await button('Turn off').count()).toBe(0)
  expect(await button('Story options').isVisible()).toBe(true)
  await app.close()
})

it('leaves a play story, and opens no settings', async () => {
  const app = await openApp({ hasTouch: true, viewport: { width: 844, height: 390 } })
  await app.page.goto(app.url)
  await app.page.getByRole('button', { name: 'Play', exact: true }).click()
  await app.page.getByRole('button', { name: /Good night, Tock/ }).click()
  await holdLock(app.page)
  // The lock has to be gone first; while the player is still there, having no dialog would prove
  // nothing.
  await app.page.getByRole('button', { name: 'To leave, hold the lock' }).waitFor({ state: 'detached' })
  expect(await app.page.getByRole('dialog').count()).toBe(0)
  await app.close()
})
