import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import { PHONE } from './phone.mjs'
import { visitBuiltApp } from './visit.mjs'

/** Where the gallery lies, once it is built. */
export const PAGE = 'client/apps/stories/look/gallery/index.html'
const LOOKS = {
  day: 'preview=ru',
  night: 'preview=ru&theme=dark',
  'large-text': 'preview=ru&scale=2',
  'right-to-left': 'preview=he',
  'right-to-left-large-text': 'preview=he&scale=2&theme=dark',
}
const STILL_MS = 1_200

/** As wide as three phones on their side: every game, for each age. */
const GAMES = { width: 2600, height: 1200 }

/**
 * Shows all controls on one page, in each of its looks.
 * @param {(page: import('playwright').Page, look: string) => Promise<unknown>} see
 */
export const visitControls = (see) => visitGallery(LOOKS, { viewport: PHONE, deviceScaleFactor: 2 }, see)

/** The small games, side by side. @param {(page: import('playwright').Page) => Promise<unknown>} see */
export const visitGames = (see) => visitGallery({ games: 'show=games&theme=dark' }, { viewport: GAMES }, see)

const SOUNDS = {
  shelf: 'show=shelf&preview=ru',
  'shelf-night': 'show=shelf&preview=en&theme=dark',
  'shelf-large-text': 'show=shelf&preview=ru&scale=2',
  'shelf-right-to-left': 'show=shelf&preview=ru&dir=rtl',
  light: 'show=light&preview=ru',
  'light-large-text': 'show=light&preview=ru&scale=2',
}

/** The sleep sounds and their light. @param {(page: import('playwright').Page, look: string) => Promise<unknown>} see */
export const visitSounds = (see) => visitGallery(SOUNDS, { viewport: PHONE, deviceScaleFactor: 2 }, see)

/**
 * The page is no part of the app, and is built for this.
 * @param {Record<string, string>} looks
 * @param {import('playwright').BrowserContextOptions & { viewport: { width: number, height: number } }} window
 * @param {(page: import('playwright').Page, look: string) => Promise<unknown>} see
 */
async function visitGallery(looks, window, see) {
  const outDir = await buildGallery()
  const { url, browser, close } = await visitBuiltApp(outDir)
  for (const [look, query] of Object.entries(looks)) {
    const page = await browser.newPage(window)
    await page.goto(`${url}/${PAGE}?${query}`)
    await page.locator('button:visible').first().waitFor()
    // What scrolls is an element of the page: only a window of its height shows all of it.
    const height = await page.evaluate(() => document.getElementById('root')?.scrollHeight ?? 0)
    await page.setViewportSize({ ...window.viewport, height: Math.max(height, window.viewport.height) })
    await page.waitForTimeout(STILL_MS)
    await see(page, look)
    await page.close()
  }
  await close()
  await rm(outDir, { recursive: true })
}

/** Answers the folder that it is built into, for the caller to remove. */
export async function buildGallery() {
  const outDir = await mkdtemp(join(tmpdir(), 'fenwyn-'))
  await build({
    build: { outDir, emptyOutDir: true, rolldownOptions: { input: PAGE } },
    publicDir: false,
    logLevel: 'warn',
  })
  return outDir
}
