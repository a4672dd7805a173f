/*
 * Walks through the painting page in a browser and checks both ends: what the service holds, and
 * what the device still keeps in IndexedDB. Each test opens its own app, picks a story and a
 * level, and waits for the canvas before it paints, leaves or prints. Results are polled, because
 * sending and printing finish some time after the step that starts them.
 */
import type { Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import type { Drawing } from '../shared/stories/records'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'

afterAll(closeBrowser)

type App = Awaited<ReturnType<typeof openApp>>

const openPicker = async ({ page, url }: Pick<App, 'page' | 'url'>, story = /^The hedgehog who/) => {
  await page.goto(url)
  await page.getByRole('button', { name: /^(Play|Coloring)/ }).click()
  await page.getByRole('main').getByRole('button', { name: story }).last().click()
}
const choose = (page: Page, level: string) => page.getByRole('button', { name: level }).click()

/** Draws a line in the middle of the page, and lets nothing pass after it. */
async function draw(page: Page, at = 0.5) {
  await page.getByRole('radio', { name: 'Marker' }).click()
  const { x, y, width, height } = await boxOf(page)
  // Fractions of the canvas keep the line inside it at any size: a box at x 100 that is 400 wide
  // gives a stroke from 220 to 340.
  await page.mouse.move(x + width * 0.3, y + height * at)
  await page.mouse.down()
  await page.mouse.move(x + width * 0.6, y + height * at, { steps: 4 })
  await page.mouse.up()
}

async function boxOf(page: Page) {
  const canvas = page.locator('[role=img] canvas')
  await canvas.waitFor()
  const box = await canvas.boundingBox()
  if (!box) throw new Error('There is no page to paint.')
  return box
}

async function drawingsOf({ service, page }: App): Promise<Drawing[]> {
  // The token lives in the storage of the app's origin, so the page must be showing the app when
  // this is called.
  const token = await page.evaluate(() => localStorage.getItem('nuvika:token'))
  const headers = { Authorization: `Bearer ${token}` }
  const answer = await service.respond(
    new Request('http://fenwyn.test/api/stories/drawings/all', { headers }),
  )
  return (await answer.json()).drawings ?? []
}

it('loses no stroke, whatever happens right after it', async () => {
  const app = await openApp()
  const { page, service, context } = app
  const pages = async () => (await drawingsOf(app)).map((drawing) => drawing.page).sort()

  await openPicker(app)
  await choose(page, 'Simple')
  await draw(page)
  // The first page goes, and so does the app, before anything was sent.
  await page.getByRole('button', { name: 'Hold to leave' }).press('Enter')
  await expect.poll(pages).toEqual(['hedgehog.little.portrait'])

  service.faults.set({ kind: 'html503', path: '/stories/drawings', method: 'PUT' })
  await openPicker(app)
  await choose(page, 'Detailed')
  await draw(page)
  // The drawing must be on the device before the page is left, or there would be nothing to send
  // later.
  await expect.poll(() => kept(page)).toBe(1)
  // Ends the running app while the service still refuses, so the drawing can only arrive from what
  // the device kept.
  await page.goto('about:blank')
  service.faults.reset()
  await page.goto(app.url)
  await expect.poll(pages).toEqual(['hedgehog.big.portrait', 'hedgehog.little.portrait'])
  await expect.poll(() => kept(page)).toBe(0)

  await openPicker(app, /^The hook/)
  await choose(page, 'Simple')
  // Waits until the painting is there, which must happen before the line is cut; the box itself
  // isn't needed.
  await boxOf(page)
  await context.setOffline(true)
  await draw(page)
  await expect.poll(() => kept(page)).toBe(1)
  await context.setOffline(false)
  // Nothing is reloaded here: the open app itself must send once it is online again.
  await expect.poll(async () => (await pages()).length).toBe(3)
  await app.close()
})

/** How many drawings wait on the device. */
const kept = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<number>((resolve) => {
        // Without a version this opens the database as it stands, so the app must have created the
        // store before.
        const opening = indexedDB.open('nuvika-drawings')
        opening.onsuccess = () => {
          const count = opening.result.transaction('unsent').objectStore('unsent').count()
          count.onsuccess = () => {
            opening.result.close()
            resolve(count.result)
          }
        }
      }),
  )

it('keeps a child in its painting until a parent holds the way out', async () => {
  const phone = createPhone('android')
  const app = await openApp({ phone })
  const { page } = app
  await openPicker(app)
  await choose(page, 'Simple')
  await boxOf(page)
  for (let press = 0; press < 15; press++) phone.pressBack()
  await page.getByRole('status').getByText('Hold to leave').waitFor()
  const exit = page.getByRole('button', { name: 'Hold to leave' })
  await exit.hover()
  await page.mouse.down()
  // The mouse is let go only after the button has vanished, so it is the holding that leaves, not
  // a finished click.
  await exit.waitFor({ state: 'detached' })
  await page.mouse.up()
  await page
    .getByRole('main')
    .getByRole('button', { name: /^The hedgehog who/ })
    .waitFor()
  expect(await page.getByRole('dialog').count()).toBe(0)
  expect(await page.evaluate(() => history.state?.nested)).toBeUndefined()
  expect(app.errors).toEqual([])
  await app.close()
})

it('prints on a phone, and shares the file where the print dialog does not come', async () => {
  // Read anew at each print call, so setting it to false later changes what the same phone
  // answers.
  let done = true
  const phone = createPhone('ios', { Print: { print: () => ({ done }) } })
  const app = await openApp({ phone })
  const { page } = app
  await openPicker(app)
  await choose(page, 'Simple')
  await boxOf(page)
  const print = async () => {
    await page.getByRole('button', { name: 'Menu' }).click()
    await page.getByRole('button', { name: 'Print' }).click()
  }
  await print()
  await expect.poll(() => phone.callsOf('Print', 'print').length).toBe(1)
  expect(phone.callsOf('Print', 'print')[0]).toMatchObject({
    name: 'The hedgehog who could not sleep',
    pdf: expect.stringMatching(/^JVBERi0xLjQ/),
  })
  done = false
  await print()
  await expect.poll(() => phone.callsOf('Share', 'share').length).toBe(1)
  // Both attempts reached Print, and only the one answered with false was shared as well.
  expect(phone.callsOf('Print', 'print')).toHaveLength(2)
  expect(app.errors).toEqual([])
  await app.close()
})
