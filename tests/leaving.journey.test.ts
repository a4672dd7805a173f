/*
 * Checks what stays on a device when a family leaves it, by signing out, by deletion or from
 * another device, and what can be found again afterwards. `openFamily` gives each test an app with
 * a family that has left real traces, and returns the words to look for. `expectNothingLeft` then
 * waits until `tracesOf` finds none of them. The tests run concurrently, so each has its own app,
 * phone and faults, and uses the `expect` of its own context.
 */
import type { Page } from 'playwright'
import { afterAll, type ExpectStatic, it } from 'vitest'
import { quietly } from '../client/core/platform/jobs'
import { KNOWN_FAMILY } from '../scripts/phone.mjs'
import type { Fault } from '../service/faults'
import { closeBrowser, openApp } from './app'
import { createPhone, type Phone } from './phone/phone'
import { askPhone, newFamily, tracesOf } from './traces'

afterAll(closeBrowser)

const HERO = 'Mirabella'
/**
 * The most that signing out may take when no answer comes, with the clearing of the device
 * included.
 */
const LONGEST_MS = 15_000
/** Longer than a phone looks for the accounts that it had. */
const SEARCHED_MS = 15_000
/** Longer than an answer takes to be shown. */
const OFFERED_MS = 2_000

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

type Start = {
  phone?: Phone
  storage?: Record<string, string>
  /** Without an address, nobody but this device can open the account. */
  isSaved?: boolean
  /** What goes wrong from the first start on. */
  fault?: Fault
}

/** A family in its settings. It has a hero, a story of its own that was read, and a bedtime to be reminded of. */
async function openFamily(expect: ExpectStatic, { phone, storage, isSaved = true, fault }: Start = {}) {
  // What a test passes as `storage` is spread last, and so wins over the defaults.
  const app = await openApp({
    phone,
    storage: {
      ...KNOWN_FAMILY,
      'nuvika.theme': 'dark',
      'stories.remind': '{"on":true,"time":"19:45"}',
      ...storage,
    },
  })
  const { page, service } = app
  const { ask, id, token, story, words } = await newFamily(app, { hero: HERO, isSaved })

  // Set after the family was made, which needs a working service, and before the page is loaded
  // for the first time.
  if (fault) service.faults.set(fault)
  // This runs at every load. The condition keeps it to a device without `nuvika.mode`; otherwise a
  // reload after signing out would put the old session back.
  await page.addInitScript((session) => {
    if (!localStorage.getItem('nuvika.mode')) localStorage.setItem('nuvika:token', session)
  }, token)
  await page.goto(app.url)
  await button(page, 'Shelf').click()
  await page.getByText(story.title).first().click()
  await button(page, 'Read').click()
  // Waits until the story has left its mark in `stories-art`. Leaving any sooner could pass
  // because there was nothing to remove.
  await expect.poll(() => tracesOf(page, [story.id])).toContain('stories-art')
  await page.goBack()
  await button(page, 'Settings').first().click()
  return { ...app, ask, id, token, family: words }
}

async function expectNothingLeft(expect: ExpectStatic, page: Page, family: string[]) {
  // The button goes first, but clearing may still be under way, so the traces are polled.
  await button(page, 'Sign out').waitFor({ state: 'detached' })
  await expect.poll(() => tracesOf(page, family)).toEqual([])
  // Theme and language belong to the device and not to the family, so they have to outlast it.
  const kept = await page.evaluate(() => [localStorage['nuvika.theme'], document.documentElement.lang])
  expect(kept).toEqual(['dark', 'en'])
}

it.concurrent.for(['drop', 'blocked'] as const)(
  'signs a family out without an answer, and leaves nothing of it behind (%s)',
  async (kind, { expect }) => {
    const app = await openFamily(expect)
    const { page, service, family } = app
    service.faults.set({ kind })
    // The clock runs until the last trace is gone, not just until the button is.
    const start = Date.now()
    await button(page, 'Sign out').click()
    await expectNothingLeft(expect, page, family)
    expect(Date.now() - start).toBeLessThan(LONGEST_MS)

    service.faults.reset()
    // A fresh start with a working service must not bring anything back.
    await page.reload()
    await button(page, 'I already have an account').waitFor()
    expect(await tracesOf(page, family)).toEqual([])
    expect(app.errors).toEqual([])
    await app.close()
  },
)

