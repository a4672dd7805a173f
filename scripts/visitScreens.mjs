import { foundFamily } from './family.mjs'
import { fillStorage, KNOWN_FAMILY, newPhone } from './phone.mjs'
import { FIRST_SCREENS, handOn, SCREENS } from './screens.mjs'
import { openWebKitPage } from './webkitPage.mjs'

/** @typedef {import('playwright').Page} Page */
/** @typedef {{ width: number, height: number, theme?: string, language?: string, direction?: 'ltr' | 'rtl', scale?: number, density?: number, isInWebKit?: boolean }} Variant */

/** Long enough for a machine that is busy with something else. */
const WAIT_MS = 90_000
const STILL_MS = 1_200

/** They need a shell around the page, scripts of other sites, or a microphone. */
export const CHROMIUM_ONLY = ['accounts-found', 'sign-in-found', 'sign-in-ways', 'voice-recording']

/**
 * The main screens that are wanted, each to be opened on a page of its own as a family sees it.
 * @param {{ url: string, browser: import('playwright').Browser }} app
 * @param {Variant} variant
 * @param {(name: string) => boolean} isWanted
 * @returns {Promise<{ name: string, open: () => Promise<Page> }[]>}
 */
export async function visitScreens({ url, browser }, variant, isWanted) {
  const { width, height, direction, isInWebKit } = variant
  const { theme = 'light', language = 'ru', scale = 1, density = 2 } = variant
  const settings = { 'nuvika.theme': theme, 'nuvika.lang': language, 'nuvika.textScale': String(scale) }
  // Each screen has a family of its own: what one of them makes would be offered on the next.
  const newFamily = async () => ({ ...settings, ...KNOWN_FAMILY, ...(await foundFamily(url, language)) })

  const listed = (
    /** @type {import('./screens.mjs').Screens} */ screens,
    /** @type {() => Promise<Record<string, string>>} */ family,
  ) =>
    Object.entries(screens)
      .filter(([name]) => isWanted(name) && !(isInWebKit && CHROMIUM_ONLY.includes(name)))
      .map(async ([name, find]) => {
        // Its portraits take a while to draw: those of all families are drawn at once.
        const first = [await family()]
        return { name, open: async () => open(find, first.pop() ?? (await family())) }
      })
  return Promise.all([...listed(FIRST_SCREENS, async () => settings), ...listed(SCREENS, newFamily)])

  /** @param {import('./screens.mjs').Screens[string]} find @param {Record<string, string>} storage */
  async function open(find, storage) {
    const page = await (isInWebKit ? openThere(storage) : openHere(storage))
    try {
      await page.locator('main button').first().waitFor()
      await find(await handOn(page, language))
      await page.waitForTimeout(STILL_MS)
      return page
    } catch (error) {
      await page.context().close()
      throw error
    }
  }

  /** @param {Record<string, string>} storage */
  async function openHere(storage) {
    const context = await newPhone(browser, {
      storage,
      viewport: { width, height },
      deviceScaleFactor: density,
    })
    await context.addInitScript(keepDirection, direction)
    const page = await context.newPage()
    page.setDefaultTimeout(WAIT_MS)
    await page.goto(url)
    return page
  }

  /** @param {Record<string, string>} storage */
  function openThere(storage) {
    return openWebKitPage(url, { width, height }, [fillStorage, storage], [keepDirection, direction])
  }
}

/** Runs in the page, whose own language says otherwise at each start. @param {string} [direction] */
function keepDirection(direction) {
  if (!direction) return
  const turn = () => {
    if (document.documentElement.dir !== direction) document.documentElement.dir = direction
  }
  new MutationObserver(turn).observe(document, { subtree: true, attributeFilter: ['dir'] })
  addEventListener('DOMContentLoaded', turn)
}
