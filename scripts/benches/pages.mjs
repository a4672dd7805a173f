// How much work it is to open a long story and to turn its pages, for a processor several times slower than this one.
import { openStory } from './story.mjs'
import { SLOWDOWN, workAfter } from './work.mjs'

const STORY = 'Boom, said the tail'
const WORDS = 5000
const TURNS = 12
/** A turn with all that follows it. */
const TURN_MS = 800
/** Until a long text is laid out to its end. */
const SETTLED_MS = 2500
const FRAME_MS = 1000 / 60

/** @param {{ url: string, browser: import('playwright').Browser }} app */
export default async function pages(app) {
  const { page, story, close } = await openStory(app, { title: STORY, edit: lengthen })
  await page.waitForTimeout(SETTLED_MS)
  const opening = await workAfter(page, 'Read', TURN_MS, '[data-segment]')
  await page.waitForTimeout(SETTLED_MS)
  const turns = []
  for (let turn = 0; turn < TURNS; turn += 1)
    turns.push(Math.max(...(await workAfter(page, 'Next page', TURN_MS)).tasks))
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
