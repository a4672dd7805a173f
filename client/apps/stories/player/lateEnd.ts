import { SECOND_MS } from '../../../core/platform/spans'
import type { PlaybackState } from './engine/track'
import { change, isBookStory, lengthOf, type PlayerStore } from './state'

const BEAT_MS = 5 * SECOND_MS
/** After a silence this long the page has slept, and for as long it hears of what it has missed. */
const SLEPT_MS = 10 * SECOND_MS

/**
 * With a dark screen the phone reads on while the page sleeps: it may hear of the end when somebody picks the phone up
 * an hour later. Notes when such a story really ended. Answers how to stop.
 */
export function noticeLateEnd(state: PlayerStore): () => void {
  let awakeAt = Date.now()
  let wokeAt = 0
  let dueAt = 0
  let last: PlaybackState | undefined

  /** Whether the page still hears of what it has slept through. */
  function isCatchingUp(now: number): boolean {
    if (now - awakeAt > SLEPT_MS) wokeAt = now
    awakeAt = now
    return now - wokeAt < SLEPT_MS
  }

  const timer = setInterval(() => isCatchingUp(Date.now()), BEAT_MS)
  const ignore = state.on(() => {
    const { story, playback, speed } = state.get()
    const now = Date.now()
    const isLate = isCatchingUp(now)
    if (playback === last) return
    const hadEnded = Boolean(last?.ended)
    last = playback
    const ended = Boolean(playback?.ended)
    if (!isLate && !ended) {
      const rate = story && isBookStory(story) ? speed : 1
      const left = playback?.playing ? lengthOf(state.get()) - playback.at : 0
      dueAt = now + (left * SECOND_MS) / rate
    }
    if (ended === hadEnded) return
    change(state, { endedUnheardAt: ended && isLate && now - dueAt > SLEPT_MS ? dueAt : undefined })
  })
  return () => {
    clearInterval(timer)
    ignore()
  }
}
