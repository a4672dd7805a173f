/*
 * Runs one long journey on a simulated iOS phone: downloads are stopped by a full disk, a hanging
 * save and a blocked picture, and at the end a story is read and heard while the service drops
 * out. The phone outlives each page, so what it stored before a restart is still there after it.
 * Faults go in before the step they have to hit and are lifted before a restart that must succeed.
 */
import type { Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'
import { Refusal } from './phone/plugin'

afterAll(closeBrowser)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const openStory = (page: Page, name: string) => page.getByRole('button', { name }).first().click()

it('saves a story whatever happens, and plays it whole when the service is gone', async () => {
  const phone = createPhone('ios')
  const app = await openApp({ phone })
  const { faults } = app.service
  let { page } = app
  const restart = async () => {
    await page.close()
    page = await app.context.newPage()
    await page.goto(app.url)
  }
  const hedgehog = 'The hedgehog who'
  const tram = 'Tram Number Nine'
  await page.goto(app.url)

  phone.refuse('StoryPlayer.save', new Refusal('io', 'write failed: ENOSPC (No space left on device)'))
  await openStory(page, hedgehog)
  await button(page, 'Download').click()
  await page.getByText('There’s no room for this story').waitFor()

  // The system ends the app while the voice, or a picture, is on its way.
  phone.hang('StoryPlayer.save')
  await button(page, 'Download').click()
  await button(page, 'Downloading…').waitFor()
  // The call that hangs never settles, so this page stays at Downloading although later calls get
  // through again.
  phone.mend('StoryPlayer.save')
  faults.set({ kind: 'blocked', path: '/stories/art/tram-1-3' })
  await restart()
  await openStory(page, tram)
  await button(page, 'Download').click()
  await button(page, 'Downloading…').waitFor()
  faults.reset()
  await restart()
  // Nobody taps Download again here: the restarted app has to finish both stories by itself.
  for (const story of [tram, hedgehog]) {
    await openStory(page, story)
    await button(page, 'Downloaded').waitFor()
    await page.goBack()
  }

  faults.set({ kind: 'drop' })
  await restart()
  await openStory(page, hedgehog)
  await button(page, 'Read').click()
  const picture = page.locator('[data-scene="0"] img')
  // naturalWidth is 0 until a picture is decoded, and stays 0 for a broken one.
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0)
  await button(page, 'Listen').click()
  await button(page, 'Pause').waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})
