/*
 * Lets three families use one device in turn and checks after each that nothing of it is left
 * there. Anna leaves by changing to another account, Ben by signing out while the service can't be
 * reached, Cleo by deleting her account. Each first spends an evening that leaves traces, which
 * `tracesOf` then searches for by the family's own words. In a browser a second tab stays open
 * beside the first and must forget as well. The service has to keep the accounts of those who
 * merely left.
 */
import type { Page } from 'playwright'
import { afterAll, type ExpectStatic, it } from 'vitest'
import { KNOWN_FAMILY } from '../scripts/phone.mjs'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'
import { askPhone, newFamily, tracesOf } from './traces'

afterAll(closeBrowser)

type App = Awaited<ReturnType<typeof openApp>>
type Family = Awaited<ReturnType<typeof newFamily>>

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** Hands a picture to another app, as a phone does. */
async function sendOn(page: Page, name: string) {
  // Only the phones have such a bridge. In a browser no file is written and the function does
  // nothing.
  const isPhone = await page.evaluate(() => 'androidBridge' in window || 'webkit' in window)
  const file = { directory: 'CACHE', path: `shared/${name}.jpg`, data: '', recursive: true }
  if (isPhone) await askPhone(page, 'Filesystem', 'writeFile', file)
}

/** Reads a little, so that the device has something to remember, and sends a picture on. */
async function spendEvening(expect: ExpectStatic, { page }: App, { story, words }: Family) {
  await button(page, 'Shelf').click()
  await page.getByText(story.title).first().click()
  await button(page, 'Read').click()
  // Makes sure that the device does remember something; without this, finding no traces later
  // would prove nothing.
  await expect.poll(() => tracesOf(page, [story.id])).toContain('stories-art')
  await page.goBack()
  // The picture is named after one of the family's words, so a file left behind is found by the
  // same search.
  await sendOn(page, String(words[0]))
  await button(page, 'Settings').first().click()
}

/** Gives up the account that is open for another one, by a code. */
async function changeTo({ page, service }: App, family: Family) {
  await page.getByRole('button', { name: /^Sign-in email/ }).click()
  await page.getByLabel('Your email').fill('other@example.com')
  await button(page, 'Send code').click()
  // The code comes from the other family's account and not from a mail, so the address typed above
  // needn't be theirs.
  await page.getByLabel('Code from the email').fill(service.familyApp.transferCode(family.id))
  await page.getByText('You’re signed in').waitFor()
  await button(page, 'OK').click()
}

async function signIn({ page, service }: App, family: Family) {
  await button(page, 'I already have an account').click()
  await page.getByLabel('Your email').fill(family.email)
  await button(page, 'Send code').click()
  await page.getByLabel('Code from the email').waitFor()
  // Read only after the field has appeared, when the code has been sent.
  await page.getByLabel('Code from the email').fill(String(service.mailedCode(family.email)))
  await page.getByText('You’re signed in').waitFor()
  await button(page, 'OK').click()
}

async function openStory(page: Page, url: string, { story }: Family) {
  await page.goto(url)
  await button(page, 'Shelf').click()
  await page.getByText(story.title).first().click()
  await button(page, 'Read').waitFor()
}

// Tests that run side by side need the `expect` of their own context, which is why it is handed on
// to the helpers.
it.concurrent.for(['browser', 'android', 'ios'] as const)(
  'knows of no family that has gone, however it went (%s)',
  async (kind, { expect }) => {
    // With Apple’s own sign-in, the sheet would begin with another choice.
    const phone = kind === 'browser' ? undefined : createPhone(kind, { SignIn: undefined })
    const app = await openApp({ phone, storage: { ...KNOWN_FAMILY, 'stories.likesAsked': '1' } })
    const { page, service } = app
    const child = { name: 'Mirabella', birthDate: '2022-03-04', sex: 'f' }
    const anna = await newFamily(app, { hero: 'Mirabella', children: [child] })
    const ben = await newFamily(app, {
      hero: 'Leonidas',
      children: [{ ...child, name: 'Leonidas', sex: 'm' }],
    })
    const cleo = await newFamily(app, { hero: 'Zorabella' })
    // Runs at each load of the page, so it signs Anna in only while no mode is stored. Otherwise a
    // reload could bring her back after she has left.
    await page.addInitScript((session) => {
      if (!localStorage.getItem('nuvika.mode')) localStorage.setItem('nuvika:token', session)
    }, anna.token)
    await page.goto(app.url)

    await spendEvening(expect, app, anna)
    // The phones have a single page; only a browser can have a second tab that holds on to a
    // family.
    const second = phone ? undefined : await app.context.newPage()
    if (second) await openStory(second, app.url, anna)
    await changeTo(app, ben)
    await expect.poll(() => tracesOf(page, anna.words)).toEqual([])
    if (second) await expect.poll(() => tracesOf(second, anna.words)).toEqual([])

    await button(page, 'Close').click()
    await spendEvening(expect, app, ben)
    if (second) await openStory(second, app.url, ben)
    // No path is given, so the fault isn't limited to one request: signing out must clear the
    // device without the service.
    service.faults.set({ kind: 'drop' })
    await button(page, 'Sign out').click()
    await button(page, 'Sign out').waitFor({ state: 'detached' })
    await expect.poll(() => tracesOf(page, ben.words)).toEqual([])
    if (second) await expect.poll(() => tracesOf(second, ben.words)).toEqual([])
    // The service couldn't be told, and would go on notifying the phone.
    if (phone) await expect.poll(() => phone.callsOf('PushNotifications', 'unregister')).toHaveLength(1)
    service.faults.reset()
    await second?.close()
    // A picture sent on while nobody is signed in. The next sign-in has to clear it away along
    // with Ben's words.
    await sendOn(page, 'Last evening')
    await page.reload()
    await signIn(app, cleo)
    // No polling here: the traces must be gone by the time Cleo is in.
    expect(await tracesOf(page, [...ben.words, 'Last evening'])).toEqual([])

    await spendEvening(expect, app, cleo)
    await button(page, 'Delete account').click()
    await button(page, 'Delete forever').click()
    await button(page, 'Delete forever').waitFor({ state: 'detached' })
    await expect.poll(() => tracesOf(page, cleo.words)).toEqual([])

    // Clearing the device must not have reached into the accounts: both still have their story and
    // their cast.
    for (const { ask, story } of [anna, ben]) {
      expect(await ask('/stories')).toMatchObject([{ id: story.id }])
      expect(await ask('/stories/cast')).not.toEqual([])
    }
    expect(app.errors).toEqual([])
    await app.close()
  },
)
