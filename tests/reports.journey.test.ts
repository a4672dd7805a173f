/*
 * Opens one story twice, first to read it and then to listen, and checks what the service has
 * received after each visit. The reading is compared with the page count on screen and the story's
 * own segments, the listening with the position of the player. Reports are polled for, since they
 * may arrive some time after Back is pressed.
 */
import { afterAll, expect, it } from 'vitest'
import { libraryStory } from '../service/library'
import { closeBrowser, openApp } from './app'
import { listenIn } from './voice'

afterAll(closeBrowser)

/** Nothing is reported of a browser that a program drives. */
const PERSON = 'Mozilla/5.0 (X11; Linux x86_64) AppleWebKit/537.36 Chrome/130.0.0.0 Safari/537.36'

it('tells the service how a story was read and heard', async () => {
  const story = await libraryStory('pickle-en')
  const app = await openApp({ userAgent: PERSON })
  await app.context.addInitScript(() =>
    Object.defineProperty(Navigator.prototype, 'webdriver', { get: () => false }),
  )
  await listenIn(app.context)
  const { page } = app
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const reported = () => app.service.received.readings.at(-1)
  await page.goto(app.url)

  await page.getByRole('button', { name: story?.title }).click()
  await press('Read')
  await press('Next page')
  // A label such as '2/12' gives read 2 and pages 12.
  const [read, pages] = (await page.getByRole('button', { name: 'Pages' }).innerText()).split('/').map(Number)
  expect(read).toBe(2)
  await press('Back')
  // maxPage counts from 0, so the second page is 1; maxPct counts whole pages, so 2 of 12 make 17.
  const asRead = {
    storyId: 'pickle-en',
    source: 'home',
    mode: 'read',
    maxPage: 1,
    totalPages: pages,
    maxPct: Math.round((2 / (pages ?? 0)) * 100),
    totalLines: story?.segments.length,
    listenedSec: 0,
    ended: false,
    failedKind: null,
  }
  await expect.poll(reported).toMatchObject(asRead)

  // The book opens where it was left; from its first page the voice begins at the beginning.
  await page.getByRole('button', { name: story?.title }).click()
  await press('Previous page')
  await press('Listen')
  await page.getByRole('button', { name: 'Pause' }).waitFor()
  await expect.poll(() => page.evaluate(() => window.reader.at())).toBeGreaterThan(3)
  await press('Pause')
  const heardSec = await page.evaluate(() => window.reader.at())
  await press('Back')
  // The earlier report has listenedSec 0 while the player is past 3, so the poll can't pass on
  // that one.
  await expect.poll(() => Math.abs(Object(reported()).listenedSec - heardSec)).toBeLessThan(1)
  expect(reported()).toMatchObject({ mode: 'audio', ended: false })

  // A visit may be reported more than once, but under one id: two visits, two ids.
  const ids = app.service.received.readings.map((reading) => Object(reading).id)
  expect(new Set(ids).size).toBe(2)
  expect(app.errors).toEqual([])
  await app.close()
})
