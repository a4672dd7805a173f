/*
 * Opens `webview.html` under the user agents of different engine versions and checks what it says
 * to the reader: where to update, in which language, or to try once more. `openOnOldPhone` sets
 * the scene before the first load: the engine through the user agent, the store through a
 * `Capacitor` object put on `window`. It also collects the funnel events from the page's requests
 * and hands back `open`, so that a test can load the page again in the same context.
 */
import { afterAll, expect, it } from 'vitest'
import { LANGUAGES } from '../shared/i18n/languages'
import { closeBrowser, openApp } from './app'

afterAll(closeBrowser)

/** A phone whose web engine has this version, with an app from this store. */
async function openOnOldPhone(engine: number, store?: string, locale = 'en-US') {
  const app = await openApp({
    locale,
    storage: {},
    userAgent: `Mozilla/5.0 (Linux; Android 10; wv) Chrome/${engine}.0.0.0 Mobile Safari/537.36`,
  })
  if (store !== undefined) {
    await app.context.addInitScript((answer) => {
      Object.assign(window, { Capacitor: { nativePromise: async () => ({ store: answer }) } })
    }, store)
  }
  const counted: string[] = []
  app.page.on('request', (request) => {
    // The group takes all that follows `funnel/`, so a query such as `?c=appgallery` stays part of
    // the event that is compared.
    const event = /funnel\/(.+)$/.exec(request.url())?.[1]
    if (event) counted.push(event)
  })
  const open = () => app.page.goto(`${app.url}/webview.html`)
  await open()
  return { ...app, counted, open }
}

it('tells how to update an old engine, in the store the app came from', async () => {
  const app = await openOnOldPhone(110, 'appGallery')
  await app.page.getByText('Update Huawei WebView in AppGallery').waitFor()
  expect(await app.page.getByRole('link').allTextContents()).toEqual(['Open AppGallery'])
  await app.open()
  await app.page.getByRole('link').waitFor()
  // The page was loaded twice by now, so one event means that the second visit was not counted
  // again.
  expect(app.counted).toEqual(['wv-gate-100?c=appgallery'])
  expect(app.errors).toEqual([])
  await app.close()
})

it('speaks every language', async () => {
  const app = await openOnOldPhone(89)
  const titles = new Set<string>()
  for (const language of LANGUAGES) {
    await app.page.evaluate((code) => localStorage.setItem('nuvika.lang', code), language)
    await app.open()
    await app.page.getByText('WebView 89 → 111+').waitFor()
    // An element left without words would put an empty string into this list.
    expect(await app.page.locator('#old p, #old a, #old h1').allTextContents()).not.toContain('')
    titles.add(await app.page.title())
  }
  // Up to two titles may repeat: with 10 languages the set must hold more than 7, so at least 8.
  expect(titles.size).toBeGreaterThan(LANGUAGES.length - 3)
  await app.close()
})

it('offers another try when the app itself did not load', async () => {
  const app = await openOnOldPhone(130, 'play', 'pt-BR')
  await app.page.getByRole('link', { name: 'Tentar de novo' }).waitFor()
  expect(app.counted).toEqual([])
  await app.close()
})
