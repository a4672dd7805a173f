/*
 * Writes to the developers from the built app while requests fail, storage is full or the app gets
 * closed, and checks both what the page says and what the service has received. `openFamilyApp`
 * hands out a page that `restart` replaces, which plays the app being ended and opened again over
 * the same storage. Faults are set before a message is sent and reset before the try that should
 * succeed. The last tests give a family two accounts through `loseDiary`, whose `expectJoined`
 * then looks for the data of both under the former one.
 */
import type { Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'

afterAll(closeBrowser)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const field = (page: Page) => page.getByLabel('Your message')
const send = (page: Page) => button(page, 'Send').click()
const attach = (page: Page, files: Attachment[]) => page.getByLabel('Attach').setInputFiles(files)

type Attachment = { name: string; mimeType: string; buffer: Buffer }

async function openChat(page: Page) {
  // An answer that nobody has read adds to its name.
  await page.getByRole('button', { name: /^Settings/ }).click()
  await page.getByRole('button', { name: 'Write to the developers' }).click()
  await field(page).waitFor()
}

/** What the family has written, as the service has it. */
const arrived = (page: Page): Promise<{ text: string; photos: string[]; videos: string[] }[]> =>
  page.evaluate(async () => {
    // The token is read from the page's storage at each call, so the answer belongs to whichever
    // account is signed in by then.
    const Authorization = `Bearer ${localStorage.getItem('nuvika:token')}`
    const messages: { fromDev: boolean; text: string; photos: string[]; videos: string[] }[] = await (
      await fetch('/api/messages', { headers: { Authorization } })
    ).json()
    return messages.filter(({ fromDev }) => !fromDev)
  })

async function openFamilyApp() {
  const app = await openApp()
  let { page } = app
  await page.goto(app.url)
  return {
    ...app,
    // A function, as `restart` puts another page in place of this one. A page taken earlier is
    // closed by then, so callers have to ask again or use what `restart` returns.
    page: () => page,
    /** The system ends the app, and somebody opens it again; `kept` is what it left in its storage. */
    async restart(kept: Record<string, string> = {}) {
      await page.close()
      // A new page in the same context shares its storage, so whatever the app had saved is still
      // there.
      page = await app.context.newPage()
      // The app itself would still write to its storage.
      await page.goto(`${app.url}/robots.txt`)
      await page.evaluate((values) => Object.assign(localStorage, values), kept)
      // Only now does the app start, so it finds the values of `kept` as if it had left them
      // itself.
      await page.goto(app.url)
      return page
    },
  }
}

it('brings a message to the developers once that was written without a network, also when storage is full', async () => {
  const app = await openFamilyApp()
  await openChat(app.page())
  // What is left has room for a number or two.
  await app.page().evaluate(() => {
    localStorage.setItem('spare', 'x'.repeat(60))
    // Each length is stored again and again until it no longer fits, then halved: 4194304
    // characters, 2097152 and so on down to 1. When not even one character fits, the length drops
    // to 0.5 and the loop ends. The growing number of items gives each key a new name, so nothing
    // is overwritten.
    for (let length = 2 ** 22; length >= 1; ) {
      try {
        localStorage.setItem(`full.${localStorage.length}`, 'x'.repeat(length))
      } catch {
        length /= 2
      }
    }
    // Frees 65 characters, 60 of the value and 5 of its key.
    localStorage.removeItem('spare')
  })
  app.service.faults.set({ kind: 'drop' })
  await field(app.page()).fill('More rain, please')
  await send(app.page())
  await app.page().getByText('Sent').waitFor()

  app.service.faults.reset()
  const page = await app.restart()
  await expect.poll(() => arrived(page), { timeout: 60_000 }).toHaveLength(1)
  // Another start would send the message again if it were still kept as unsent. Exactly one has to
  // be there afterwards.
  await app.restart()
  expect((await arrived(app.page())).map(({ text }) => text)).toEqual(['More rain, please'])
  await app.close()
})

it('says so when large photos were not sent, also after the app was closed over them', async () => {
  const app = await openFamilyApp()
  const photos = await noisyPhotos(app.page(), 5)
  await openChat(app.page())
  app.service.faults.set({ kind: 'blocked', path: '/feedback' })
  await field(app.page()).fill('Five drawings')
  await attach(app.page(), photos)
  // Counting starts at 0, so this is the fifth photo: all of them are attached before the message
  // goes out.
  await app.page().getByLabel('Remove photo').nth(4).waitFor()
  // The wait begins before the tap, as a request that left at once would be missed otherwise. It
  // isn't awaited here, or the tap would never come.
  const asked = app.page().waitForRequest('**/api/feedback')
  await send(app.page())
  await asked

  app.service.faults.reset()
  // The request has left but the message hasn't arrived, and the page is closed at this very
  // point. The text outlives that, while the photos are attached anew below.
  const page = await app.restart()
  await openChat(page)
  await page.getByRole('alert').getByText('The photo didn’t send').waitFor()
  expect(await field(page).inputValue()).toBe('Five drawings')

  app.service.faults.set({ kind: 'drop', path: '/feedback' })
  await attach(page, photos)
  await page.getByLabel('Remove photo').nth(4).waitFor()
  await send(page)
  await page.getByRole('alert').getByText('The photo didn’t send').waitFor()
  app.service.faults.reset()
  // Nothing is attached again before this try: after a failure with the page still open, the draft
  // has to keep its five photos.
  await send(page)
  await page.getByText('Sent').waitFor()
  expect((await arrived(page)).map((message) => message.photos.length)).toEqual([5])
  await app.close()
})

it('keeps a draft whose video was not sent, and sends it with the next try', async () => {
  const app = await openFamilyApp()
  const page = app.page()
  await openChat(page)
  // Only the upload of videos fails. The text must not go ahead without its video, which the
  // single message with one video shows at the end.
  app.service.faults.set({ kind: 'drop', path: '/messages/videos' })
  await field(page).fill('Look at her dance')
  await attach(page, [{ name: 'dance.mp4', mimeType: 'video/mp4', buffer: Buffer.alloc(1_000) }])
  await send(page)
  await page.getByText('The video didn’t send').waitFor()
  expect(await field(page).inputValue()).toBe('Look at her dance')

  app.service.faults.reset()
  await send(page)
  await page.getByText('Sent').waitFor()
  expect((await arrived(page)).map(({ text, videos }) => [text, videos.length])).toEqual([
    ['Look at her dance', 1],
  ])
  expect(await field(page).inputValue()).toBe('')
  await app.close()
})

/** Pictures that hardly get smaller when they are sent. */
async function noisyPhotos(page: Page, count: number): Promise<Attachment[]> {
  // Random colours leave JPEG little to compress. Each pixel takes four bytes, of which the last
  // is its opacity: bytes 3, 7, 11 and so on are 255, the others random. What precedes the comma
  // in the data URL is cut off, so that pure base64 remains.
  const base64 = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 800, height: 800 })
    const context = canvas.getContext('2d')
    const noise = new ImageData(800, 800)
    for (let at = 0; at < noise.data.length; at += 1)
      noise.data[at] = at % 4 === 3 ? 255 : Math.random() * 256
    context?.putImageData(noise, 0, 0)
    return canvas.toDataURL('image/jpeg').replace(/^[^,]*,/, '')
  })
  const buffer = Buffer.from(base64, 'base64')
  // The photos share one buffer and differ only in their names.
  return Array.from({ length: count }, (_, at) => ({ name: `${at}.jpg`, mimeType: 'image/jpeg', buffer }))
}