it.concurrent.for(['browser', 'android'] as const)(
  'leaves nothing of a family that was signed out from another device (%s)',
  async (kind, { expect }) => {
    const app = await openFamily(expect, { phone: kind === 'android' ? createPhone(kind) : undefined })
    const { page, ask, family } = app
    // Sent past the page, which still holds its token and learns at the reload that it is no
    // longer good.
    await ask('/auth/logout', {})
    await page.reload()
    await page.getByText('Starring your child').waitFor()
    await expectNothingLeft(expect, page, family)
    expect(app.errors).toEqual([])
    await app.close()
  },
)

it.concurrent('goes on signing a family out when the app was killed over it', async ({ expect }) => {
  const app = await openFamily(expect, { phone: createPhone('android') })
  const { page, family } = app
  // The system ends the app right after the service was told.
  await page.evaluate(() => localStorage.setItem('nuvika.leaving', localStorage['nuvika:token.at'] ?? '0'))
  // Nothing is pressed after this: the new start has to see `nuvika.leaving` and finish the
  // clearing by itself.
  await page.reload()
  await expect.poll(() => tracesOf(page, family)).toEqual([])
  expect(app.errors).toEqual([])
  await app.close()
})

it.concurrent('sends what waits before a family signs out, and says when it can’t', async ({ expect }) => {
  // Kept apart from the rest of the body, because the same id and text are looked for among the
  // messages at the end.
  const words = { id: crypto.randomUUID(), text: 'Thank you for the hedgehog' }
  const body = { ...words, version: '1', platform: 'web', photos: [], videos: [] }
  const waiting = { id: 'thanks', method: 'POST', path: '/feedback', body, chat: true }
  // The message already waits in the queue at the first start, and the fault on its path keeps it
  // there until the reset.
  const app = await openFamily(expect, {
    storage: { 'nuvika:queue': JSON.stringify([waiting]) },
    fault: { kind: 'drop', path: '/feedback' },
  })
  const { page, service } = app
  // The first try must stop at the warning, with the family still signed in. The second one can
  // send the message and goes through.
  await button(page, 'Sign out').click()
  await page.getByText('Not everything has been sent yet').waitFor()
  service.faults.reset()
  await button(page, 'Sign out').click()
  await expectNothingLeft(expect, page, app.family)
  // Signing out ended the session of the page, so a transfer code opens the account once more to
  // read what arrived.
  const { token } = await app.ask('/auth/transfer/claim', { code: service.familyApp.transferCode(app.id) })
  // The list has to hold exactly two messages: first the one that waited, then one of which
  // nothing is asked. A message sent twice would make it longer.
  expect(await app.ask('/messages', undefined, { Authorization: `Bearer ${token}` })).toMatchObject([
    words,
    {},
  ])
  expect(app.errors).toEqual([])
  await app.close()
})

it.concurrent('keeps all as it was when a deletion fails, and finishes one that was only not heard of', async ({
  expect,
}) => {
  const phone = createPhone('ios')
  const app = await openFamily(expect, { phone })
  const { page, service, family } = app
  const pending = () => askPhone(page, 'LocalNotifications', 'getPending')
  // For a try that fails: it ends once the alert is there. The last deletion is pressed directly,
  // because it has to succeed.
  const remove = async () => {
    await button(page, 'Delete forever').click()
    await page.getByRole('alert').waitFor()
  }
  await button(page, 'Delete account').click()
  // The phone's own address for notifications is taken back first.
  service.faults.set({ kind: 'json503', path: '/me', method: 'DELETE', times: 2 })
  // Counted before the try, so that a higher number afterwards means that the phone was registered
  // again once the deletion had failed.
  const registered = phone.callsOf('PushNotifications', 'register').length
  await remove()
  await expect.poll(() => phone.callsOf('PushNotifications', 'register').length).toBeGreaterThan(registered)
  // The bedtime reminder is still planned, so the failed try has cleared nothing that the family
  // needs.
  expect(await pending()).toMatchObject({ notifications: [{ id: 73001 }] })
  expect((await tracesOf(page, family)).length).toBeGreaterThan(2)

  service.faults.set({ kind: 'lost', path: '/me', method: 'DELETE', times: 2 })
  await remove()
  await button(page, 'Delete forever').click()
  await expectNothingLeft(expect, page, family)
  expect(await pending()).toEqual({ notifications: [] })
  // Three tries, but one clearing: the delivered notifications go with the deletion that succeeds,
  // not with those that failed.
  expect(phone.callsOf('LocalNotifications', 'removeAllDeliveredNotifications')).toHaveLength(1)
  expect(app.errors).toEqual([])
  await app.close()
})

