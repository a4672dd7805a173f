import { afterAll, expect, it } from 'vitest'
import { PHONE } from '../scripts/phone.mjs'
import { closeBrowser, openApp } from './app'

afterAll(closeBrowser)

it('lets grandma lend her voice from her own phone, through a link', async () => {
  const app = await openApp()
  const { page } = app
  await page.goto(app.url)
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await button('World').click()
  await page.getByRole('tab', { name: 'Voices' }).click()
  await page.getByRole('button', { name: 'Add a voice' }).click()
  await button('Grandma').click()
  await button('Next').click()
  await button('Send a link').click()
  const link = await page.getByText('?voice=').innerText()
  const copy = (await button('Copy').boundingBox()) ?? expect.fail()
  expect(copy.x + copy.width).toBeLessThan(PHONE.width)
  await button('Close').click()
  await page.getByRole('button', { name: 'Grandma Voice requested' }).waitFor()

  const browser = app.context.browser() ?? expect.fail()
  const far = await browser.newContext({ permissions: ['microphone'], locale: 'en-US' })
  const theirs = await far.newPage()
  await theirs.goto(link)
  await theirs.getByRole('heading', { name: 'Grandma reads stories' }).waitFor()
  expect(await theirs.getByRole('button', { name: 'Start recording' }).isDisabled()).toBe(true)
  await theirs.getByRole('checkbox').check({ force: true })
  await theirs.getByRole('button', { name: 'Start recording' }).click()
  await theirs.getByText('That’s enough').waitFor()
  await theirs.getByRole('button', { name: 'Finish recording' }).click()
  await theirs.getByRole('button', { name: 'Save' }).click()
  await theirs.getByText('thank you').waitFor()
  expect(await theirs.evaluate(() => localStorage.getItem('nuvika:token'))).toBeNull()
  await theirs.goto(`${app.url}/?voice=nobody`)
  await theirs.getByText('This link no longer works').waitFor()
  await far.close()

  await page.reload()
  await button('World').click()
  await page.getByRole('tab', { name: 'Voices' }).click()
  await page.getByRole('button', { name: 'Grandma Own voice' }).waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})
