/*
 * Checks which language and which device wording a page settles on. `lookup` works out both once,
 * while it loads, so each case puts its browser globals in place first and then imports a fresh
 * copy. Resetting the modules before each test and the globals after it keeps the cases apart.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

vi.mock('../../../i18n/en', () => ({ default: { 'who.as': 'phone', 'who.as.onTablet': 'tablet' } }))

beforeEach(() => vi.resetModules())
afterEach(() => vi.unstubAllGlobals())

/** A page of its own, as the texts find it when they load. */
function openPage(device: Partial<Navigator>, preview = '', stored: string | null = null) {
  // Without a `window`, `lookup` would settle on English and no tablet, whatever the other globals
  // say.
  vi.stubGlobal('window', {})
  vi.stubGlobal('location', { search: preview && `?preview=${preview}` })
  vi.stubGlobal('localStorage', { getItem: () => stored })
  vi.stubGlobal('navigator', { userAgent: '', maxTouchPoints: 0, languages: [], ...device })
  return import('./lookup')
}

test.each<[preview: string, stored: string, device: string, language: string]>([
  ['', 'de', 'fr-FR', 'de'],
  ['it', 'de', 'fr-FR', 'it'],
  // An unknown wish is no reason to show what was stored.
  ['xx', 'de', 'fr-FR', 'fr'],
  // Another app of the family offers Hindi.
  ['', 'hi', 'zh-CN,zh-TW', 'zh-Hant'],
])('asked for "%s", with "%s" stored, a device in %s shows %s', async (preview, stored, device, language) => {
  const page = await openPage({ languages: device.split(',') }, preview, stored)
  expect(page.currentLang).toBe(language)
})

test.each<[device: string, userAgent: string, maxTouchPoints: number, text: string]>([
  ['an Android tablet', 'Linux; Android 14; Pixel Tablet', 5, 'tablet'],
  ['an Android phone', 'Linux; Android 14; Pixel 8 Mobile', 5, 'phone'],
  ['an iPad that calls itself a Mac', 'Macintosh; Intel Mac OS X', 5, 'tablet'],
  ['a Mac', 'Macintosh; Intel Mac OS X', 0, 'phone'],
])('%s is called by its name', async (_, userAgent, maxTouchPoints, text) => {
  // No wish, stored choice or device language is given, and the page has to settle on English:
  // `translate` reads the current language, and only English is loaded.
  const { loadCatalogue, translate } = await openPage({ userAgent, maxTouchPoints })
  await loadCatalogue('en')
  expect(translate('who.as')).toBe(text)
})
