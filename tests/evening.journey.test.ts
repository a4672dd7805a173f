import type { Page } from 'playwright'
import { afterAll, it } from 'vitest'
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
    expect(await heard()).toBeGreaterThan(40)

    // The network is gone between two stories.
    await hearToTheEnd(page)
    await page.getByText('Next in').waitFor()
    app.service.faults.set({ kind: 'drop' })
    await page.getByLabel('Opening the story').waitFor()
    app.service.faults.reset()
    await button(page, 'Pause').waitFor()

    await hearToTheEnd(page)
    await page.getByText('Next in').waitFor()
    await button(page, 'Pause').waitFor()
    await hearToTheEnd(page)
    await page.getByText('That’s all for tonight').waitFor()
    await button(page, 'Close').waitFor()

    // Only the last story is followed by white noise.
    if (phone) {
      const noises = phone.callsOf('StoryPlayer', 'play').map(({ noise }) => Boolean(noise))
      expect(noises.slice(0, -1)).not.toContain(true)
      expect(noises.at(-1)).toBe(true)
      await page.getByText('White noise').waitFor()
    }
    expect(app.errors).toEqual([])
    await app.close()
  },
)
