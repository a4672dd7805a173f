// Takes pictures of the main screens, by day and night, on a phone and a tablet, into `shots/`.
// `npm run shots -- home book` takes only those; `--in phone-day,phone-mirrored` only these variants.
// `--in de`, `de-night` or `de-large` shows a language on the smallest phone, and names the texts that don't fit there.
// `--in webkit` shows the phone by day in the engine of iPhones, `webkit-tablet-night` or `webkit-ar` the others.
import { runnerImport } from 'vite'
import { PHONE } from './phone.mjs'
import { textsOf } from './screens.mjs'
import { textFaults } from './textFaults.mjs'
import { visitBuiltApp } from './visit.mjs'
import { visitControls, visitGames, visitSounds } from './visitControls.mjs'
import { CHROMIUM_ONLY, visitScreens } from './visitScreens.mjs'

const SMALL_PHONE = { width: 320, height: 568 }

/** @type {Record<string, import('./visitScreens.mjs').Variant>} */
const VARIANTS = {
  'phone-day': PHONE,
  'phone-night': { ...PHONE, theme: 'dark' },
  'phone-english': { ...PHONE, language: 'en' },
  'phone-mirrored': { ...PHONE, direction: 'rtl' },
  'phone-large-text': { ...PHONE, scale: 2 },
  'small-phone': SMALL_PHONE,
  'phone-aside': { width: 844, height: 390 },
  'tablet-day': { width: 1180, height: 820 },
  'tablet-upright': { width: 820, height: 1180 },
  'tablet-night': { width: 1180, height: 820, theme: 'dark' },
}

const WEBKIT = 'webkit'

/** Screens that are open at a time. */
const AT_ONCE = 4

const asked = process.argv.slice(2)
const only = asked.includes('--in')
  ? (asked[asked.indexOf('--in') + 1] ?? '').split(',')
  : Object.keys(VARIANTS)
const names = asked.filter((word, index) => word !== '--in' && asked[index - 1] !== '--in')
const isAsked = (/** @type {string} */ screen) => names.length === 0 || names.includes(screen)
/** @type {{ module: typeof import('../shared/i18n/languages.ts') }} */
const { module: languages } = await runnerImport('./shared/i18n/languages.ts')

const app = await visitBuiltApp()
const pictures = (await Promise.all(only.map(picturesOf))).flat()
await Promise.all(Array.from({ length: AT_ONCE }, takeNext))
await app.close()
if (only.some((name) => name in VARIANTS)) await takeGalleries()

async function takeNext() {
  for (let take = pictures.shift(); take; take = pictures.shift()) await take()
}

/** @param {string} variant @returns {Promise<(() => Promise<void>)[]>} */
async function picturesOf(variant) {
  const isInWebKit = variant.startsWith(WEBKIT)
  const look = isInWebKit ? variant.slice(WEBKIT.length + 1) || 'phone-day' : variant
  const language = languageOf(look)
  const measures = VARIANTS[look] ?? (language && smallPhoneIn(language, look))
  if (!measures) throw new Error(`There is no variant ${variant}.`)
  const missing = isInWebKit ? CHROMIUM_ONLY.filter(isAsked) : []
  if (missing.length > 0) console.log(`${variant} can’t show ${missing.join(', ')}`)
  const texts = language && (await textsOf(language))
  /** @type {Set<string>} */
  const told = new Set()
  const screens = await visitScreens(app, { ...measures, isInWebKit }, isAsked)
  return screens.map(({ name, open }) => async () => {
    try {
      const page = await open()
      await page.screenshot({ path: `shots/${variant}/${name}.png` })
      const faults = texts ? await textFaults(page, language, texts) : []
      // What stands on many screens is told once.
      for (const fault of faults.filter((one) => !told.has(one))) {
        told.add(fault)
        console.log(`${variant}/${name}: ${fault}`)
      }
      await page.context().close()
    } catch (error) {
      console.log(`✗ ${variant}/${name}: ${String(error).split('\n').slice(0, 4).join(' ')}`)
      process.exitCode = 1
    }
  })
}

/** A variant may be named after a language, by day, by night or in large letters. @param {string} variant */
function languageOf(variant) {
  const code = variant.replace(/-(night|large)$/, '')
  return languages.languagesFor('stories').find((offered) => offered === code)
}

/** @param {string} language @param {string} variant */
function smallPhoneIn(language, variant) {
  const theme = variant.endsWith('-night') ? 'dark' : 'light'
  return { ...SMALL_PHONE, language, theme, scale: variant.endsWith('-large') ? 2 : 1 }
}

async function takeGalleries() {
  if (isAsked('controls'))
    await visitControls((page, look) => page.screenshot({ path: `shots/controls/${look}.png` }))
  if (isAsked('games')) await visitGames((page) => page.screenshot({ path: 'shots/games.jpg', quality: 80 }))
  if (isAsked('sounds'))
    await visitSounds((page, look) => page.screenshot({ path: `shots/sounds/${look}.png` }))
}
