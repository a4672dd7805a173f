/*
 * Imitates the native player together with the delay of its bridge. Commands change a small
 * clock-driven state after the way there, and their promises resolve after the way back. Reports
 * travel on their own, on a command, at the end and at a steady beat while playing. Because the
 * beat and the watch for the end are intervals that are not cleared, the test has to own the
 * timers.
 */
import type { StoryPlayerPlugin, StoryPlayerState } from '../../../../core/platform/native/storyPlayer'

/** What the bridge to the phone takes in each direction. */
const WAY_MS = 30
const REPORT_EVERY_MS = 240

/** For tests: a phone's player that hears, answers and reports late, as a real one does. It needs the test's timers. */
export function latePlayer(length: number) {
  let listener: (state: StoryPlayerState) => void = () => {}
  let key = ''
  let from = 0
  let since: number | undefined
  let ended = false

  // While since is undefined the place stands still. Started at 10, it is 13 three seconds later,
  // and it stops at length.
  const at = () => Math.min(length, from + (since === undefined ? 0 : (Date.now() - since) / 1000))
  const state = () => ({ key, playing: since !== undefined, at: at(), len: length, ended })
  // The state is taken now and heard 30 ms later, so a listener learns what is already past.
  const report = () => void setTimeout(listener, WAY_MS, state())
  const go = (place: number) => {
    from = place
    since = Date.now()
    ended = false
  }
  const hold = () => {
    from = at()
    since = undefined
  }
  setInterval(() => {
    if (since === undefined || at() < length) return
    // Holding keeps the place at length and clears since, so the end is reported once.
    hold()
    ended = true
    report()
  }, 1)
  setInterval(() => since !== undefined && report(), REPORT_EVERY_MS)

  const way = () => new Promise((resolve) => setTimeout(resolve, WAY_MS))
  // Acts 30 ms after the call and answers after 60. A report sent by the act has its timer set
  // before that of the answer, so it is heard first.
  async function late<Answer>(act: () => Answer) {
    await way()
    const answer = act()
    await way()
    return answer
  }
  const nothing = () => late(() => {})
  const player: StoryPlayerPlugin = {
    play: (options) =>
      late(() => {
        key = options.key
        go(options.from ?? 0)
        report()
      }),
    toggle: () =>
      late(() => {
        // After the end it begins again from 0, otherwise from where it was held.
        if (since === undefined) go(ended ? 0 : from)
        else hold()
        report()
      }),
    seek: (options) =>
      late(() => {
        // A jump after the end makes it play by itself, while a jump during a pause only moves the
        // place.
        if (ended || since !== undefined) go(options.at)
        else from = options.at
        report()
      }),
    state: () => late(state),
    rate: nothing,
    hush: nothing,
    stop: nothing,
    prefetch: nothing,
    save: nothing,
    drop: nothing,
    turn: nothing,
    pin: nothing,
    light: nothing,
    async addListener(_event, heard) {
      listener = heard
      return { remove: async () => {} }
    },
  }
  return { player, state }
}
