// Weighs, compressed, what the page loads until it can be used, against its budget.
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { newPhone } from './phone.mjs'
import { visitBuiltApp } from './visit.mjs'

const KILOBYTE = 1024
/** A page can be used once there is an element like `ready` that says `words`. */
const BUDGETS = [
  { name: 'a start up to Home', path: '/', ready: 'main button', words: '', scriptKb: 110, stylesKb: 20 },
  {
    name: 'a shared story',
    path: '/?s=hedgehog-ru',
    ready: 'button:enabled',
    words: 'Слушать',
    scriptKb: 60,
    stylesKb: 12,
  },
  {
    name: 'a relative’s page',
    path: '/?voice=sample',
    ready: '#root > *',
    words: '',
    scriptKb: 60,
    stylesKb: 12,
  },
]

const { url, browser, close } = await visitBuiltApp()
let tooHeavy = false
for (const { name, path, ready, words, scriptKb, stylesKb } of BUDGETS) {
  const files = await filesLoaded(url + path, ready, words)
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

/**
 * What was asked for before the page could be used. The page itself notes the moment: a busy machine would see it late.
 * @param {string} address @param {string} ready @param {string} words
 */
async function filesLoaded(address, ready, words) {
  // What makes a picture move comes when there is time for it, and would be counted at random.
  const context = await newPhone(browser, { locale: 'ru-RU', reducedMotion: 'reduce' })
  const page = await context.newPage()
  await page.addInitScript(noteReady, { ready, words })
  await page.goto(address)
  await page.waitForFunction(() => performance.getEntriesByName('ready').length > 0)
  await page.waitForLoadState('networkidle')
  const files = await page.evaluate(() => {
    const readyAt = performance.getEntriesByName('ready')[0]?.startTime ?? 0
    const asked = performance.getEntriesByType('resource').filter(({ startTime }) => startTime <= readyAt)
    return asked.map(({ name }) => new URL(name).pathname)
  })
  await context.close()
  return [...new Set(files)].filter((file) => /\.(js|css)$/.test(file))
}

/** Runs in the page. @param {{ ready: string, words: string }} sign */
function noteReady({ ready, words }) {
  const watcher = new MutationObserver(() => {
    const isReady = [...document.querySelectorAll(ready)].some(({ textContent }) =>
      textContent?.includes(words),
    )
    if (!isReady) return
    performance.mark('ready')
    watcher.disconnect()
  })
  watcher.observe(document, { subtree: true, childList: true, attributes: true, characterData: true })
}

/** @param {string} file */
function compressed(file) {
  return gzipSync(readFileSync(join(process.env.FENWYN_DIST ?? 'dist', file)), { level: 9 }).length
}
