/**
 * What the night light costs in a browser: frames drawn, and the time the page is busy, in a minute.
 * Open a story with its night light on the page, the voice reading, and call `measureNightLight`.
 */

/** @typedef {import('playwright').Page} Page */
/** @typedef {import('playwright').CDPSession} CDPSession */
/** `scriptMs` is the part of the busy time spent in scripts; without a graphics chip most of the rest is painting. */
/** @typedef {{ light: string, frames: number, busyMs: number, scriptMs: number }} Cost */

const MODES = ['screen', 'heroes', 'orb']
const SETTLES_MS = 2_000

/**
 * @param {Page} page
 * @param {{ seconds?: number, slowdown?: number }} [options] How long each light is watched, and how many times slower the processor is made.
 * @returns {Promise<Cost[]>}
 */
export async function measureNightLight(page, { seconds = 10, slowdown = 4 } = {}) {
  const browser = await page.context().newCDPSession(page)
  // The processor's own time: what else the machine does is not counted.
  await browser.send('Performance.enable', { timeDomain: 'threadTicks' })
  await browser.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
  /** @type {Cost[]} */
  const costs = []
  for (const [index, mode] of MODES.entries()) {
    for (const state of ['speaking', 'paused']) {
      await withPanel(page, async (panel) => {
        await panel.locator('fieldset').first().locator('button').nth(index).click()
        if (state === 'paused') await playButton(panel).click()
      })
      costs.push({ light: `${mode}, ${state}`, ...(await watch(page, browser, seconds)) })
    }
    await withPanel(page, (panel) => playButton(panel).click())
  }
  await browser.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  await browser.detach()
  return costs
}

/** @param {import('playwright').Locator} panel */
const playButton = (panel) => panel.locator('[dir=ltr] button').nth(1)

/**
 * Shows the controls, uses them, and hides them again.
 * @param {Page} page @param {(panel: import('playwright').Locator) => Promise<unknown>} use
 */
async function withPanel(page, use) {
  const dialog = page.locator('[role=dialog]').last()
  const isShown = () => dialog.locator('fieldset').first().isVisible()
  const press = () => page.mouse.click(20, 20)
  if (!(await isShown())) await press()
  await use(dialog)
  if (await isShown()) await press()
}

/** @param {Page} page @param {CDPSession} browser @param {number} seconds */
async function watch(page, browser, seconds) {
  await page.waitForTimeout(SETTLES_MS)
  let frames = 0
  /** @param {{ value: object[] }} events */
  const count = ({ value }) => {
    frames += value.filter((event) => 'name' in event && event.name === 'DrawFrame').length
  }
  browser.on('Tracing.dataCollected', count)
  await browser.send('Tracing.start', {
    transferMode: 'ReportEvents',
    traceConfig: { includedCategories: ['disabled-by-default-devtools.timeline.frame'] },
  })
  const before = await timesOf(browser)
  await page.waitForTimeout(seconds * 1000)
  const after = await timesOf(browser)
  const isOver = new Promise((done) => browser.once('Tracing.tracingComplete', done))
  await browser.send('Tracing.end')
  await isOver
  browser.off('Tracing.dataCollected', count)
  /** @param {number} amount */
  const inAMinute = (amount) => Math.round((amount * 60) / seconds)
  return {
    frames: inAMinute(frames),
    busyMs: inAMinute(after.busyMs - before.busyMs),
    scriptMs: inAMinute(after.scriptMs - before.scriptMs),
  }
}

/** @param {CDPSession} browser */
async function timesOf(browser) {
  const { metrics } = await browser.send('Performance.getMetrics')
  /** @param {string} wanted */
  const ms = (wanted) => 1000 * (metrics.find(({ name }) => name === wanted)?.value ?? 0)
  return { busyMs: ms('TaskDuration'), scriptMs: ms('ScriptDuration') }
}
