// Takes pictures of the main screens, by day and night, on a phone and a tablet, into `shots/`.
// `npm run shots -- home book` takes only those; `--in phone-day,arabic` only these variants.
import { mkdir } from 'node:fs/promises'
import { visitBuiltApp } from './visit.mjs'

/** @typedef {import('playwright').Page} Page */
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

/** @type {Record<string, (page: Page) => Promise<unknown>>} */
const SCREENS = {
  home: async () => {},
  shelves: (page) => page.locator('#root').evaluate((root) => root.scrollTo(0, 900)),
  bookshelf: (page) => openTab(page, 1),
  play: (page) => openTab(page, 2),
  world: (page) => openTab(page, 3),
  'book-cover': (page) => openBook(page),
  book: async (page) => {
    await openBook(page)
    await page.locator('[data-book-listen]').first().click()
    await page.waitForTimeout(9000)
  },
}

const asked = process.argv.slice(2)
const only = asked.includes('--in')
  ? (asked[asked.indexOf('--in') + 1] ?? '').split(',')
  : Object.keys(VARIANTS)
const names = asked.filter((word, index) => word !== '--in' && asked[index - 1] !== '--in')
const screens = Object.entries(SCREENS).filter(([name]) => names.length === 0 || names.includes(name))

const { url, browser, close } = await visitBuiltApp()
await Promise.all(only.map((name) => takeAll(name, VARIANTS[name])))
await close()

/** @param {string} name @param {Variant | undefined} variant */
async function takeAll(name, variant) {
  if (!variant) throw new Error(`There is no variant ${name}.`)
  const { width, height, theme = 'light', language = 'ru', scale = 1 } = variant
  await mkdir(`shots/${name}`, { recursive: true })
  const context = await browser.newContext({
    viewport: { width, height },
    deviceScaleFactor: 2,
    hasTouch: true,
  })
  await context.addInitScript(
    ({ theme, language, scale }) => {
      localStorage.setItem('nuvika.theme', theme)
      localStorage.setItem('nuvika.lang', language)
      localStorage.setItem('stories.welcomed', '1')
      localStorage.setItem('st.whatsNew.guide', '1000')
      if (scale === '1') return
      addEventListener('load', () => {
        document.documentElement.style.setProperty('--ts', '1.3')
        document.documentElement.style.setProperty('--ts-sheet', scale)
      })
    },
    { theme, language, scale: String(scale) },
  )
  for (const [screen, open] of screens) {
    const page = await context.newPage()
    try {
      await page.goto(url)
      await page.locator('main button').first().waitFor()
      await open(page)
      await page.waitForTimeout(700)
      await page.screenshot({ path: `shots/${name}/${screen}.png` })
    } catch (error) {
      console.log(`✗ ${name}/${screen}: ${String(error).split('\n')[0]}`)
      process.exitCode = 1
    }
    await page.close()
  }
  await context.close()
}

/** @param {Page} page @param {number} index */
const openTab = (page, index) => page.locator('nav button').nth(index).click()

/** @param {Page} page */
async function openBook(page) {
  await page.locator('main button').first().click()
  await page.locator('[role=dialog], [data-book]').first().waitFor()
  await page.waitForTimeout(600)
}
