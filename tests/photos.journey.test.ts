/*
 * Saves a photo and an entry that names it, breaks the way to the service at one point in each
 * run, and judges by the writes that arrived. The undisturbed run goes first, because its count of
 * phone calls decides at which calls later runs kill the app. Each run has its own phone, service
 * and browser context, so several can go side by side.
 */
import type { BrowserContext } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import type { Fault } from '../service/faults'
import { listen } from '../service/mount'
import { createService } from '../service/service'
import { openOwnPage } from './ownPage'
import { createPhone, type Phone } from './phone/phone'

const AT_ONCE = 4

const { root, browser, close } = await openOwnPage('photos')
afterAll(close)

async function openPage(context: BrowserContext, url: string, token: string) {
  const page = await context.newPage()
  await page.goto(url)
  await page.evaluate((known) => window.family.open(known), token)
  return page
}

type Write = { method: string; path: string; body?: { id: string; photoId?: string } }

/** One evening with a photo, and all that goes wrong with it; then good days. Answers what the family would miss. */
async function liveThrough(trouble: { fault?: Fault; killAt?: number }) {
  const phone: Phone = createPhone('android')
  const service = createService()
  const server = await listen(service, { root })
  const { token } = service.familyApp.openAccount()
  const context = await browser.newContext()
  await phone.wrap(context)
  // The service refuses what names a photo that it doesn't have.
  let isTooEarly = false
  context.on('response', (response) => {
    if (response.status() === 400) isTooEarly = true
  })

  if (trouble.fault) service.faults.set(trouble.fault)
  const evening = await openPage(context, server.url, token)
  const callsBefore = phone.calls.length
  if (trouble.killAt) phone.killAt(trouble.killAt)
  let isSafe = false
  try {
    await evening.evaluate(() => window.family.photograph('m1'))
    isSafe = true
    await evening.evaluate(() => window.family.send())
  } catch (error) {
    // A killed page makes its call fail, which is expected; with the page still open, the error is
    // a real one.
    if (!evening.isClosed()) throw error
  }
  // Counted before the app opens again, so that it covers the evening only.
  const calls = phone.calls.length - callsBefore
  service.faults.reset()
  phone.killAt(0)

  if (trouble.killAt) await evening.close()
  const page = trouble.killAt ? await openPage(context, server.url, token) : evening
  const isSent = await page.evaluate(() => window.family.send())
  const left = await page.evaluate(() => window.family.signOut())
  const writes = service.received.writes as Write[]
  // Without an entry this is -1, and the slice below is empty. Otherwise only photos written
  // before the entry count as its photo.
  const entry = writes.findIndex(({ path }) => path === '/moments')
  const photos = writes.slice(0, entry + 1).filter(({ path }) => path.startsWith('/photos/'))
  const isNamed = photos.some(({ path }) => path === `/photos/${writes[entry]?.body?.photoId}`)
  await context.close()
  await server.close()

  const wrongs = [
    !isSent && 'something still waits',
    left > 0 && 'a photo outlives the sign-out',
    isSafe && entry < 0 && 'the entry is lost',
    entry >= 0 && !isNamed && 'the entry came without its photo',
    isTooEarly && 'the entry came before its photo',
    new Set(writes.map(({ path }) => path)).size > 2 && 'the photo came twice',
  ].filter((wrong) => typeof wrong === 'string')
  return { calls, wrongs }
}

it('brings a photo to the service once, and before its entry, wherever the way there breaks off', async () => {
  const kinds = ['drop', 'lost', 'cut', 'html200', 'html404', 'html503', 'json503'] as const
  const undisturbed = await liveThrough({})
  // Seven faults, then one kill for each call: with 12 calls, `killAt` goes from 1 to 12, which
  // makes 19 runs.
  const troubles = [
    ...kinds.map((kind) => ({ fault: { kind, path: '/photos', times: 3 } })),
    ...Array.from({ length: undisturbed.calls }, (_, index) => ({ killAt: index + 1 })),
  ]
  const found = [...undisturbed.wrongs]
  await Promise.all(
    Array.from({ length: AT_ONCE }, async () => {
      // The workers share one list. Nothing is awaited between looking and taking, so no trouble
      // is lived through twice.
      for (let trouble = troubles.shift(); trouble; trouble = troubles.shift()) {
        const { wrongs } = await liveThrough(trouble)
        found.push(...wrongs.map((wrong) => `${JSON.stringify(trouble)}: ${wrong}`))
      }
    }),
  )
  // With no calls counted there would be no kills to try, and the test would pass without having
  // shown anything.
  expect(undisturbed.calls).toBeGreaterThan(5)
  expect(found).toEqual([])
})
