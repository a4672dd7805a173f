/*
 * Asks the service through the app's code without its screens, on the web and in the shells of two
 * phones, and compares the outcomes as short texts. The first test spoils the service's answers,
 * one kind of fault at a time; the second leaves the service alone and spoils the stores of the
 * device. Every opened device has a browser context of its own, so its storage is not shared,
 * while the two services are shared and their faults are reset after each question.
 */
import type { BrowserContext, Page } from 'playwright'
import { afterAll, it } from 'vitest'
import type { FaultKind } from '../service/faults'
import { createService } from '../service/service'
import { openOwnPage } from './ownPage'
import { createPhone } from './phone/phone'
import { Refusal } from './phone/plugin'

/** What the page gives the service, two seconds for a store that hangs, and some for a busy machine. */
const LONGEST_MS = 6_000
/** For answers that come, and for the one that never does. */
const PATIENT_MS = 30_000
const IMPATIENT_MS = 700

const services = [createService(), createService()]
const { url, browser, close } = await openOwnPage('requests', ...services)
afterAll(close)

const DEVICES = ['web', 'ios', 'android'] as const
type Device = (typeof DEVICES)[number]

async function open(device: Device) {
  const context = await browser.newContext()
  const phone = device === 'web' ? undefined : createPhone(device)
  await phone?.wrap(context)
  return { context, phone, page: await context.newPage() }
}

/** What becomes of a request; one that takes too long says so. */
async function ask(page: Page, path: string, limitMs = PATIENT_MS) {
  // Loading the page anew starts the app again, with whatever its stores hold by then.
  await page.goto(url)
  const { outcome, ms } = await page.evaluate(([to, limit]) => window.ask(to, limit), [
    path,
    limitMs,
  ] as const)
  return ms < LONGEST_MS ? outcome : `${outcome} after ${ms} ms`
}

it.for(DEVICES)('tells why the service could not be asked (%s)', async (device, { expect }) => {
  const { page, context } = await open(device)
  const outcomes: Partial<Record<FaultKind, string>> = {}
  for (const kind of ['drop', 'blocked', 'html503', 'json503', 'cut'] as const) {
    for (const { faults } of services) faults.set({ kind, path: '/min-build' })
    // 'blocked' ends when the limit runs out, so it gets 700 ms instead of 30 seconds.
    outcomes[kind] = await ask(page, '/min-build', kind === 'blocked' ? IMPATIENT_MS : PATIENT_MS)
    for (const { faults } of services) faults.reset()
  }
  // After the error's name comes its status, else its code, else whether the request was sent. A
  // 503 in HTML therefore reads 'NetError true', and one in JSON 'ApiError 503'.
  expect(outcomes).toEqual({
    drop: 'NetError false',
    blocked: 'NetError true',
    html503: 'NetError true',
    json503: 'ApiError 503',
    cut: 'NetError true',
  })
  await context.close()
})

/** Another tab, in which an older release may run. */
async function otherTab(context: BrowserContext) {
  const page = await context.newPage()
  await page.goto(`${url}/api/health`)
  return page
}

type Opened = Awaited<ReturnType<typeof open>>

const TROUBLES: Record<string, (on: Opened) => Promise<unknown>> = {
  async 'an older tab holds the object database'({ context }) {
    const tab = await otherTab(context)
    await tab.evaluate(
      () =>
        new Promise<void>((done) => {
          // This connection stays open at version 1, which keeps an upgrade to a higher version
          // waiting.
          const request = indexedDB.open('nuvika', 1)
          request.onsuccess = () => {
            Object.assign(window, { held: request.result })
            done()
          }
        }),
    )
  },
  async 'the object database is busy'({ page, context }) {
    // The app has to create the database first: opened below without a version, a missing one
    // would come into being without its 'meta' store.
    await ask(page, '/flags')
    const tab = await otherTab(context)
    await tab.evaluate(
      () =>
        new Promise<void>((done) => {
          const request = indexedDB.open('nuvika')
          request.onsuccess = () => {
            const store = request.result.transaction('meta', 'readwrite').objectStore('meta')
            const hold = () => {
              // Each answer asks again within the same transaction, which therefore does not
              // commit and keeps others waiting for 'meta'.
              store.get('x').onsuccess = hold
              done()
            }
            hold()
          }
        }),
    )
  },
  async 'the object database has no room'({ page, context }) {
    const session = await context.newCDPSession(page)
    await session.send('Storage.overrideQuotaForOrigin', { origin: url, quotaSize: 1 })
  },
  async 'page storage has no room'({ context }) {
    const tab = await otherTab(context)
    await tab.evaluate(() => {
      // Pieces from 4,194,304 characters down to 1, each half the size of the last, use up the
      // room that is left.
      for (let size = 2 ** 22; size >= 1; size /= 2) {
        try {
          localStorage.setItem(`full${size}`, 'x'.repeat(size))
        } catch {
          // A smaller piece may still fit.
        }
      }
    })
  },
  'the phone is locked': async ({ phone }) => phone?.refuse('DiaryStorage', new Refusal('LOCKED')),
  'the phone has no room': async ({ phone }) => phone?.refuse('DiaryStorage.write', new Refusal('DISK_FULL')),
}

it.for(DEVICES)('asks the service whatever is wrong with its own stores (%s)', async (device, { expect }) => {
  // The troubles run side by side. On the web there is no phone, so the two phone troubles change
  // nothing there.
  const ends = Object.entries(TROUBLES).map(async ([trouble, begin]) => {
    const opened = await open(device)
    await begin(opened)
    const outcome = await ask(opened.page, '/flags')
    await opened.context.close()
    return `${trouble}: ${outcome}`
  })
  expect(await Promise.all(ends)).toEqual(Object.keys(TROUBLES).map((trouble) => `${trouble}: data`))
})
