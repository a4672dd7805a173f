/*
 * Follows one story through both ways of sharing it, with a second browser context as the friend
 * who opens the links. The phone's fake plugins record their calls, and the test reads the links
 * and the shared file from these records. The video part closes the page during saving and goes on
 * in a new page of the same context, which keeps the storage.
 */
import { afterAll, expect, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './phone/phone'
import type { Method } from './phone/plugin'

afterAll(closeBrowser)

const VIDEO_BYTES = 20_000_000
/** What a phone can well take in one call. */
const MOST_AT_ONCE = 10_000_000

it('sends a story as a link that can be closed, and as a long video that outlives the app', async () => {
  const sizes: number[] = []
  // Stands in for both the first write and the appends, so `sizes` holds the decoded length of
  // every piece in the order of the calls. The address it returns is the one expected in the share
  // call at the end.
  const write: Method = ({ data }) => {
    sizes.push(Buffer.from(String(data), 'base64').length)
    return { uri: 'file:///cache/fenwyn-teaser.mp4' }
  }
  const phone = createPhone('ios', { Filesystem: { writeFile: write, appendFile: write } })
  const app = await openApp({ phone, videoBytes: VIDEO_BYTES })
  const { page } = app
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await page.goto(app.url)
  await page
    .getByText(/The hedgehog who/i)
    .first()
    .click()
  await press('Share')

  const browser = app.context.browser() ?? expect.fail()
  // A context of its own shares no storage or cookies with the app, so the friend sees the link as
  // a stranger would.
  const friend = await (await browser.newContext({ locale: 'en-US' })).newPage()
  const story = friend.getByRole('button', { name: 'Listen', exact: true })
  await press('Copy')
  await page.getByText('Link copied').first().waitFor()
  const link = String(phone.callsOf('Clipboard', 'write')[0]?.string)
  await friend.goto(link)
  await story.waitFor()
  await press('Stop sharing')
  await page.getByText('The link no longer works').waitFor()
  await friend.reload()
  await friend.getByText('This story is no longer here').waitFor()
  await press('Send')
  await page.getByText('Link is active').waitFor()
  await expect.poll(() => phone.callsOf('Share', 'share')).toHaveLength(1)
  const [title, next] = String(phone.callsOf('Share', 'share')[0]?.text).split('\n')
  expect(title).toMatch(/^The hedgehog who .+ — Fenwyn$/)
  // Sending after "Stop sharing" must make a new link; the closed one may not come back to life.
  expect(next).not.toBe(link)
  await friend.goto(String(next))
  await story.waitFor()
  await friend.context().close()

  await page.getByRole('tab', { name: 'Video 9:16' }).click()
  await press('Make a video')
  await page.getByText('Saving the video').waitFor()
  await page.close()

  const later = await app.context.newPage()
  await later.goto(app.url)
  await later.getByRole('dialog', { name: 'Your video is ready' }).waitFor()
  await later.getByRole('button', { name: 'Send the video' }).click()
  await expect.poll(() => phone.callsOf('Share', 'share')).toHaveLength(2)
  expect(phone.callsOf('Share', 'share')[1]?.files).toEqual(['file:///cache/fenwyn-teaser.mp4'])
  // The sum shows that no piece was lost or written twice across the two pages. As each piece must
  // stay under 10,000,000 bytes, the 20,000,000 take at least three calls.
  expect(sizes.reduce((sum, size) => sum + size, 0)).toBe(VIDEO_BYTES)
  expect(Math.max(...sizes)).toBeLessThan(MOST_AT_ONCE)
  await expect.poll(() => later.getByRole('dialog').count()).toBe(0)
  await later.reload()
  await later.getByRole('main').waitFor()
  expect(app.errors).toEqual([])
  await app.close()
})
