// What something that moves by itself costs in a minute.
const WATCHED_SECONDS = 10
const SETTLED_MS = 1_500

/** @typedef {import('playwright').CDPSession} Session */
/** @typedef {{ own: Session, whole: Session }} Costs */

/** @param {import('playwright').Page} page @returns {Promise<Costs>} */
export async function watchCosts(page) {
  const own = await page.context().newCDPSession(page)
  const browser = page.context().browser()
  if (!browser) throw new Error('The page has no browser of its own.')
  // The processor's own time: what else the machine does is not counted.
  await own.send('Performance.enable', { timeDomain: 'threadTicks' })
  return { own, whole: await browser.newBrowserCDPSession() }
}

/**
 * The work of the page and the drawing are told apart: on a phone the graphics chip does the second.
 * @param {Costs} costs
 */
export async function costOfAMinute({ own, whole }) {
  await pass(SETTLED_MS)
  let pictures = 0
  /** @param {{ value: object[] }} events */
  const count = ({ value }) => {
    pictures += value.filter((event) => 'name' in event && event.name === 'DrawFrame').length
  }
  own.on('Tracing.dataCollected', count)
  await own.send('Tracing.start', {
    transferMode: 'ReportEvents',
    traceConfig: { includedCategories: ['disabled-by-default-devtools.timeline.frame'] },
  })
  const before = [await busySeconds(own), await drawingSeconds(whole)]
  await pass(WATCHED_SECONDS * 1000)
  const after = [await busySeconds(own), await drawingSeconds(whole)]
  const isOver = new Promise((done) => own.once('Tracing.tracingComplete', done))
  await own.send('Tracing.end')
  await isOver
  own.off('Tracing.dataCollected', count)

  const inAMinute = (/** @type {number} */ amount) => (amount * 60) / WATCHED_SECONDS
  const [busy, drawing] = after.map((seconds, index) => inAMinute(seconds - (before[index] ?? 0)).toFixed(1))
  return { pictures: inAMinute(pictures), page: Number(busy), drawing: Number(drawing) }
}

/** @param {Session} own */
async function busySeconds(own) {
  const { metrics } = await own.send('Performance.getMetrics')
  return metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN
}

/** @param {Session} whole */
async function drawingSeconds(whole) {
  const { processInfo } = await whole.send('SystemInfo.getProcessInfo')
  return processInfo.find(({ type }) => type === 'GPU')?.cpuTime ?? Number.NaN
}

const pass = (/** @type {number} */ ms) => new Promise((resolve) => setTimeout(resolve, ms))
