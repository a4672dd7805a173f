import type { Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './shell/phone'

afterAll(closeBrowser)

const listen = (page: Page) => page.getByRole('button', { name: 'Listen', exact: true })
const pause = (page: Page) => page.getByRole('button', { name: 'Pause', exact: true })

/** Four minutes are long for a test: the phone's player jumps to the last second. */
const hearToTheEnd = (page: Page) =>
  page.evaluate(
    `Capacitor.Plugins.StoryPlayer.state().then(({ len }) => Capacitor.Plugins.StoryPlayer.seek({ at: len - 1 }))`,
  )

it('reads as many stories as the parent allows, one after the other, and then lets it be', async () => {
  const phone = createPhone('ios')
  const app = await openApp({
    phone,
    storage: {
      'stories.welcomed': '1',
      'st.whatsNew.guide': '1',
      'stories.evening': '2',
      'stories.autoNext.normal': '1',
    },
  })
  const { page } = app
  await page.goto(app.url)
  await page.getByText('The hedgehog who').first().click()
  await listen(page).click()
  await pause(page).waitFor()

  // A call comes in.
  phone.interruptSound()
  await listen(page).click()
  await pause(page).waitFor()

  await hearToTheEnd(page)
  await page.getByText('Next in').waitFor()
  await pause(page).waitFor({ timeout: 10_000 })
  await hearToTheEnd(page)
  await page.getByText('That’s all for tonight').waitFor()
  await page.getByRole('button', { name: 'Close' }).waitFor()

  const plays = phone.callsOf('StoryPlayer', 'play')
  expect(plays.map(({ noise }) => Boolean(noise))).toEqual([false, true])
  expect(app.errors).toEqual([])
  await app.close()
})
