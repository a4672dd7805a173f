// How soon after its moment each word is marked, over a whole story read aloud at every speed of the app.
import { openStory } from './story.mjs'

const STORY = 'Boom, said the tail'
const SPEEDS = [0.7, 0.8, 0.9, 1, 1.1, 1.2, 1.3]

/** @typedef {{ frame: number, at: number, line: number, word: number }} Sight What was marked on a display frame, and where the voice was. */

/** @param {{ url: string, browser: import('playwright').Browser }} app */
export default async function words(app) {
  console.log(`The marked word, over the whole of “${STORY}”:`)
  console.table(await Promise.all(SPEEDS.map((speed) => measure(app, speed))))
}

/** @param {{ url: string, browser: import('playwright').Browser }} app @param {number} speed */
async function measure(app, speed) {
  const { page, story, close } = await openStory(app, {
    title: STORY,
    storage: { 'stories.speed': String(speed) },
  })
  await page.evaluate(() => {
    const play = HTMLMediaElement.prototype.play
    HTMLMediaElement.prototype.play = function () {
      if (this instanceof HTMLAudioElement) Object.assign(window, { voice: this })
      return play.call(this)
    }
  })
  await page.getByRole('button', { name: 'Listen', exact: true }).click()
  const seen = await page.evaluate(watch)
  await close()
  return { speed, ...judge(seen, story.audio[0], speed) }
}

/**
 * Looks at the page after each display frame, until the story ends.
 * @returns {Promise<Sight[]>}
 */
function watch() {
  return new Promise((resolve) => {
    /** @type {Sight[]} */
    const seen = []
    const afterFrame = new MessageChannel()
    let frame = 0
    afterFrame.port1.onmessage = () => {
      const voice = /** @type {{ voice?: HTMLAudioElement }} */ (/** @type {unknown} */ (window)).voice
      if (voice?.ended) return resolve(seen)
      if (voice && !voice.paused) seen.push({ frame, at: voice.currentTime * 1000, ...marked() })
      requestAnimationFrame(next)
    }
    /** @param {number} time */
    const next = (time) => {
      frame = time
      afterFrame.port2.postMessage(0)
    }
    const marked = () => {
      const word = document.querySelector('[data-segment] [style*="--pen"]')
      const line = word?.closest('[data-segment]')
      return {
        line: Number(line?.getAttribute('data-segment') ?? -1),
        word: word ? [...(line?.querySelectorAll('p > span') ?? [])].indexOf(word) : -1,
      }
    }
    requestAnimationFrame(next)
  })
}

/**
 * Counts for each word the display frames that could have marked it and didn't.
 * @param {Sight[]} seen @param {{ marks: number[], words: number[][] }} track @param {number} speed
 */
function judge(seen, { marks, words }, speed) {
  const clock = steadyClock(seen, speed)
  const late = marks.flatMap((mark, line) =>
    (words[line] ?? []).map((offset, word) => {
      const due = clock(mark + offset)
      const first = seen.findIndex((sight) => sight.frame >= due)
      const shown = seen.findIndex(
        (sight) => sight.line > line || (sight.line === line && sight.word >= word),
      )
      return { frames: shown - first, ms: (seen[shown]?.frame ?? Number.NaN) - due }
    }),
  )
  const ms = late.map((word) => word.ms).sort((one, other) => one - other)
  return {
    words: late.length,
    'median ms': Math.round(ms[Math.floor(ms.length / 2)] ?? Number.NaN),
    'latest ms': Math.round(ms.at(-1) ?? Number.NaN),
    'more than a frame late': late.filter(({ frames }) => frames > 1).length,
    'more than a frame early': late.filter(({ frames }) => frames < -1).length,
  }
}

/**
 * When the voice reaches a place, in the time of the display frames. A browser tells the place in steps, so each time
 * is taken from the middle of what the seconds around it say.
 * @param {Sight[]} seen @param {number} speed
 */
function steadyClock(seen, speed) {
  const NEAR_MS = 1500
  return (/** @type {number} */ place) => {
    const starts = seen
      .filter(({ at }) => Math.abs(at - place) < NEAR_MS)
      .map(({ frame, at }) => frame + (place - at) / speed)
      .sort((one, other) => one - other)
    return starts[Math.floor(starts.length / 2)] ?? Number.NaN
  }
}
