import { afterAll, it } from 'vitest'
import { KNOWN_FAMILY } from '../scripts/phone.mjs'
import { closeBrowser, openApp } from './app'

afterAll(closeBrowser)

const LATE_MS = 2_500

it('lets nothing that a parent has left come between them and the story that is open by then', async ({
  expect,
}) => {
  const app = await openApp({ storage: { ...KNOWN_FAMILY, 'stories.saveAsked': '1' } })
  const { page, service, url } = app
  const { token } = service.familyApp.openAccount({ children: [] })
  await fetch(`${url}/api/stories/cast`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}` },
    body: JSON.stringify({ kind: 'hero', name: 'Vera', role: 'girl', born: '2022-03-04', likes: ['space'] }),
  })
  await page.addInitScript((session) => localStorage.setItem('nuvika:token', session), token)
  await page.goto(url)

  const uncovered = page.locator(':not([inert] *)')
  const press = (name: string | RegExp) => page.getByRole('button', { name }).and(uncovered).first().click()
  const overlay = () => page.evaluate(() => history.state?.overlay)
  /** What was asked for that can't be taken back. */
  const orders: string[] = []
  page.on('request', (request) => {
    const path = new URL(request.url()).pathname
    if (request.method() !== 'GET' && /\/api\/stories(\/cast.*)?$/.test(path)) orders.push(path)
  })

  /** What is begun on each screen, and left before it has been answered. */
  const begun: [string, () => Promise<void>][] = [
    ['settings', () => press('Settings')],
    [
      'chat',
      async () => {
        await press('Settings')
        await press('Write to the developers')
      },
    ],
    [
      'card',
      async () => {
        await press('World')
        await press(/^Vera/)
        await page.getByPlaceholder('Name').fill('Nora')
        await press('Save')
      },
    ],
    [
      'order',
      async () => {
        await press('Stories')
        await press('Make up a story')
        await press('Make up the story')
      },
    ],
  ]
  for (const [name, begin] of begun) {
    service.faults.set({ kind: 'slow', ms: LATE_MS })
    await begin()
    await page.evaluate(() => history.go(-(history.state?.depth ?? 0)))
    await expect.poll(overlay, { message: name }).toBeUndefined()
    await press('Stories')
    await press(/Tram Number Nine/)
    await page.waitForTimeout(2 * LATE_MS)
    service.faults.reset()
    await page.waitForLoadState('networkidle')
    await page.getByRole('button', { name: 'Read', exact: true }).and(uncovered).waitFor()
    expect(await overlay(), name).toBe('player')
    await page.goBack()
  }
  expect(orders).toEqual([expect.stringContaining('/cast/'), '/api/stories'])
  expect(app.errors).toEqual([])
  await app.close()
})
