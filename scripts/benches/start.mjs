// How soon Home can be used after a start, beside a plain page of the same elements that needs no script.
import { rmSync, writeFileSync } from 'node:fs'
import { newPhone } from '../phone.mjs'

const SLOWDOWN = 6
const STARTS = 15
const PLAIN_PAGE = 'plain-home.html'

/** @typedef {import('playwright').BrowserContext} Context */

/** @param {{ url: string, browser: import('playwright').Browser }} app */
export default async function start({ url, browser }) {
  const family = await newFamily(browser)
  writeFileSync(`dist/${PLAIN_PAGE}`, await drawnHome(family, url))
  /** @param {{ isCached: boolean }} browserCache */
  const compare = async (browserCache) => {
    /** @type {number[]} */
    const homes = []
    /** @type {number[]} */
    const plains = []
    // Taking turns, so that whatever else this machine does slows both.
    for (let time = 0; time < STARTS; time += 1) {
      homes.push(await visit(family, url, browserCache))
      plains.push(await visit(family, `${url}/${PLAIN_PAGE}`, browserCache))
    }
    const [home, plain] = [middle(homes), middle(plains)]
    return { Home: Math.round(home), 'plain page': Math.round(plain), ratio: (home / plain).toFixed(2) }
  }
  try {
    console.log(
      `Until Home can be used, in ms, on a processor ${SLOWDOWN} times slower (median of ${STARTS}):`,
    )
    console.table({
      'on any evening': await compare({ isCached: true }),
      'with nothing in the browser’s cache': await compare({ isCached: false }),
    })
  } finally {
    rmSync(`dist/${PLAIN_PAGE}`)
    await family.close()
  }
}

/** @param {Context} context @param {string} address @param {{ isCached: boolean }} browserCache */
async function visit(context, address, { isCached }) {
  const page = await context.newPage()
  const browser = await context.newCDPSession(page)
  if (!isCached) await browser.send('Network.clearBrowserCache')
  await browser.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  await page.goto(address, { waitUntil: 'commit' })
  const usable = await homeUsable(page)
  await page.close()
  return usable
}

/** A family on a phone of its own that has been through the first screens. @param {import('playwright').Browser} browser */
async function newFamily(browser) {
  const context = await newPhone(browser)
  await context.addInitScript(() => {
    const look = () => {
      if (!document.querySelector('main [class*=hero] button')) return requestAnimationFrame(look)
      const drawn = new MessageChannel()
      drawn.port1.onmessage = () => Object.assign(window, { homeUsable: performance.now() })
      drawn.port2.postMessage(null)
    }
    requestAnimationFrame(look)
  })
  return context
}

/** When the story of today was drawn, and could be pressed. @param {import('playwright').Page} page */
async function homeUsable(page) {
  const drawnAt = await page.waitForFunction(() => Reflect.get(window, 'homeUsable'), null, { polling: 200 })
  return drawnAt.jsonValue()
}

/** Home as it stands, without anything that runs. @param {Context} context @param {string} url */
async function drawnHome(context, url) {
  const page = await context.newPage()
  await page.goto(url)
  await homeUsable(page)
  await page.waitForTimeout(2_000)
  const html = await page.evaluate(() => {
    for (const part of document.querySelectorAll('script, link[rel*=preload]')) part.remove()
    return `<!doctype html>${document.documentElement.outerHTML}`
  })
  await page.close()
  return html
}

/** @param {number[]} times */
const middle = (times) => times.sort((one, other) => one - other)[times.length >> 1] ?? Number.NaN
