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
export async function listenIn(context: BrowserContext) {
  await context.addInitScript(() => {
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
  })
}

export type MarkedWord = { line: number; word: number; ms: number }

/** Each word that gets marked within this time, and where the voice was on the frame that showed it. */
export const followWords = (page: Page, forMs: number): Promise<MarkedWord[]> =>
  page.evaluate(async (duration) => {
    const asked = performance.now()
    const at = (await window.reader.at()) * 1000
    const began = (asked + performance.now()) / 2 - at
    const seen: MarkedWord[] = []
    return new Promise((resolve) => {
      const look = () => {
        const ms = performance.now() - began
        const marked = document.querySelector('[data-segment] [style*="--pen"]')
        const segment = marked?.closest<HTMLElement>('[data-segment]')
        const words = [...(segment?.querySelectorAll('p > span') ?? [])]
        const line = Number(segment?.dataset.segment)
        const word = marked ? words.indexOf(marked) : -1
        const last = seen.at(-1)
        if (marked && (last?.line !== line || last.word !== word)) seen.push({ line, word, ms })
        if (ms < at + duration) requestAnimationFrame(look)
        else resolve(seen)
      }
      look()
    })
  }, forMs)
