// How evenly a library of hundreds of stories scrolls past, on a processor made several times slower.
import { newPhone } from '../phone.mjs'

const STORIES = 400
const SLOWDOWN = 4
const DISTANCE_PX = 12_000
const PX_PER_S = 2500
const FRAME_MS = 1000 / 60

/** @param {{ url: string, browser: import('playwright').Browser }} app */
export default async function library({ url, browser }) {
  const context = await newPhone(browser)
  const page = await context.newPage()
  await page.route(/\/api\/stories\/library\?/, async (route) => {
    const response = await route.fetch()
    const answer = await response.json()
    await route.fulfill({ response, json: { ...answer, stories: repeat(answer.stories) } })
  })
  await page.goto(url)
  await page.getByRole('button', { name: `All ${STORIES}` }).click()
  await page.getByRole('dialog').waitFor()
  await page.waitForTimeout(1000)

  const slow = await context.newCDPSession(page)
  // The page's own share of the processor tells more than frames on a busy machine.
  await slow.send('Performance.enable', { timeDomain: 'threadTicks' })
  const busyMs = async () => {
    const { metrics } = await slow.send('Performance.getMetrics')
    return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? 0)
  }
  await slow.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  const busyBefore = await busyMs()
  const frames = page.evaluate(watchFrames, (DISTANCE_PX / PX_PER_S) * 1000)
  await slow.send('Input.synthesizeScrollGesture', {
    x: 195,
    y: 600,
    yDistance: -DISTANCE_PX,
    speed: PX_PER_S,
    gestureSourceType: 'mouse',
  })
  const times = (await frames).sort((one, other) => one - other)
  const busy = (await busyMs()) - busyBefore
  await context.close()

  console.log(`The library of ${STORIES} stories, scrolled on a processor ${SLOWDOWN} times slower:`)
  console.table({
    'processor, ms a frame': Math.round(busy / times.length),
    'frame, ms (median)': Math.round(times[times.length >> 1] ?? Number.NaN),
    'frame, ms (95 of 100 are shorter)': Math.round(times[Math.floor(times.length * 0.95)] ?? Number.NaN),
    'frames dropped, of 100': Math.round(
      (100 * times.filter((time) => time > 1.5 * FRAME_MS).length) / times.length,
    ),
  })
}

/** @param {{ id: string }[]} stories @returns {{ id: string }[]} */
const repeat = (stories) =>
  Array.from({ length: STORIES }, (_, at) => {
    const story = stories[at % stories.length] ?? { id: '' }
    return at < stories.length ? story : { ...story, id: `${story.id}-${at}` }
  })

/** @param {number} lastingMs @returns {Promise<number[]>} How long each frame took. */
function watchFrames(lastingMs) {
  return new Promise((resolve) => {
    /** @type {number[]} */
    const frames = []
    const start = performance.now()
    let last = start
    const note = () => {
      const now = performance.now()
      frames.push(now - last)
      last = now
      if (now - start < lastingMs) requestAnimationFrame(note)
      else resolve(frames)
    }
    requestAnimationFrame(note)
  })
}
