/*
 * Sends the reading report how far the voice is and how many seconds were listened to. A change of
 * the store starts or stops one interval, whose ticks are what is counted. The timer variable
 * doubles as the sign that listening is under way, so repeated changes while playing start no
 * second interval.
 */
import { firstActionEvent } from '../../../core/reports/usage'
import type { ReadingReport } from '../content/reports'
import { isBookStory } from './casting'
import type { PlayerStore } from './state'

const REPORT_EVERY_MS = 1_000

/** Tells the reading report how long, and how far, a family listens. Answers how to stop. */
export function reportListening(state: PlayerStore, report: ReadingReport): () => void {
  // Lives outside start and stop, so a pause keeps the sum and the next stretch adds to it.
  let listenedSec = 0
  let timer: ReturnType<typeof setInterval> | undefined

  function tell() {
    const { story, playback, span } = state.get()
    if (!story || !playback) return
    if (!isBookStory(story)) return report.progress({ listenedSec })
    const pct = playback.len > 0 ? Math.round((playback.at / playback.len) * 100) : 0
    report.progress({ mode: 'audio', line: span.line, pct, listenedSec })
  }

  function start() {
    firstActionEvent('listen')
    tell()
    timer = setInterval(() => {
      listenedSec += 1
      tell()
    }, REPORT_EVERY_MS)
  }

  function stop() {
    clearInterval(timer)
    timer = undefined
  }

  const ignore = state.on(() => {
    const isPlaying = Boolean(state.get().playback?.playing)
    if (isPlaying && timer === undefined) start()
    if (!isPlaying && timer !== undefined) stop()
  })
  return () => {
    ignore()
    stop()
  }
}