/** A family whose diary got lost: it has begun a new one since, under another account. */
async function loseDiary({ service, url }: Awaited<ReturnType<typeof openFamilyApp>>) {
  const mira = { name: 'Mira', birthDate: '2022-05-14' }
  // Mira is in both accounts with the same name and birthday, Leo only in the former. Once joined,
  // the family must have Mira once and not twice.
  const former = service.familyApp.openAccount({ children: [mira, { name: 'Leo', birthDate: '2024-09-02' }] })
  const present = service.familyApp.openAccount({ children: [mira] })
  // One word marks all that belongs to an account: “Bear” is the id of a feeding and the name of a
  // hero in the former, “Fox” in the present one. So it shows at the end whose data came through.
  for (const [hero, { id, token }] of Object.entries({ Bear: former, Fox: present })) {
    const [baby] = service.familyApp.childrenOf(id)
    const feeding = { babyId: baby?.id, at: '2026-03-01T20:00:00.000Z', kind: 'bottle', amountMl: 90 }
    service.familyApp.diary(id).put('feedings', { id: hero, ...feeding }, id)
    const post = async (path: string, body: object) => {
      const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' }
      const answer = await fetch(`${url}/api${path}`, { method: 'POST', headers, body: JSON.stringify(body) })
      return answer.json()
    }
    // The hero is saved first, as the order for a story refers to it by the id that the service
    // gives back.
    const { id: heroId } = await post('/stories/cast', { kind: 'hero', name: hero, role: 'toy' })
    const order = { age: 4, minutes: 5, heroes: [heroId], mode: 'roles', reader: 'narrator-f', lang: 'en' }
    await post('/stories', order)
  }
  return {
    former,
    present,
    async expectJoined(page: Page) {
      const entries = () =>
        service.familyApp
          .diary(former.id)
          .all('feedings')
          .map(({ id }) => id)
      // The former account has to hold both feedings, polled because the joining may still be
      // under way when the page is ready.
      await expect.poll(entries).toEqual(['Bear', 'Fox'])
      expect(service.familyApp.childrenOf(former.id).map(({ name }) => name)).toEqual(['Mira', 'Leo'])
      await button(page, 'Shelf').click()
      for (const hero of ['Bear', 'Fox']) await page.getByText(hero).first().waitFor()
    },
  }
}

it('brings a lost diary back with one tap, with all that the family has made since', async () => {
  const app = await openFamilyApp()
  const { former, present, expectJoined } = await loseDiary(app)
  const recovery = { userId: former.id, epoch: 1, expiresAt: '2100-01-01T00:00:00Z' }
  app.service.developers.write({ text: 'Here is your diary', cards: { recovery } }, present.id)

  // The app starts with the token of the present account, to which the message with the card was
  // written.
  const page = await app.restart({ 'nuvika:token': present.token })
  await openChat(page)
  await button(page, 'Return to your previous diary').click()
  await button(page, 'Merge').click()
  // The chat goes away by itself after the merge. Tapping on before that could meet the old
  // screen.
  await field(page).waitFor({ state: 'hidden' })
  await button(page, 'Close').click()
  await expectJoined(page)
  expect(app.errors).toEqual([])
  await app.close()
})

it('goes on by itself with a diary that was on its way back when the app was killed', async () => {
  const app = await openFamilyApp()
  const { former, present, expectJoined } = await loseDiary(app)
  // The storage as a merge leaves it halfway: still signed in to the present account, with the
  // token of the former one laid aside. Nothing is tapped to resume it, so the start alone has to
  // finish the work.
  const kept = { 'nuvika:token': present.token, 'nuvika.merging': former.token, 'nuvika.migrating': '1' }
  await expectJoined(await app.restart(kept))
  expect(app.errors).toEqual([])
  await app.close()
})
