// What the night light costs in a minute: the pictures drawn, and the work of the processor for them.
import { openStory } from './story.mjs'

const STORY = 'Boom, said the tail'
const LIGHTS = ['screen', 'heroes', 'orb']
const WATCHED_SECONDS = 10
const SETTLED_MS = 1_500

/** @typedef {import('playwright').Browser} Browser */
/** @typedef {import('playwright').CDPSession} Session */

/** @param {{ url: string, browser: Browser }} app */
export default async function light(app) {
  const costs = []
  for (const mode of LIGHTS) costs.push(...(await measure(app, mode)))
  console.log('The night light, a minute of it, in seconds of one core:')
  console.table(costs)
}

/** @param {{ url: string, browser: Browser }} app @param {string} mode */
async function measure(app, mode) {
  const { page, close } = await openStory(app, { title: STORY, storage: { 'stories.lightMode': mode } })
  await page.getByRole('button', { name: 'Night light', exact: true }).first().click()
  const panel = page.getByRole('dialog').getByRole('button', { name: 'Turn off' })
  await panel.waitFor()
  // The controls go by themselves while the voice reads.
  await panel.waitFor({ state: 'hidden' })

  const own = await page.context().newCDPSession(page)
  const whole = await app.browser.newBrowserCDPSession()
  // The processor's own time: what else the machine does is not counted.
  await own.send('Performance.enable', { timeDomain: 'threadTicks' })
  const speaking = await watch(own, whole)

  const light = { position: { x: 20, y: 20 } }
  await page.getByRole('dialog').click(light)
  await page.getByRole('dialog').getByRole('button', { name: 'Pause' }).click()
  await page.getByRole('dialog').click(light)
  const paused = await watch(own, whole)
  await close()
  return [
    { light: mode, voice: 'reads', ...speaking },
    { light: mode, voice: 'rests', ...paused },
  ]
}

/**
 * The work of the page and the drawing are told apart: on a phone the graphics chip does the second.
 * @param {Session} own @param {Session} whole
 */
async function watch(own, whole) {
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
