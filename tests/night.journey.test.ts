/*
 * Plays stories on a made-up phone and checks that its voice reads on, stops or keeps silent as
 * the page leads one to expect. The phone object lives in the test and not in the page, so its
 * voice goes on while the page is away, and the test can end the story or block a call behind the
 * page's back. Voice and page change at their own pace, so most checks wait or poll.
 */
import type { Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import { KNOWN_FAMILY } from '../scripts/phone.mjs'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'

afterAll(closeBrowser)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const openHedgehog = (page: Page) => page.getByText('The hedgehog who').first().click()

it('leaves the room quiet when the night light is turned off after the story', async () => {
  const phone = createPhone('ios')
  const { page, url, close } = await openApp({
    phone,
    storage: { ...KNOWN_FAMILY, 'stories.autoNext.normal': '1' },
  })
  await page.goto(url)
  await openHedgehog(page)
  await button(page, 'Night light').click()
  await expect.poll(phone.isReading).toBe(true)
  phone.finishStory()
  await button(page, 'Again').waitFor()
  await button(page, 'Turn off').click()
  await page.getByText('How was the story?').waitFor()
  await page.getByText('White noise').waitFor()
  // Looked for only once the page has settled after the light; with `autoNext` on, a countdown to
  // another story could otherwise follow.
  expect(await page.getByText('Next in').count()).toBe(0)
  await close()
})

it('finds the voice again that read on when the system took the page away', async () => {
  const phone = createPhone('android')
  const { page, url, close } = await openApp({ phone })
  // Leaving for an empty page destroys the app's page, while the phone keeps its state.
  const loseThePage = () => page.goto('about:blank')
  await page.goto(url)
  await openHedgehog(page)
  await button(page, 'Listen').click()
  await button(page, 'Pause').waitFor()

  await loseThePage()
  expect(phone.isReading()).toBe(true)
  await page.goto(url)
  await button(page, 'Pause').waitFor()

  await loseThePage()
  // The story ends with no page there to hear it. The next start must offer it afresh instead of
  // showing its end.
  phone.finishStory()
  await page.goto(url)
  await page.getByText('White noise').waitFor()
  await button(page, 'Read').waitFor()
  expect(await page.getByText('And that’s the end').count()).toBe(0)
  await button(page, 'Listen').click()
  await button(page, 'Pause').waitFor()

  // A page that never opened the story silences it when another one is opened.
  await loseThePage()
  // The player no longer answers what it is reading, and the page must silence it all the same.
  phone.hang('StoryPlayer.state')
  await page.goto(url)
  await page.getByText('The hook with the pickle').first().click()
  await button(page, 'Read').waitFor()
  await expect.poll(phone.isReading).toBe(false)
  await close()
})

it('keeps silent when the night light is turned off before its voice was made', async () => {
  const phone = createPhone('ios')
  const { page, url, service, close } = await openApp({ phone })
  await page.goto(url)
  await page.getByText('The hook with the pickle').first().click()
  await button(page, 'Night light').waitFor()
  // The page hears nothing of the voice before the light is off.
  service.faults.set({ kind: 'json503', path: '/stories/pickle-en', method: 'GET' })
  await button(page, 'Night light').click()
  await button(page, 'Turn off').click()
  // The light has to be gone before the service recovers, or the voice could arrive while it is
  // still on.
  await button(page, 'Turn off').waitFor({ state: 'detached' })
  service.faults.reset()
  await expect.poll(() => button(page, 'Listen').isEnabled()).toBe(true)
  // Checked before "Listen" is tapped, since that tap is meant to start the voice.
  expect(phone.callsOf('StoryPlayer', 'play')).toEqual([])
  await button(page, 'Listen').click()
  await expect.poll(phone.isReading).toBe(true)
  await close()
})
