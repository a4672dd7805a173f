// How much work it is to open a long story and to turn its pages, for a processor several times slower than this one.
import { openStory } from './story.mjs'

const STORY = 'Boom, said the tail'
const WORDS = 5000
const SLOWDOWN = 4
const TURNS = 12
/** A turn with all that follows it. */
const TURN_MS = 800
/** Until a long text is laid out to its end. */
const SETTLED_MS = 2500
const FRAME_MS = 1000 / 60

/** @typedef {import('playwright').Page} Page */
/** @typedef {{ name: string, ph: string, pid: number, tid: number, ts: number, dur: number, tdur: number }} TraceEvent */

/** @param {{ url: string, browser: import('playwright').Browser }} app */
export default async function pages(app) {
  const { page, story, close } = await openStory(app, { title: STORY, edit: lengthen })
  await page.waitForTimeout(SETTLED_MS)
  const opening = await workAfter(page, 'Read')
  await page.waitForTimeout(SETTLED_MS)
  const turns = []
  for (let turn = 0; turn < TURNS; turn += 1)
    turns.push(Math.max(...(await workAfter(page, 'Next page')).tasks))
  const place = await page.getByRole('slider').first().getAttribute('aria-valuetext')
  await close()

  turns.sort((one, other) => one - other)
  const words = story.segments.flatMap((/** @type {{ text: string }} */ { text }) => text.split(/\s+/)).length
  console.log(`A story of ${words} words (${place}), on a processor ${SLOWDOWN} times slower:`)
  console.table({
    'work until the first page is there, ms': Math.round(opening.untilShown),
    'longest task of a turn, ms (median of the turns)': Math.round(turns[TURNS >> 1] ?? Number.NaN),
    'longest task of all turns, ms': Math.round(turns.at(-1) ?? Number.NaN),
    'turns with a task longer than a display frame': turns.filter((longest) => longest > FRAME_MS).length,
  })
}

/**
 * The same story over and over, its last scene without an end.
 * @param {{ segments: { text: string }[], audio: { ms: number, marks: number[], words: number[][] }[] }} story
 */
function lengthen({ audio, ...story }) {
  const words = story.segments.flatMap(({ text }) => text.split(/\s+/)).length
  const rounds = Array.from({ length: Math.ceil(WORDS / words) }, (_, round) => round)
  const longer = (/** @type {(typeof audio)[number]} */ track) => ({
    ...track,
    ms: track.ms * rounds.length,
    marks: rounds.flatMap((round) => track.marks.map((mark) => mark + round * track.ms)),
    words: rounds.flatMap(() => track.words),
  })
  return { ...story, segments: rounds.flatMap(() => story.segments), audio: audio.map(longer) }
}

/**
 * Presses a button and adds up what the page computes then. Its own time on the processor counts, not the clock, so
 * that other programs don't slow it.
 * @param {Page} page @param {string} name
 */
async function workAfter(page, name) {
  const browser = page.context().browser()
  await browser?.startTracing(page, {
    categories: ['blink.user_timing', 'disabled-by-default-devtools.timeline', 'devtools.timeline'],
  })
  await page.getByRole('button', { name, exact: true }).evaluate((button) => {
    performance.mark('pressed')
    button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  })
  await page.waitForTimeout(TURN_MS)
  /** @type {{ traceEvents: TraceEvent[] }} */
  const { traceEvents } = JSON.parse(String(await browser?.stopTracing()))
  const pressed = traceEvents.find((event) => event.name === 'pressed')
  const events = traceEvents.filter(
    ({ ph, pid, tid, ts, dur }) =>
      ph === 'X' && pid === pressed?.pid && tid === pressed.tid && ts + dur > pressed.ts,
  )
  const shown = events.find((event) => event.name === 'Commit')?.ts ?? Number.NaN
  const tasks = events.filter((event) => event.name === 'RunTask')
  const msOf = (/** @type {TraceEvent} */ { tdur }) => (tdur / 1000) * SLOWDOWN
  return {
    tasks: tasks.map(msOf),
    untilShown: tasks.filter(({ ts }) => ts < shown).reduce((sum, task) => sum + msOf(task), 0),
  }
}
