// Takes pictures of the main screens, by day and night, on a phone and a tablet, into `shots/`.
// `npm run shots -- home book` takes only those; `--in phone-day,phone-mirrored` only these variants.
import { PHONE } from './phone.mjs'
import { visitBuiltApp } from './visit.mjs'
import { visitControls, visitGames, visitSounds } from './visitControls.mjs'
import { visitScreens } from './visitScreens.mjs'

/** @type {Record<string, import('./visitScreens.mjs').Variant>} */
const VARIANTS = {
  'phone-day': PHONE,
  'phone-night': { ...PHONE, theme: 'dark' },
  'phone-english': { ...PHONE, language: 'en' },
  'phone-mirrored': { ...PHONE, direction: 'rtl' },
  'phone-large-text': { ...PHONE, scale: 2 },
  'small-phone': { width: 320, height: 568 },
  'phone-aside': { width: 844, height: 390 },
  'tablet-day': { width: 1180, height: 820 },
  'tablet-upright': { width: 820, height: 1180 },
  'tablet-night': { width: 1180, height: 820, theme: 'dark' },
}

const asked = process.argv.slice(2)
const only = asked.includes('--in')
  ? (asked[asked.indexOf('--in') + 1] ?? '').split(',')
  : Object.keys(VARIANTS)
const names = asked.filter((word, index) => word !== '--in' && asked[index - 1] !== '--in')
const isAsked = (/** @type {string} */ screen) => names.length === 0 || names.includes(screen)

const app = await visitBuiltApp()
await Promise.all(only.map((name) => takeAll(name, VARIANTS[name])))
await app.close()
if (isAsked('controls'))
  await visitControls((page, look) => page.screenshot({ path: `shots/controls/${look}.png` }))

/** @param {string} variant @param {import('./visitScreens.mjs').Variant | undefined} measures */
async function takeAll(variant, measures) {
  if (!measures) throw new Error(`There is no variant ${variant}.`)
  for (const { name, open } of await visitScreens(app, measures)) {
    if (!isAsked(name)) continue
    try {
      const page = await open()
      await page.screenshot({ path: `shots/${variant}/${name}.png` })
      await page.context().close()
    } catch (error) {
      console.log(`✗ ${variant}/${name}: ${String(error).split('\n').slice(0, 4).join(' ')}`)
      process.exitCode = 1
    }
  }
}
if (isAsked('games')) await visitGames((page) => page.screenshot({ path: 'shots/games.jpg', quality: 80 }))
if (isAsked('sounds'))
  await visitSounds((page, look) => page.screenshot({ path: `shots/sounds/${look}.png` }))
