// How soon a child can paint, how closely the ink follows its finger, and how much memory an evening of colouring takes.
import { execFileSync } from 'node:child_process'
import { newPhone, PHONE } from '../phone.mjs'

/** How much slower than this machine's the processor is that the numbers are worked out for. */
const SLOWDOWN = 6
const ROUNDS = 5
/** Until the picker has prepared the pages of its first picture. */
const PREPARED_MS = 4_000
const SETTLED_MS = 1_500
const FRAME_MS = 1000 / 60
const PICTURES = 12
const FILLS = 40
const MOVES = 60

/** @typedef {import('playwright').Page} Page */
/** @typedef {{ url: string, browser: import('playwright').Browser }} App */
/** @typedef {{ name: string, ph: string, pid: number, tid: number, ts: number, tdur: number }} TraceEvent */

/** @param {App} app */
export default async function colouring(app) {
  /** @type {Record<string, number[]>} */
  const times = {}
  const note = (/** @type {string} */ what, /** @type {number} */ ms) => {
    times[what] = [...(times[what] ?? []), ms]
  }
  for (let round = 0; round < ROUNDS; round += 1) await paint(app, note)

  const limits = { 'tap to first fill': 1500, 'longest task on the way': 100, 'press to ink': 2 * FRAME_MS }
  const all = { ...limits, 'largest part filled': 100, 'a frame while drawing': 17 }
  console.log(`Work of the page, in ms, on a processor ${SLOWDOWN} times slower:`)
  console.table(
    Object.fromEntries(
      Object.entries(all).map(([what, limit]) => [
        what,
        { median: Math.round(median(times[what] ?? [])), limit: Math.round(limit) },
      ]),
    ),
  )
  const grown = await memoryOfEvening(app)
  console.log(
    `${PICTURES} pictures looked at and ${FILLS} fills: the page's process has grown by ${grown} of 150 MB.`,
  )
}

/** @param {App} app @param {(what: string, ms: number) => void} note */
async function paint({ url, browser }, note) {
  const { page, context } = await openPicker(url, browser)
  await page.waitForTimeout(PREPARED_MS)

  // What finds its way by words would count as work of the page.
  const card = await boxOf(page.getByRole('button', { name: 'Simple' }))
  const { tasks: toFill } = await workDuring(page, async () => {
    const paper = page.evaluate(
      () =>
        new Promise((done) => {
          const look = () =>
            document.querySelector('[role=img] canvas') ? done(undefined) : requestAnimationFrame(look)
          look()
        }),
    )
    await page.mouse.click(card.x + card.width / 2, card.y + card.height / 2)
    await paper
    await page.mouse.click(PHONE.width / 2, PHONE.height / 8)
  })
  note('tap to first fill', sum(toFill))
  note('longest task on the way', Math.max(...toFill))
  await page.waitForTimeout(SETTLED_MS)

  const { x, y, width, height } = await boxOf(page.locator('[role=img] canvas'))
  const filled = await workDuring(page, () => page.mouse.click(x + width / 2, y + height * 0.98))
  note('largest part filled', sum(filled.tasks))
  await page.getByRole('radio', { name: 'Marker' }).click()
  await page.waitForTimeout(SETTLED_MS)

  await page.mouse.move(x + width * 0.2, y + height * 0.3)
  note('press to ink', sum((await workDuring(page, () => page.mouse.down())).tasks))
  const { frames } = await workDuring(page, async () => {
    for (let move = 1; move <= MOVES; move += 1) {
      await page.mouse.move(x + width * (0.2 + 0.01 * move), y + height * (0.3 + 0.1 * Math.sin(move / 5)))
      await nextFrame(page)
    }
  })
  note('a frame while drawing', median(frames))
  await context.close()
}

/** @param {string} url @param {App['browser']} browser */
async function openPicker(url, browser) {
  const context = await newPhone(browser)
  const page = await context.newPage()
  await page.goto(url)
  await page.getByRole('button', { name: /^(Play|Coloring)/ }).click()
  await page
    .getByRole('main')
    .getByRole('button', { name: /^The hedgehog who/ })
    .last()
    .click()
  await page.getByRole('button', { name: 'Simple' }).waitFor()
  return { page, context }
}

