// Takes pictures of the main screens, by day and night, on a phone and a tablet, into `shots/`.
// `npm run shots -- home book` takes only those; `--in phone-day,arabic` only these variants.
import { mkdir } from 'node:fs/promises'
import { createServer } from 'vite'
import { foundFamily } from './family.mjs'
import { FIRST_SCREENS, handOn, SCREENS } from './screens.mjs'
import { visitBuiltApp } from './visit.mjs'

/** @typedef {{ width: number, height: number, theme?: string, language?: string, scale?: number }} Variant */

/** @type {Record<string, Variant>} */
const VARIANTS = {
  'phone-day': { width: 390, height: 844 },
  'phone-night': { width: 390, height: 844, theme: 'dark' },
  'phone-english': { width: 390, height: 844, language: 'en' },
  'phone-arabic': { width: 390, height: 844, language: 'ar' },
  'phone-large-text': { width: 390, height: 844, scale: 2 },
  'small-phone': { width: 320, height: 568 },
  'phone-aside': { width: 844, height: 390 },
  'tablet-day': { width: 1180, height: 820 },
  'tablet-night': { width: 1180, height: 820, theme: 'dark' },
}

/** The first screens are done, and the last news are read. */
const KNOWN = { 'stories.welcomed': '1', 'st.whatsNew.guide': '1000' }
const WAIT_MS = 15_000
const STILL_MS = 1_200

const asked = process.argv.slice(2)
const only = asked.includes('--in')
  ? (asked[asked.indexOf('--in') + 1] ?? '').split(',')
  : Object.keys(VARIANTS)
const names = asked.filter((word, index) => word !== '--in' && asked[index - 1] !== '--in')
const isAsked = (/** @type {string} */ screen) => names.length === 0 || names.includes(screen)

const { url, browser, close } = await visitBuiltApp()
await Promise.all(only.map((name) => takeAll(name, VARIANTS[name])))
if (isAsked('controls')) await takeControls()
await close()

/** @param {string} name @param {Variant | undefined} variant */
async function takeAll(name, variant) {
  if (!variant) throw new Error(`There is no variant ${name}.`)
  await mkdir(`shots/${name}`, { recursive: true })
  const { width, height, theme = 'light', language = 'ru', scale = 1 } = variant
  const settings = { 'nuvika.theme': theme, 'nuvika.lang': language, 'nuvika.textScale': String(scale) }
  const family = { ...settings, ...KNOWN, ...(await foundFamily(url, language)) }

  for (const [screens, storage] of /** @type {const} */ ([
    [FIRST_SCREENS, settings],
    [SCREENS, family],
  ])) {
    for (const [screen, open] of Object.entries(screens)) {
      if (!isAsked(screen)) continue
      const context = await browser.newContext({
        viewport: { width, height },
        deviceScaleFactor: 2,
        hasTouch: true,
      })
      await context.addInitScript((items) => {
        for (const [key, value] of Object.entries(items)) localStorage.setItem(key, value)
      }, storage)
      const page = await context.newPage()
      page.setDefaultTimeout(WAIT_MS)
      try {
        await page.goto(url)
        await page.locator('main button').first().waitFor()
        await open(await handOn(page, language))
        await page.waitForTimeout(STILL_MS)
        await page.screenshot({ path: `shots/${name}/${screen}.png` })
      } catch (error) {
        console.log(`✗ ${name}/${screen}: ${String(error).split('\n').slice(0, 4).join(' ')}`)
        process.exitCode = 1
      }
      await context.close()
    }
  }
}

/** Every control on one page; it is no part of the built app. */
async function takeControls() {
  const server = await createServer({ server: { port: 0, host: '127.0.0.1' }, logLevel: 'error' })
  await server.listen()
  await mkdir('shots/controls', { recursive: true })
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, deviceScaleFactor: 2 })
  for (const query of ['theme=light', 'theme=dark', 'scale=2', 'preview=he']) {
    await page.goto(`${server.resolvedUrls?.local[0]}tests/gallery.html?${query}`)
    await page.locator('button').first().waitFor()
    await page.waitForTimeout(STILL_MS)
    await page.screenshot({ path: `shots/controls/${query}.png`, fullPage: true })
  }
  await page.close()
  await server.close()
}
