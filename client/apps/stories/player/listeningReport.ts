import { firstActionEvent } from '../../../core/reports/usage'
import type { ReadingReport } from '../content/reports'
import { isBookStory, type PlayerStore } from './state'

const REPORT_EVERY_MS = 1_000

/** Tells the reading report how long, and how far, a family listens. Answers how to stop. */
export function reportListening(state: PlayerStore, report: ReadingReport): () => void {
  let heardMs = 0
  let last: { at: number; ms: number } | undefined
  let timer: ReturnType<typeof setInterval> | undefined

  /** Goes by the voice, since a phone with a dark screen reads on while the page and its timers sleep. */
  function count() {
    const { story, playback, speed } = state.get()
    if (!story || !playback || (playback.playing && playback.at === last?.at)) return
    const ms = Date.now()
    if (last) {
      const readMs = ((playback.at - last.at) * 1_000) / (isBookStory(story) ? speed : 1)
      // A jump took no time.
      heardMs += Math.max(0, Math.min(readMs, ms - last.ms))
    }
    last = playback.playing ? { at: playback.at, ms } : undefined
  }

  function tell() {
    const { story, playback, span } = state.get()
    if (!story || !playback) return
    const listenedSec = Math.round(heardMs / 1_000)
    if (!isBookStory(story)) return report.progress({ listenedSec })
    const pct = playback.len > 0 ? Math.round((playback.at / playback.len) * 100) : 0
    report.progress({ mode: 'audio', line: span.line, pct, listenedSec })
  }

  function start() {
    firstActionEvent('listen')
    tell()
    timer = setInterval(tell, REPORT_EVERY_MS)
  }

  function stop() {
    if (timer === undefined) return
    clearInterval(timer)
    timer = undefined
    tell()
  }

  const ignore = state.on(() => {
    count()
    const isPlaying = Boolean(state.get().playback?.playing)
    if (isPlaying && timer === undefined) start()
    if (!isPlaying) stop()
  })
  return () => {
    ignore()
    stop()
  }
}
