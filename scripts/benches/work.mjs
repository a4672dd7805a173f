/** How much slower than this machine's the processor is that the numbers are worked out for. */
export const SLOWDOWN = 4

/** @typedef {import('playwright').Page} Page */
/** @typedef {{ name: string, ph: string, pid: number, tid: number, ts: number, dur: number, tdur: number, args?: { data?: { type?: string } } }} TraceEvent */

/**
 * Presses a button and adds up what the page computes then. Its own time on the processor counts, not the clock, so
 * that other programs don't slow it.
 * @param {Page} page @param {string} name @param {number} lastingMs How long what follows is watched.
 * @param {string} [wanted] What has to be there before the picture counts; any change counts without it.
 */
export async function workAfter(page, name, lastingMs, wanted) {
  const endTrace = await startTrace(page)
  await page
    .getByRole('button', { name, exact: true })
    .last()
    .evaluate((button, selector) => {
      const look = () => {
        if (selector && !document.querySelector(selector)) return
        performance.mark('there')
        changes.disconnect()
      }
      const changes = new MutationObserver(look)
      changes.observe(document, { subtree: true, childList: true, attributes: true })
      performance.mark('pressed')
      button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
    }, wanted)
  await page.waitForTimeout(lastingMs)
  const traceEvents = await endTrace()
  const pressed = traceEvents.find((event) => event.name === 'pressed')
  const events = traceEvents.filter(
    ({ ph, pid, tid, ts, dur }) =>
      ph === 'X' && pid === pressed?.pid && tid === pressed.tid && ts + dur > pressed.ts,
  )
  const there = traceEvents.find((event) => event.name === 'there')?.ts ?? Number.NaN
  const shown = events.find((event) => event.name === 'Commit' && event.ts > there)?.ts ?? Number.NaN
  const tasks = events.filter((event) => event.name === 'RunTask')
  return {
    tasks: tasks.map(msOf),
    untilShown: tasks.filter(({ ts }) => ts < shown).reduce((sum, task) => sum + msOf(task), 0),
  }
}

/**
 * How long the page is held by each step of a job.
 * @param {Page} page @param {() => Promise<unknown>} job
 */
export async function tasksOf(page, job) {
  const endTrace = await startTrace(page)
  await page.evaluate(() => performance.mark('begun'))
  await job()
  const events = await endTrace()
  const begun = events.find(({ name }) => name === 'begun')
  return events
    .filter(
      ({ name, ph, pid, tid }) => name === 'RunTask' && ph === 'X' && pid === begun?.pid && tid === begun.tid,
    )
    .filter(({ ts }) => ts > (begun?.ts ?? 0))
    .map(msOf)
}

/**
 * How long the page is busy with each movement of a finger, from the event to the drawing.
 * @param {Page} page @param {() => Promise<unknown>} moveFinger
 */
export async function workOfMoves(page, moveFinger) {
  const endTrace = await startTrace(page)
  await moveFinger()
  const events = await endTrace()
  const moves = events.filter(
    ({ name, args }) => name === 'EventDispatch' && args?.data?.type === 'pointermove',
  )
  return events
    .filter(({ name, ph }) => name === 'RunTask' && ph === 'X')
    .filter((task) =>
      moves.some(
        ({ tid, pid, ts }) =>
          tid === task.tid && pid === task.pid && ts >= task.ts && ts < task.ts + task.dur,
      ),
    )
    .map(msOf)
}

const msOf = (/** @type {TraceEvent} */ { tdur }) => (tdur / 1000) * SLOWDOWN

/** @param {Page} page @returns {Promise<() => Promise<TraceEvent[]>>} */
async function startTrace(page) {
  const browser = page.context().browser()
  await browser?.startTracing(page, {
    categories: ['blink.user_timing', 'disabled-by-default-devtools.timeline', 'devtools.timeline'],
  })
  return async () => JSON.parse(String(await browser?.stopTracing())).traceEvents
}
