/*
 * Orders stories through the form in a browser and then compares the screens with what the service
 * has stored. The journeys cover an idea that is refused and put right, answers that get lost, a
 * refusal that comes after the form was closed, and a page reloaded in the middle of an order.
 * Each opens an app of its own, and the exact lists they expect need it to start without heroes or
 * stories. Waits for a request or a response are set up before the tap that causes it.
 */
import type { Page } from 'playwright'
import { afterAll, expect, it } from 'vitest'
import type { CastMember, OwnStory } from '../shared/stories/records'
import { closeBrowser, openApp } from './app'
import { expectFailureAbove } from './seenAbove'

afterAll(closeBrowser)

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** What the service keeps of the family that uses the page. */
async function keptOf(page: Page): Promise<{ heroes: string[]; stories: string[] }> {
  // Runs inside the page because the token lies in its localStorage, so the page must have one by
  // now. It asks the service directly and bypasses whatever the screens still hold.
  const [cast, own] = await page.evaluate(async () => {
    const headers = { Authorization: `Bearer ${localStorage.getItem('nuvika:token')}` }
    const read = async (path: string) => (await fetch(path, { headers })).json()
    return Promise.all([read('/api/stories/cast'), read('/api/stories')])
  })
  return {
    heroes: cast.map(({ name }: CastMember) => name),
    stories: own.map(({ title }: OwnStory) => title),
  }
}

it('makes the first story of a new family, once its idea suits a bedtime', async () => {
  const { page, url, errors, close } = await openApp({
    makingMs: 500,
    viewport: { width: 375, height: 667 },
  })
  await page.goto(url)
  await page.getByRole('button', { name: 'Make up a story' }).click()
  await page.getByLabel('Child’s name').fill('Myra')
  await button(page, 'Your own idea').click()
  await page.getByRole('textbox', { name: 'Your own idea' }).fill('a zombie under the bed')
  await button(page, 'Make up the story').click()
  await page.getByText('too scary for bedtime').waitFor()
  await expectFailureAbove(page, 'Make up the story')

  // The form is as it was, and what is put right counts.
  await page.getByLabel('Child’s name').fill('Mira')
  // Without exact, part of a name is enough: 'zombie' finds the button that carries the whole
  // idea.
  await page.getByRole('button', { name: 'zombie' }).click()
  await page.getByRole('textbox', { name: 'Your own idea' }).fill('a hedgehog under the bed')
  await button(page, 'Make up the story').click()
  await button(page, 'Start reading now').waitFor()
  await button(page, 'Open the story').click()
  await button(page, 'Read').waitFor()
  expect(await keptOf(page)).toEqual({ heroes: ['Mira'], stories: [expect.stringContaining('Mira')] })
  expect(errors).toEqual([])
  await close()
})

it('makes one child and one story, though the answers about both get lost', async () => {
  const { page, url, service, errors, close } = await openApp({ makingMs: 500 })
  await page.goto(url)
  await page.getByRole('button', { name: 'Make up a story' }).click()
  await page.getByLabel('Child’s name').fill('Mira')
  // The fault holds for one request, so the second tap gets through with the name still in the
  // form.
  service.faults.set({ kind: 'lost', path: '/stories/cast', method: 'POST', times: 1 })
  await button(page, 'Make up the story').click()
  await page.getByText('No connection').waitFor()

  service.faults.set({ kind: 'lost', path: '/stories', method: 'POST', times: 1 })
  await button(page, 'Make up the story').click()

  // What has come can be read at once, on a line that gives nothing more.
  const start = button(page, 'Start reading now')
  await start.waitFor()
  // Set only once the button is there, as the order itself needs the line until then.
  service.faults.set({ kind: 'blocked', path: '/stories' })
  await start.click()
  await button(page, 'Read').waitFor()
  // keptOf asks for the stories over the same line, so the block has to go first.
  service.faults.reset()
  expect(await keptOf(page)).toEqual({ heroes: ['Mira'], stories: [expect.stringContaining('Mira')] })
  expect(errors).toEqual([])
  await close()
})

it('keeps the idea of an order that is refused when nobody looks any more', async () => {
  const { page, url, service, errors, close } = await openApp()
  await page.goto(url)
  const compose = page.getByRole('button', { name: 'Make up a story' })
  await compose.click()
  await button(page, 'Your own idea').click()
  await page.getByRole('textbox', { name: 'Your own idea' }).fill('a zombie under the bed')
  service.faults.set({ kind: 'slow', path: '/stories', method: 'POST', ms: 2_000 })
  // Listens before the tap, so that the answer can't slip by. The delay of 2,000 ms leaves time to
  // close the form before the 422 arrives.
  const refusal = page.waitForResponse((response) => response.status() === 422)
  await button(page, 'Make up the story').click()
  await button(page, 'Close').click()
  await refusal

  await compose.click()
  await page.getByText('too scary for bedtime').waitFor()
  // count() doesn't wait, so it comes after the refusal is on the screen. Exactly 1 means that the
  // idea is neither lost nor shown twice.
  expect(await page.getByRole('button', { name: 'a zombie under the bed' }).count()).toBe(1)
  expect(errors).toEqual([])
  await close()
})

it('brings a story home that was finished while the app was closed', async () => {
  const { page, url, errors, close } = await openApp({ makingMs: 4_000 })
  await page.goto(url)
  await page.getByRole('button', { name: 'Make up a story' }).click()
  await page.getByLabel('Child’s name').fill('Mira')
  // The $ keeps the request for the child out: a path ending in /stories/cast doesn't match, one
  // ending in /stories does.
  const order = page.waitForRequest(
    (request) => request.method() === 'POST' && /stories$/.test(request.url()),
  )
  await button(page, 'Make up the story').click()
  await order
  // The order has left but needn't be answered yet, so the page that sent it can't bring the story
  // home.
  await page.reload()

  await page.getByRole('button', { name: /^Mira and/ }).waitFor()
  expect(await keptOf(page)).toMatchObject({ stories: { length: 1 } })
  expect(errors).toEqual([])
  await close()
})