/** @param {import('playwright').Locator} element */
async function boxOf(element) {
  await element.waitFor()
  const box = await element.boundingBox()
  if (!box) throw new Error('Nothing is there to be pressed.')
  return box
}

/** @param {Page} page */
const nextFrame = (page) =>
  page.evaluate(() => new Promise((done) => requestAnimationFrame(() => done(undefined))))

/** @param {number[]} values */
const sum = (values) => values.reduce((total, value) => total + value, 0)

/** @param {number[]} values */
const median = (values) => [...values].sort((one, other) => one - other)[values.length >> 1] ?? Number.NaN

/**
 * How long each task and each frame of the page takes while something is done: its own time on the processor, so that
 * other programs don't count.
 * @param {Page} page @param {() => Promise<unknown>} work
 */
async function workDuring(page, work) {
  const browser = page.context().browser()
  await browser?.startTracing(page, {
    categories: ['blink.user_timing', 'devtools.timeline', 'disabled-by-default-devtools.timeline'],
  })
  await page.evaluate(() => performance.mark('from'))
  await work()
  await nextFrame(page)
  await page.evaluate(() => performance.mark('to'))
  /** @type {{ traceEvents: TraceEvent[] }} */
  const { traceEvents } = JSON.parse(String(await browser?.stopTracing()))
  const from = traceEvents.find(({ name }) => name === 'from')
  const to = traceEvents.find(({ name }) => name === 'to')
  const events = traceEvents
    .filter(({ ph, pid, tid, ts }) => ph === 'X' && pid === from?.pid && tid === from.tid && ts > from.ts)
    .filter(({ ts }) => ts < (to?.ts ?? 0))
    .sort((one, other) => one.ts - other.ts)
  /** @type {number[]} */
  const tasks = []
  const frames = [0]
  for (const { name, tdur } of events) {
    if (name === 'Commit') frames.push(0)
    if (name !== 'RunTask') continue
    const ms = (tdur / 1000) * SLOWDOWN
    tasks.push(ms)
    frames[frames.length - 1] = (frames.at(-1) ?? 0) + ms
  }
  return { tasks, frames }
}

/** What a long evening leaves in memory, in MB. @param {App} app */
async function memoryOfEvening({ url, browser }) {
  const { page, context } = await openPicker(url, browser)
  await page.waitForTimeout(PREPARED_MS)
  const before = await largestProcess(browser)
  const dots = page.getByRole('button', { name: /^Picture \d/ })
  const count = await dots.count()
  for (let picture = 0; picture < PICTURES; picture += 1) {
    await dots.nth((picture + 1) % count).click()
    await page.waitForTimeout(SETTLED_MS)
  }
  await dots.first().click()
  await page.waitForTimeout(SETTLED_MS)
  await page.getByRole('button', { name: 'Simple' }).click()
  const { x, y, width, height } = await boxOf(page.locator('[role=img] canvas'))
  for (let turn = 0; turn < FILLS; turn += 1) {
    await page
      .getByRole('radio', { name: /^#/ })
      .nth(turn % 8)
      .click()
    await page.mouse.click(x + width * (0.1 + 0.8 * ((turn * 0.37) % 1)), y + height * ((turn * 0.61) % 1))
  }
  await page.waitForTimeout(SETTLED_MS)
  const grown = (await largestProcess(browser)) - before
  await context.close()
  return Math.round(grown)
}

/** The resident memory of the process that draws the page, in MB. @param {App['browser']} browser */
async function largestProcess(browser) {
  const session = await browser.newBrowserCDPSession()
  const { processInfo } = await session.send('SystemInfo.getProcessInfo')
  await session.detach()
  const renderers = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => String(id))
  const sizes = execFileSync('ps', ['-o', 'rss=', '-p', renderers.join(',')])
    .toString()
    .trim()
    .split(/\s+/)
  return Math.max(...sizes.map(Number)) / 1024
}