it.concurrent('keeps an iPhone signed out whose other devices are still signed in', async ({ expect }) => {
  const phone = createPhone('ios', { DiaryStorage: undefined })
  const app = await openFamily(expect, { phone })
  const { page } = app
  // The first write that mentions a token is kept, so that its key and options can be used again
  // with another session.
  const [kept] = phone
    .callsOf('SecureStorage', 'internalSetItem')
    .filter(({ data }) => String(data).includes('token'))
  await button(page, 'Sign out').click()
  await expectNothingLeft(expect, page, app.family)
  // The session belongs to another account login and is dated a second ahead, which makes it newer
  // than the signing out.
  const session = JSON.stringify({
    token: app.service.familyApp.openAccount().token,
    at: Date.now() + 1000,
    dev: 'ipad',
  })
  // Puts that session into the phone's storage from outside the app, as another device of the
  // family would. The next start must not take it up.
  await askPhone(page, 'SecureStorage', 'internalSetItem', { ...kept, data: session })
  await page.reload()
  await button(page, 'I already have an account').waitFor()
  expect(await page.evaluate(() => localStorage.getItem('nuvika:token'))).toBeNull()
  await app.close()
})

it.concurrent('offers the next family no account that was signed out on its phone', async ({ expect }) => {
  const app = await openFamily(expect, { phone: createPhone('android') })
  const { page } = app
  // Ties the account to this phone's key, so that the search further down has something to find.
  await app.ask('/me', undefined, { 'X-Device-Key': 'ab'.repeat(32) })
  await button(page, 'Sign out').click()
  await expectNothingLeft(expect, page, app.family)
  // It makes a story, and so gets an account of its own.
  await page.evaluate((known) => Object.assign(localStorage, known), KNOWN_FAMILY)
  await page.reload()
  await page.getByRole('button', { name: 'Make up a story' }).click()
  await page.getByLabel('Child’s name').fill('Leo')
  await button(page, 'Make up the story').click()
  await expect.poll(() => page.evaluate(() => localStorage.getItem('nuvika:token'))).toBeTruthy()
  await page.reload()
  await button(page, 'Settings').first().click()
  // Waiting begins before the press, as a quick answer would otherwise be missed.
  const found = page.waitForResponse(/restore\/find/)
  await page.getByRole('button', { name: /^Sign in/ }).click()
  // The service does name the old hero. That it isn't offered is therefore the doing of the app,
  // and not of an empty answer.
  expect(await (await found).text()).toContain(HERO)
  // The hero has to stay away for the full 2000 ms, so here the timeout is the success. A single
  // look could come before the answer was shown.
  const offer = page.getByText(HERO).waitFor({ timeout: OFFERED_MS })
  await expect(offer).rejects.toThrow('Timeout')
  await app.close()
})

it.concurrent('finds an account again that only this phone could open', async ({ expect }) => {
  const phone = createPhone('android')
  const app = await openFamily(expect, { phone, isSaved: false })
  const { page } = app
  // As the service came to know it, on the first evening.
  await app.ask('/me', undefined, { 'X-Device-Key': 'ab'.repeat(32) })
  await app.ask('/auth/logout', {})
  await page.reload()
  // Without a session in storage, the account below can't simply be one that was still open.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('nuvika:token'))).toBeNull()
  // Its bedtime is still set.
  await expect
    .poll(() => askPhone(page, 'LocalNotifications', 'getPending'))
    .toMatchObject({ notifications: [{ id: 73001 }] })
  const account = page.getByRole('button', { name: `${HERO} · 1 story` })
  // A phone that is busy gives up the search, and looks again at its next start.
  const isFound = async () => {
    // Each round is a new start of the app, with up to 15 seconds for the account to appear.
    await page.reload()
    return quietly(() => account.waitFor({ timeout: SEARCHED_MS }).then(() => true))
  }
  await expect.poll(isFound).toBe(true)
  await account.click()
  await button(page, 'Shelf').click()
  await page.getByText(HERO).first().waitFor()
  // Signed out, nobody could look up the story that was read last.
  expect(app.errors.filter((text) => !text.includes('404'))).toEqual([])
  await app.close()
})
