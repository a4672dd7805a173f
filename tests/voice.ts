import type { BrowserContext, Page } from 'playwright'

/** What reads in this page: the phone's player, or the browser's own. */
type Reader = {
  /** Seconds. */
  at: () => Promise<number>
  jump: (seconds: number) => Promise<void>
  /** The browser pauses its sound by itself, as when a call comes in. */
  interrupt: () => void
}

declare global {
  interface Window {
    reader: Reader
  }
}

/** Lets a test hear where the narration is, and move it on. */
export const listenIn = (context: BrowserContext) => context.addInitScript(hearVoice)

/** The same, to be run in a page that is open already. */
export function hearVoice() {
  let sound: HTMLMediaElement | undefined
  const play = HTMLMediaElement.prototype.play
  HTMLMediaElement.prototype.play = function () {
    if (this instanceof HTMLAudioElement) sound = this
    return play.call(this)
  }
  type Player = { state(): Promise<{ at: number }>; seek(place: { at: number }): Promise<void> }
  const phone = () =>
    (window as { Capacitor?: { Plugins?: { StoryPlayer?: Player } } }).Capacitor?.Plugins?.StoryPlayer
  window.reader = {
    at: async () => sound?.currentTime ?? (await phone()?.state())?.at ?? 0,
    async jump(seconds) {
      if (sound) sound.currentTime = seconds
      else await phone()?.seek({ at: seconds })
    },
    interrupt: () => sound?.pause(),
  }
}

export type MarkedWord = {
  line: number
  word: number
  /** Where the voice was on the frame that showed the word. */
  ms: number
  /** How exactly this page can tell: two of its frames, and the time that the voice takes to answer. */
  marginMs: number
}

/** The next words that get marked, so many of them. */
export const followWords = (page: Pick<Page, 'evaluate'>, count: number): Promise<MarkedWord[]> =>
  page.evaluate(async (wanted) => {
    const seen: MarkedWord[] = []
    const answers: Promise<void>[] = []
    const hear = async (word: MarkedWord, shownAt: number, frameMs: number) => {
      const asked = performance.now()
      const at = (await window.reader.at()) * 1000
      const answerMs = performance.now() - asked
      word.ms = at - answerMs / 2 - (asked - shownAt)
      word.marginMs = 2 * frameMs + answerMs
    }
    return new Promise((resolve) => {
      let frameAt = performance.now()
      const look = () => {
        const now = performance.now()
        const frameMs = now - frameAt
        frameAt = now
        const marked = document.querySelector('[data-segment] [style*="--pen"]')
        const segment = marked?.closest<HTMLElement>('[data-segment]')
        const words = [...(segment?.querySelectorAll('p > span') ?? [])]
        const line = Number(segment?.dataset.segment)
        const word = marked ? words.indexOf(marked) : -1
        const last = seen.at(-1)
        if (marked && (last?.line !== line || last.word !== word)) {
          const next = { line, word, ms: 0, marginMs: 0 }
          seen.push(next)
          answers.push(hear(next, now, frameMs))
        }
        if (seen.length < wanted) requestAnimationFrame(look)
        else resolve(Promise.all(answers).then(() => seen))
      }
      look()
    })
  }, count)
