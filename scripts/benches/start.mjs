// How soon Home can be used after a start, beside a plain page of the same elements that needs no script.
import { rmSync, writeFileSync } from 'node:fs'

const SLOWDOWN = 6
const STARTS = 15
const PLAIN_PAGE = 'plain-home.html'

/** @typedef {import('playwright').BrowserContext} Context */
/** @typedef {{ usable: number, busy: number, layout: number, styles: number }} Start Milliseconds from the navigation on; all but the first are the page's share of the processor. */

/** @param {{ url: string, browser: import('playwright').Browser }} app */
export default async function start({ url, browser }) {
  const evening = await newFamily(browser)
  writeFileSync(`dist/${PLAIN_PAGE}`, await drawnHome(evening, url))
  const plain = `${url}/${PLAIN_PAGE}`
  try {
    console.log(
      `Until Home can be used, in ms, on a processor ${SLOWDOWN} times slower (median of ${STARTS}):`,
    )
    console.table({
      'on any evening': await compare(url, plain, (address) => visit(evening, address)),
      'with nothing in the browser’s cache': await compare(url, plain, (address) =>
        visit(evening, address, { isCached: false }),
      ),
    })
  } finally {
    rmSync(`dist/${PLAIN_PAGE}`)
    await evening.close()
  }
}

/**
 * Both pages take turns, so that whatever else this machine does slows both.
 * @param {string} app @param {string} plain @param {(address: string) => Promise<Start>} visit
 */
async function compare(app, plain, visit) {
  /** @type {Start[]} */
  const ours = []
  /** @type {Start[]} */
  const plains = []
  for (let time = 0; time < STARTS; time += 1) {
    ours.push(await visit(app))
    plains.push(await visit(plain))
  }
  const [home, page] = [middle(ours), middle(plains)]
  return {
    Home: home.usable,
    'plain page': page.usable,
    ratio: Number((home.usable / page.usable).toFixed(2)),
    'processor, Home': `${home.busy} (layout ${home.layout}, styles ${home.styles})`,
    'processor, plain page': `${page.busy} (layout ${page.layout}, styles ${page.styles})`,
  }
}

/** @param {Context} context @param {string} address @returns {Promise<Start>} */
async function visit(context, address, { isCached = true } = {}) {
  const page = await context.newPage()
  const browser = await context.newCDPSession(page)
  if (!isCached) await browser.send('Network.clearBrowserCache')
  await browser.send('Performance.enable', { timeDomain: 'threadTicks' })
  await browser.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  await page.goto(address, { waitUntil: 'commit' })
  const usable = await homeUsable(page)
  const { metrics } = await browser.send('Performance.getMetrics')
  /** @param {string} name */
  const spent = (name) => 1000 * (metrics.find((metric) => metric.name === name)?.value ?? 0)
  await page.close()
  return {
    usable,
    busy: spent('TaskDuration'),
    layout: spent('LayoutDuration'),
    styles: spent('RecalcStyleDuration'),
  }
}

/** A family on a phone of its own that has been through the first screens. @param {import('playwright').Browser} browser */
async function newFamily(browser) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, locale: 'en-US' })
  await context.addInitScript(() => {
    localStorage.setItem('stories.welcomed', '1')
    localStorage.setItem('st.whatsNew.guide', '1000')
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

/** @param {Start[]} starts @returns {Start} */
function middle(starts) {
  /** @param {keyof Start} part */
  const of = (part) =>
    Math.round(starts.map((one) => one[part]).sort((one, other) => one - other)[STARTS >> 1] ?? Number.NaN)
  return { usable: of('usable'), busy: of('busy'), layout: of('layout'), styles: of('styles') }
}
