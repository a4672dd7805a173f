/*
 * Plays a story, leaves its first page, adds a recorded voice through the story's options and
 * checks that playing goes on from the same place. The place is compared twice, as the position of
 * window.reader and as the page on the slider, both noted before the new voice is saved.
 */
import type { Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { listenIn } from './voice'

afterAll(closeBrowser)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

it('reads on in grandma’s voice, from the line where it was recorded', async () => {
  const { page, url, context, errors, close } = await openApp()
  const heard = () => page.evaluate(() => window.reader.at())
  await listenIn(context)
  await page.goto(url)
  await page.getByText('The hedgehog who').first().click()
  await button(page, 'Listen').click()
  await button(page, 'Pause').waitFor()
  const pageShown = async () => Number(await page.locator('input[type=range]').inputValue())
  const firstPage = await pageShown()
  // Away from the start, a voice that began again at the first line would fail the checks at the
  // end.
  await page.evaluate(() => window.reader.jump(40))
  await expect.poll(pageShown).toBeGreaterThan(firstPage)

  await button(page, 'Story options').click()
  await button(page, 'Storyteller').click()
  await button(page, 'Record your own voice').click()
  await button(page, 'Grandma').click()
  const [leftAt, leftOn] = [await heard(), await pageShown()]
  await button(page, 'Next').click()
  await page.getByText('I allow stories to be read in my voice').click()
  await page
    .locator('input[type=file]')
    .setInputFiles({ name: 'grandma.ogg', mimeType: 'audio/ogg', buffer: Buffer.from('Good night') })
  await button(page, 'Save').click()

  await button(page, 'Pause').waitFor()
  // The new voice may begin slightly before the old position, by less than 1.
  expect(await heard()).toBeGreaterThan(leftAt - 1)
  expect(await pageShown()).toBeGreaterThanOrEqual(leftOn)
  expect(errors).toEqual([])
  await close()
})
