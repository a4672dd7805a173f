import type { Browser, BrowserContextOptions } from 'playwright'
import { launchBrowser, newPhone } from '../scripts/phone.mjs'
import { listen } from '../service/mount'
import { createService } from '../service/service'
import type { Phone } from './phone/phone'

/** What the console says when the network fails, nobody is signed in, or the service refuses an order or a code. */
const FROM_THE_NETWORK = /net::ERR_|status of (401|410|422|503)|NetError|ApiError/

/** Long enough for a machine that is busy with something else. */
const WAIT_LIMIT_MS = 120_000

let browser: Promise<Browser> | undefined

type Start = BrowserContextOptions & {
  /** The native shell around the page; a plain browser without it. */
  phone?: Phone
  /** What page storage holds before the first start; a family that knows the app, when absent. */
  storage?: Record<string, string>
  /** How long the service takes to write or draw something; no time at all, when absent. */
  makingMs?: number
  /** How long the file of a video is. */
  videoBytes?: number
  /** The folder with the built page; that of the app, when absent. */
  root?: string
}

/** The built app in a browser of its own, beside a service of its own. */
export async function openApp({ phone, makingMs, videoBytes, root, ...options }: Start = {}) {
  browser ??= launchBrowser()
  const service = createService({ makingMs, videoBytes })
  const server = await listen(service, { root: root ?? process.env.FENWYN_DIST ?? 'dist' })
  const context = await newPhone(await browser, options)
  context.setDefaultTimeout(WAIT_LIMIT_MS)
  await phone?.wrap(context)
  const page = await context.newPage()
  const errors: string[] = []
  page.on('pageerror', (error) => errors.push(String(error)))
  page.on('console', (message) => {
    if (message.type() !== 'error' || FROM_THE_NETWORK.test(message.text())) return
    errors.push(`${message.text()} ${message.location().url}`)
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
