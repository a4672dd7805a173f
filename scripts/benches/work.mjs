/** How much slower than this machine's the processor is that the numbers are worked out for. */
export const SLOWDOWN = 4

/** @typedef {import('playwright').Page} Page */
/** @typedef {{ name: string, ph: string, pid: number, tid: number, ts: number, dur: number, tdur: number }} TraceEvent */

/**
 * Presses a button and adds up what the page computes then. Its own time on the processor counts, not the clock, so
 * that other programs don't slow it.
 * @param {Page} page @param {string} name @param {number} lastingMs How long what follows is watched.
 * @param {string} [wanted] What has to be there before the picture counts; any change counts without it.
 */
export async function workAfter(page, name, lastingMs, wanted) {
  const browser = page.context().browser()
  await browser?.startTracing(page, {
    categories: ['blink.user_timing', 'disabled-by-default-devtools.timeline', 'devtools.timeline'],
  })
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
  /** @type {{ traceEvents: TraceEvent[] }} */
  const { traceEvents } = JSON.parse(String(await browser?.stopTracing()))
  const pressed = traceEvents.find((event) => event.name === 'pressed')
  const events = traceEvents.filter(
    ({ ph, pid, tid, ts, dur }) =>
      ph === 'X' && pid === pressed?.pid && tid === pressed.tid && ts + dur > pressed.ts,
  )
  const there = traceEvents.find((event) => event.name === 'there')?.ts ?? Number.NaN
  const shown = events.find((event) => event.name === 'Commit' && event.ts > there)?.ts ?? Number.NaN
  const tasks = events.filter((event) => event.name === 'RunTask')
  const msOf = (/** @type {TraceEvent} */ { tdur }) => (tdur / 1000) * SLOWDOWN
  return {
    tasks: tasks.map(msOf),
    untilShown: tasks.filter(({ ts }) => ts < shown).reduce((sum, task) => sum + msOf(task), 0),
  }
}
