/*
 * Plays the story reader in a browser page as a family would use it, on the web or inside a phone
 * that the test controls. Each test prepares storage and the family's token before the page loads,
 * starts a story by its buttons, and then disturbs it: by an interruption, a change of voice, a
 * lost network, a dark screen or a colouring page. What counts in the end is whether a voice is
 * reading. The web is steered through the page's own reader, while the phone object also reports
 * what its player was told.
 */
import type { Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import { KNOWN_FAMILY } from '../scripts/phone.mjs'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'
import { listenIn } from './voice'

afterAll(closeBrowser)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** A busy page may turn only when the voice has gone on. */
const PARAGRAPH_MS = 5_000

/** Four minutes are long for a test. */
const hearToTheEnd = (page: Page) => page.evaluate(() => window.reader.jump(3_600))

/** A family that has recorded its father's voice. */
async function familyWithVoice(url: string) {
  const { token } = await (await fetch(`${url}/api/auth/device`, { method: 'POST' })).json()
  const send = async (method: string, path: string, body: object) => {
    const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
    return (
      await fetch(`${url}/api/stories/cast${path}`, { method, headers, body: JSON.stringify(body) })
    ).json()
  }
  // The hero has to exist first, because the sample is sent to the path with its id. The token
  // goes back to the caller, as the page must use the same account to find this voice.
  const { id } = await send('POST', '', { kind: 'hero', name: 'Papa', role: 'dad' })
  await send('PUT', `/${id}/sample`, { data: 'voice', consent: true })
  return token
}

it.concurrent.for(['web', 'ios', 'android'] as const)(
  'reads as many stories as the parent allows, whatever comes in between (%s)',
  async (device, { expect }) => {
    const phone = device === 'web' ? undefined : createPhone(device)
    const app = await openApp({
      phone,
      storage: {
        'stories.welcomed': '1',
        'st.whatsNew.guide': '1',
        'stories.acctAsked': '1',
        'stories.evening': '3',
        'stories.autoNext.normal': '1',
      },
    })
    const { page } = app
    const heard = () => page.evaluate(() => window.reader.at())
    // Init scripts run before the page's own on each load, so they must be added before the page
    // is opened; the app then finds the token at its first look.
    await app.context.addInitScript(
      (token) => localStorage.setItem('nuvika:token', token),
      await familyWithVoice(app.url),
    )
    await listenIn(app.context)
    await page.goto(app.url)
    await page.getByText('The hedgehog who').first().click()
    await button(page, 'Listen').click()
    await button(page, 'Pause').waitFor()

    // A call comes in, or the headphones are pulled.
    const later = page.locator('[data-segment]:not([inert])', { hasText: 'I have forgotten how' })
    // Gives up quietly after the wait and answers false, so that the poll can jump and look again
    // instead of failing at the first try.
    const followVoice = async () => {
      await page.evaluate(() => window.reader.jump(40))
      await later.waitFor({ timeout: PARAGRAPH_MS }).catch(() => {})
      return later.isVisible()
    }
    await expect.poll(followVoice).toBe(true)
    if (phone) phone.interruptSound()
    else await page.evaluate(() => window.reader.interrupt())
    await button(page, 'Listen').click()
    await button(page, 'Pause').waitFor()

    // Papa reads on from where the storyteller was.
    await button(page, 'Story options').click()
    await button(page, 'Storyteller').click()
    await button(page, 'Papa').click()
    await page.goBack()
    await button(page, 'Pause').waitFor()
    // The last jump went to 40, so a greater figure shows that the new voice did not begin the
    // story again.
    expect(await heard()).toBeGreaterThan(40)

    // The network is gone between two stories.
    await hearToTheEnd(page)
    await page.getByRole('button', { name: 'Next in' }).waitFor()
    // The line is cut while the countdown runs, so the next story meets it on opening. It comes
    // back only after the page shows that it is waiting, and nobody presses anything: the page has
    // to go on by itself.
    app.service.faults.set({ kind: 'drop' })
    await page.getByLabel('Opening the story').waitFor()
    app.service.faults.reset()
    await button(page, 'Pause').waitFor()

    // The second story leads to the third, and after that no countdown may follow, since the
    // evening was set to three.
    await hearToTheEnd(page)
    await page.getByRole('button', { name: 'Next in' }).waitFor()
    await button(page, 'Pause').waitFor()
    await hearToTheEnd(page)
    await page.getByText('That’s all for tonight').waitFor()
    await button(page, 'Close').waitFor()

    // Only the last story is followed by white noise.
    if (phone) {
      // The player is also told to play after a pause or a change of voice, so there may be more
      // calls than stories. Whatever their number, just the last may carry noise.
      const noises = phone.callsOf('StoryPlayer', 'play').map(({ noise }) => Boolean(noise))
      expect(noises.slice(0, -1)).not.toContain(true)
      expect(noises.at(-1)).toBe(true)
      await page.getByText('White noise').waitFor()
    }
    expect(app.errors).toEqual([])
    await app.close()
  },
)

/**
 * The screen is dark: the phone's player reads on, and the page hears of nothing until somebody picks the phone up.
 * Answers how to do that.
 */
const fallAsleep = (page: Page) =>
  page.evaluateHandle(() => {
    const { phoneEvent } = window
    const missed: Parameters<NonNullable<typeof phoneEvent>>[] = []
    // The browser's own getter sits on the prototype. A fixed value on the document itself hides
    // it, and has to be configurable so that waking can define the property anew.
    const isHidden = Object.getOwnPropertyDescriptor(Document.prototype, 'hidden') ?? {}
    const turn = (hidden: boolean) => {
      Object.defineProperty(document, 'hidden', hidden ? { configurable: true, value: true } : isHidden)
      document.dispatchEvent(new Event('visibilitychange'))
    }
    turn(true)
    // Events are kept with their arguments and in order, and the page's handler hears none of them
    // for now.
    window.phoneEvent = (...event) => void missed.push(event)
    // Stays in the page as a handle, to be called when the test wants to wake it. The page turns
    // visible first and gets its handler back, and then all that was missed arrives at once.
    return () => {
      turn(false)
      window.phoneEvent = phoneEvent
      for (const event of missed) phoneEvent?.(...event)
    }
  })

// Each row pairs a way of starting a story with the setting that lets another follow it.
it.each([
  ['Listen', 'stories.autoNext.normal'],
  ['Night light', 'stories.autoNext.nightlight'],
])(
  'starts no other story when the phone is picked up long after the last one (%s)',
  async (start, setting) => {
    const phone = createPhone('ios')
    const { page, url, close } = await openApp({ phone, storage: { ...KNOWN_FAMILY, [setting]: '1' } })
    // Has to come before the page loads, so that the app's timers run by the clock that is moved
    // on below.
    await page.clock.install()
    await page.goto(url)
    await page.getByText('The hedgehog who').first().click()
    await button(page, start).click()
    await expect.poll(phone.isReading).toBe(true)
    await page.waitForTimeout(1_000)
    const wake = await fallAsleep(page)
    // The story ends while events are held back, so the page learns of it only on waking, an hour
    // later by its own clock.
    phone.finishStory()
    await page.clock.fastForward('01:00:00')
    await wake.evaluate((wakeUp) => wakeUp())
    // Long enough for a countdown.
    await page.waitForTimeout(8_000)
    expect(phone.isReading()).toBe(false)
    await close()
  },
)

it('lets no voice begin that is made while a child colours', async () => {
  const phone = createPhone('ios')
  const { page, url, context, close } = await openApp({ phone })
  await context.addInitScript(
    (token) => localStorage.setItem('nuvika:token', token),
    await familyWithVoice(url),
  )
  await page.goto(url)
  await page.getByText('The hedgehog who').first().click()
  await button(page, 'Listen').click()
  // Without this the last check would also pass if no story had ever begun.
  await expect.poll(phone.isReading).toBe(true)
  await button(page, 'Story options').click()
  await button(page, 'Storyteller').click()
  await button(page, 'Papa').click()
  await page.goBack()
  // Moves the slider to its end, close to where colouring is offered.
  await page.locator('input[type=range]').press('End')
  // The last paragraph may go on over the page.
  const colouring = button(page, 'Coloring')
  // Stops as soon as the button is there, and after three pages at the latest; the click below
  // then fails if it never came.
  for (let pages = 0; pages < 3 && !(await colouring.isVisible()); pages++) {
    await button(page, 'Next page').click()
    await page.waitForTimeout(1_000)
  }
  await colouring.click()
  await page.getByText('Detailed').waitFor()
  // Papa's voice is ready after two looks at the story.
  await page.waitForTimeout(10_000)
  expect(phone.isReading()).toBe(false)
  await close()
})
