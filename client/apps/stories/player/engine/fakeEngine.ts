/*
 * Stands in for openTrack in tests, without any sound. The position is worked out from the clock
 * whenever it is asked for, and each command settles it into a new state and reports that at once.
 * The list of opened ids lets a test see which narrations were asked for.
 */
import type { PlaybackState, TrackHandle, TrackOptions } from './track'

/** For tests: narrations of twelve seconds that play in the test's time, like files that are there already. */
export function fakeEngine() {
  const opened: string[] = []
  function open({ audioId, onState }: TrackOptions): TrackHandle {
    opened.push(audioId)
    let state: PlaybackState = { playing: false, at: 0, len: 0, ended: false, wait: false, noise: null }
    let since = Date.now()
    let speed = 1
    const now = () => state.at + (state.playing ? ((Date.now() - since) / 1000) * speed : 0)
    const report = (patch: Partial<PlaybackState>) => {
      // The position is settled before since moves on, and a place given in the patch wins over
      // it.
      state = { ...state, at: now(), len: 12, ...patch }
      since = Date.now()
      onState(state)
    }
    onState(state)
    return {
      play: () => report({ playing: true }),
      pause: () => report({ playing: false }),
      from: (at) => report({ at, playing: true }),
      seek: (at) => report({ at }),
      rate: (rate) => {
        // Settles the time played so far at the old speed; otherwise the new one would count for
        // it too.
        report({})
        speed = rate
      },
      hush() {},
      close() {},
      now,
    }
  }
  return { open, opened }
}
