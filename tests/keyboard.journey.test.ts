/*
 * Goes through the first run, a story and the making of a new one with the keyboard alone, and
 * checks after the steps where the focus has landed. `press` reaches a button by Tab and presses
 * Enter, `focusOf` names the focused element, and `isAt` polls that name until the screen has
 * caught up. The order matters: where one step leaves the focus is where the next one begins to
 * tab.
 */
import type { Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'

afterAll(closeBrowser)

/** What has the focus, as a screen reader would name it. */
const focusOf = (page: Page) =>
  page.evaluate(() => {
    // The label goes before the text, as it does for a screen reader. The body counts as no focus,
    // which is what remains when a focused element is removed.
    const { activeElement: place } = document
    return place && place !== document.body ? (place.ariaLabel ?? place.textContent ?? '').trim() : 'nothing'
  })

/** Goes on with Tab to the button of this name, and presses it. */
async function press(page: Page, name: string | RegExp) {
  const wanted = page.getByRole('button', { name, exact: true }).first()
  // A disabled button can't take the focus, so tabbing begins once it is enabled.
  await wanted.and(page.locator(':enabled')).waitFor()
  for (let step = 0; step < 80; step += 1) {
    // Looked at before Tab is pressed, so a button that already has the focus is pressed without
    // leaving it.
    if (await wanted.evaluate((button) => button.matches(':focus'))) return page.keyboard.press('Enter')
    await page.keyboard.press('Tab')
  }
  throw new Error(`Tab never comes to “${name}”, but stands on “${await focusOf(page)}”.`)
}

it('leads without a finger from the first run to the end of a story, and to one of the family’s own', async () => {
  const app = await openApp({ storage: {}, makingMs: 300, hasTouch: false })
  const { page } = app
  /** What has changed on the screen says so: the focus is on its name, or on what is wanted next. */
  const isAt = (name: string | RegExp) => expect.poll(() => focusOf(page)).toMatch(name)

  await page.goto(app.url, { waitUntil: 'networkidle' })
  await press(page, 'Start')
  await isAt('What language do you want stories in?')
  await press(page, 'Next')
  await isAt('Who are the stories for?')
  // Counted from today, so that the year stays on offer: in 2030 this presses 2025.
  await press(page, String(new Date().getFullYear() - 5))
  await isAt('Month')
  await press(page, 'January')
  await isAt('Day')
  await press(page, /^January 1,/)
  await isAt('Birthday')
  await press(page, 'Next')
  await isAt('What does your child love?')
  await press(page, 'Pick stories')
  await isAt('All set')

  await press(page, 'Read')
  const title = /^The hedgehog/
  await isAt(title)
  await press(page, 'Listen')
  await isAt('Pause')
  // Enter goes straight to what has the focus, without `press`, which shows that the focus stayed
  // on the button as Listen became Pause.
  await page.keyboard.press('Enter')
  await isAt('Listen')
  await page.getByRole('slider', { name: 'Pages' }).focus()
  // End takes the slider to its last page, so a single “Next page” leads to the end of the story.
  await page.keyboard.press('End')
  await press(page, 'Next page')
  await isAt('And that’s the end')
  await press(page, 'A favorite')
  await isAt('And that’s the end')
  await press(page, 'Back')
  await isAt('Stories')

  await press(page, /^Make up a story/)
  await isAt('New story')
  await press(page, 'Your own idea')
  await isAt('Your own idea')
  await page.keyboard.type('a hedgehog under the bed')
  await page.keyboard.press('Escape')
  // Escape gives the focus back to the button that opened the field, and its name now carries the
  // typed words.
  await isAt('Your own idea: a hedgehog under the bed')
  await press(page, 'Watercolor')
  await isAt('Picture style')
  await page.keyboard.press('Escape')
  await isAt('Watercolor')
  await press(page, 'Make up the story')
  // The making is short here, so the story may be ready before the first look; either name will
  // do.
  await isAt(/^Making up|^Pip/)
  await press(page, 'Open the story')
  await isAt(/^Pip/)
  expect(app.errors).toEqual([])
  await app.close()
})
