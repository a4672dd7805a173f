import { chromium } from 'playwright'
import { chromiumPath } from './browser.mjs'

export const PHONE = { width: 390, height: 844 }

/** What page storage holds of a family that the app has nothing to show or to offer by itself. */
export const KNOWN_FAMILY = { 'stories.welcomed': '1', 'st.whatsNew.guide': '1000', 'stories.acctAsked': '1' }

/** A browser in which stories may be heard without a finger on the screen, with a microphone that hears beeps. */
export const launchBrowser = () =>
  chromium.launch({
    executablePath: chromiumPath(),
    args: [
      '--autoplay-policy=no-user-gesture-required',
      '--use-fake-device-for-media-stream',
      // A browser without windows has nobody to ask for the microphone.
      '--use-fake-ui-for-media-stream',
    ],
  })

/**
 * A phone of its own. `storage` is what its page storage holds before the first start.
 * @param {import('playwright').Browser} browser
 * @param {import('playwright').BrowserContextOptions & { storage?: Record<string, string> }} options
 */
export async function newPhone(browser, { storage = KNOWN_FAMILY, ...options } = {}) {
  const context = await browser.newContext({ viewport: PHONE, locale: 'en-US', hasTouch: true, ...options })
  await context.addInitScript(fillStorage, storage)
  return context
}

/** Runs in a page, before its first start. @param {Record<string, string>} items */
export function fillStorage(items) {
  if (localStorage.length > 0) return
  for (const [key, value] of Object.entries(items)) localStorage.setItem(key, value)
}
