// Weighs, compressed, what the page loads until it can be used, against its budget.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { newPhone } from './phone.mjs'
import { visitBuiltApp } from './visit.mjs'

const KILOBYTE = 1024
/** The story is there, and its voice can be started. */
const STARTS_VOICE = 'button:enabled:has-text("Слушать")'
const BUDGETS = [
  { name: 'a start up to Home', path: '/', ready: 'main button', scriptKb: 110, stylesKb: 20 },
  { name: 'a shared story', path: '/?s=hedgehog-ru', ready: STARTS_VOICE, scriptKb: 60, stylesKb: 12 },
  { name: 'a relative’s page', path: '/?voice=sample', ready: '#root > *', scriptKb: 60, stylesKb: 12 },
]

const { url, browser, close } = await visitBuiltApp()
let tooHeavy = false
for (const { name, path, ready, scriptKb, stylesKb } of BUDGETS) {
  const files = await filesLoaded(url + path, ready)
  for (const [kind, ending, budget] of /** @type {const} */ ([
    ['script', '.js', scriptKb],
    ['styles', '.css', stylesKb],
  ])) {
    const parts = files
      .filter((file) => file.endsWith(ending))
      .map((file) => ({ file, bytes: compressed(file) }))
    const total = parts.reduce((sum, part) => sum + part.bytes, 0) / KILOBYTE
    if (total > budget) tooHeavy = true
    console.log(`${total > budget ? '✗' : '✓'} ${name}: ${total.toFixed(1)} of ${budget} KB ${kind}`)
    if (process.argv.includes('--files')) {
      for (const part of parts)
        console.log(`    ${(part.bytes / KILOBYTE).toFixed(1).padStart(6)} ${part.file}`)
    }
  }
}
await close()
process.exitCode = tooHeavy ? 1 : 0

/** @param {string} address @param {string} ready */
async function filesLoaded(address, ready) {
  const context = await newPhone(browser, { locale: 'ru-RU' })
  const page = await context.newPage()
  /** @type {string[]} */
  const files = []
  page.on('request', (request) => {
    const { pathname } = new URL(request.url())
    if (/\.(js|css)$/.test(pathname)) files.push(pathname)
  })
  await page.goto(address)
  await page.locator(ready).first().waitFor()
  const loaded = [...new Set(files)]
  await context.close()
  return loaded
}

/** @param {string} file */
function compressed(file) {
  return gzipSync(readFileSync(join(process.env.FENWYN_DIST ?? 'dist', file)), { level: 9 }).length
}
