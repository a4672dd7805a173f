/*
 * Plays one library story in the built app, as a plain web page and within two phone shells, and
 * compares what is on screen with what is heard. The times that `timesOf` computes from the
 * story's segments are the yardstick for both the lit words and the page turns. Moving the voice
 * close to a border saves listening to the whole story. The steps build on each other: the lines
 * found after the swipe are used again for the single paragraph and after the reload.
 */
import type { Page } from 'playwright'
import { afterAll, it } from 'vitest'
import { libraryStory } from '../service/library'
import { timesOf } from '../service/musicBox'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'
import { followWords, listenIn } from './voice'

afterAll(closeBrowser)

/**
 * Lines on pages other than the open one are `inert`, so what remains is the open page, in
 * document order.
 */
const linesInView = (page: Page) =>
  page
    .locator('[data-segment]:not([inert])')
    .evaluateAll((segments) => segments.map((segment) => Number(segment.getAttribute('data-segment'))))

/**
 * Story times are in milliseconds, while the reader in the page counts in seconds.
 */
const hearFrom = (page: Page, ms: number) => page.evaluate((at) => window.reader.jump(at / 1000), ms)
const heardMs = async (page: Page) => (await page.evaluate(() => window.reader.at())) * 1000

/** A finger that moves across the page. */
async function swipe(page: Page, fromX: number, toX: number) {
  // Playwright's touchscreen only taps, so a drag has to be sent to Chromium as raw touch events.
  const touch = await page.context().newCDPSession(page)
  const move = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...touchPoints: { x: number; y: number }[]) =>
    touch.send('Input.dispatchTouchEvent', { type, touchPoints })
  const y = 500
  await move('touchStart', { x: fromX, y })
  // From 300 to 60 the finger passes 228 and 156, so the page sees a movement and not a single
  // jump.
  for (const share of [0.3, 0.6, 1]) await move('touchMove', { x: fromX + (toX - fromX) * share, y })
  await move('touchEnd')
}

it.concurrent.for(['web', 'ios', 'android'] as const)(
  'reads a story aloud and keeps the place (%s)',
  async (device, { expect }) => {
    const story = await libraryStory('pickle-en')
    const { marks, words } = timesOf(story?.segments ?? [])
    const app = await openApp({ phone: device === 'web' ? undefined : createPhone(device) })
    const { page } = app
    await listenIn(app.context)

    // A story further down the page, opened over it.
    await page.goto(app.url)
    const tile = page.getByRole('button', { name: 'The hook with the pickle' })
    // A trial scrolls the tile into view without clicking it. Otherwise the real click would
    // scroll, and the place measured before it would no longer hold.
    await tile.click({ trial: true })
    const shelf = page.getByRole('heading', { name: 'Story library' })
    // The first screen moves a little as it appears.
    await page.waitForTimeout(1_000)
    const before = await shelf.boundingBox()
    await tile.click()
    await expect.poll(() => page.evaluate(() => history.state?.overlay)).toBe('player')

    // The word being said is the one that is lit.
    await page.getByRole('button', { name: 'Listen', exact: true }).click()
    await page.getByRole('button', { name: 'Pause' }).waitFor()
    const marked = await followWords(page, 8)
    // A word is due at the start of its line plus its own offset: 4000 and 350 make 4350, so heard
    // at 4500 with a margin of 200 it is in time. The first sample is left out.
    const isInTime = marked.slice(1).map(({ line, word, ms, marginMs }) => {
      const due = (marks[line] ?? 0) + (words[line]?.[word] ?? 0)
      return Math.abs(ms - due) < marginMs
    })
    // More than half must be in time: of seven samples, at least four.
    expect(isInTime.filter(Boolean).length).toBeGreaterThan(isInTime.length / 2)

    // The page turns with the voice.
    const next = ((await linesInView(page)).at(-1) ?? 0) + 1
    // Starting 300 ms before the next page's first line lets the voice itself cross the border and
    // turn the page.
    await hearFrom(page, (marks[next] ?? 0) - 300)
    await expect.poll(() => linesInView(page)).toContain(next)

    // The voice goes along with a finger.
    await swipe(page, 300, 60)
    await expect.poll(() => linesInView(page)).not.toContain(next)
    const [first = 0, ...others] = await linesInView(page)
    // The start of the first line after this page. On the last page there is none, and no time is
    // too late.
    const afterPage = marks[(others.at(-1) ?? first) + 1] ?? Number.POSITIVE_INFINITY
    await expect.poll(() => heardMs(page)).toBeGreaterThan((marks[first] ?? 0) - 1)
    expect(await heardMs(page)).toBeLessThan(afterPage)

    // One paragraph, said by itself.
    const last = others.at(-1) ?? first
    await page.locator(`[data-segment="${last}"]`).getByRole('button', { name: 'Listen' }).click()
    await expect.poll(() => heardMs(page)).toBeGreaterThan((marks[last] ?? 0) - 1)
    await hearFrom(page, afterPage - 300)
    // The main button offers “Listen” again once the voice has stopped. Had it read on past the
    // paragraph, the button would still offer to pause.
    await page.getByRole('button', { name: 'Listen', exact: true }).waitFor()
    expect(await linesInView(page)).toContain(last)

    await page.goBack()
    await expect.poll(() => page.locator('[data-segment]').count()).toBe(0)
    expect(await shelf.boundingBox()).toEqual(before)

    await page.reload()
    await tile.click()
    // The book has to open where it was left, on the page that holds the line found after the
    // swipe.
    await expect.poll(() => linesInView(page)).toContain(first)
    expect(app.errors).toEqual([])
    await app.close()
  },
)
