import { afterAll, it } from 'vitest'
import { closeBrowser, openApp } from './app'
import { createPhone } from './shell/phone'

afterAll(closeBrowser)

it.concurrent.for(['share=sample', 's=sample', 'voice=', 'preview'])(
  'opens ?%s for somebody who has no app, without an account',
  async (page, { expect }) => {
    const app = await openApp({ storage: {} })
    const link = page === 'voice=' ? page + (await askForVoice(`${app.url}/api`)) : page
    const asked: string[] = []
    app.page.on('request', (request) => asked.push(new URL(request.url()).pathname))
    await app.page.goto(`${app.url}/?${link}`)
    await app.page.locator('#root > *').first().waitFor()
    await app.page.waitForLoadState('networkidle')
    expect(asked.filter((path) => /^\/api\/(auth|me|stories\/library)/.test(path))).toEqual([])
    expect(await app.page.getByRole('navigation').count()).toBe(0)
    expect(await app.page.evaluate(() => localStorage.getItem('nuvika:token'))).toBeNull()
    expect(app.errors).toEqual([])
    await app.close()
  },
)

/** A family asks its grandma for her voice; answers the token of the link. */
async function askForVoice(service: string): Promise<string> {
  const post = async (path: string, token?: string, body = {}) => {
    const headers = { 'Content-Type': 'application/json', ...(token && { Authorization: `Bearer ${token}` }) }
    return (await fetch(service + path, { method: 'POST', headers, body: JSON.stringify(body) })).json()
  }
  const family = await post('/auth/device')
  const grandma = await post('/stories/cast', family.token, { kind: 'hero', name: 'Nina', role: 'grandma' })
  return (await post(`/stories/cast/${grandma.id}/ask`, family.token)).token
}

it('leads a phone whose web view is too old to the page that helps', async ({ expect }) => {
  const app = await openApp({
    phone: createPhone('android'),
    userAgent: 'Mozilla/5.0 (Linux; Android 10; wv) Chrome/100.0.0.0 Mobile Safari/537.36',
  })
  await app.page.goto(app.url, { waitUntil: 'commit' }).catch(() => {})
  await app.page.getByRole('link', { name: 'Google Play' }).waitFor()
  expect(new URL(app.page.url()).pathname).toBe('/webview.html')
  await app.close()
})
