import { type Browser, type BrowserContextOptions, chromium } from 'playwright'
import { chromiumPath } from '../scripts/browser.mjs'
import { listen } from '../service/mount'
import { createService } from '../service/service'
import type { Phone } from './shell/phone'

const PHONE = { width: 390, height: 844 }

/** What the console says when the network fails, or nobody is signed in. */
const FROM_THE_NETWORK = /net::ERR_|status of (401|503)|NetError|ApiError/

/** The first screens are done, and the last news are read. */
const KNOWN_FAMILY = { 'stories.welcomed': '1', 'st.whatsNew.guide': '1' }

let browser: Promise<Browser> | undefined

type Start = BrowserContextOptions & {
  /** The native shell around the page; a plain browser without it. */
  phone?: Phone
  /** What page storage holds before the first start. */
  storage?: Record<string, string>
}

/** The built app in a browser of its own, beside a service of its own. */
export async function openApp({ phone, storage = KNOWN_FAMILY, ...options }: Start = {}) {
  browser ??= chromium.launch({
    executablePath: chromiumPath(),
    args: ['--autoplay-policy=no-user-gesture-required'],
  })
  const service = createService()
  const server = await listen(service, { root: process.env.FENWYN_DIST ?? 'dist' })
  const context = await (await browser).newContext({
    locale: 'en-US',
    viewport: PHONE,
    hasTouch: true,
    ...options,
  })
  await phone?.wrap(context)
  await context.addInitScript((first) => {
    if (localStorage.length === 0)
      for (const [key, value] of Object.entries(first)) localStorage.setItem(key, value)
  }, storage)
  const page = await context.newPage()
  const errors: string[] = []
  page.on('pageerror', (error) => errors.push(String(error)))
  page.on('console', (message) => {
    if (message.type() === 'error' && !FROM_THE_NETWORK.test(message.text())) errors.push(message.text())
  })
  return {
    url: server.url,
    service,
    context,
    page,
    /** What went wrong in the page, or was complained about in its console. */
    errors,
    async close() {
      await context.close()
      await server.close()
    },
  }
}

export async function closeBrowser() {
  await (await browser)?.close()
  browser = undefined
}
