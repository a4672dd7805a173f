import { quietly } from '../../../../core/platform/jobs'
import {
  type StoryPlayerPlugin,
  type StoryPlayerState,
  storyPlayer,
} from '../../../../core/platform/native/storyPlayer'
import { getToken } from '../../../../core/session/token'
import { translate } from '../../../../core/text/catalogue'
import { withRetry } from '../../content/retry'
import {
  audioKey,
  isReplaced,
  prefetchAudio,
  trackError,
  withMediaFailover,
} from '../../media/narrationFiles'
import { isAfterStoryNoiseOn, readSpeed } from './settings'
import { IDLE, type PlaybackState, type TrackHandle, type TrackOptions } from './track'

const AFTER_STORY_NOISE = { level: 0.3, minutes: 30, fade: 10 }

/** The player has reached a jump's target when it is this near. */
const NEAR_SECONDS = 1

/** Plays a narration through the native player, which goes on when the screen is off. */
export function openNativeTrack(
  options: TrackOptions,
  player: StoryPlayerPlugin = storyPlayer(),
): TrackHandle {
  const { audioId, title, version, isPlay = false, onState, onError } = options
  const introMs = Math.max(0, options.introMs ?? 0)
  const key = audioKey(audioId, version)
  const closing = new AbortController()
  const isClosed = () => closing.signal.aborted
  let speed = isPlay ? 1 : readSpeed()
  let isStarted = false
  let starting: Promise<void> | undefined
  let last: PlaybackState = IDLE
  let lastAtMs = performance.now()
  /** Where a jump is on its way to: the position must not fall back meanwhile. */
  let target: number | undefined
  let reportedAt = 0

  function report(state: PlaybackState) {
    last = state
    lastAtMs = performance.now()
    onState(state)
  }

  function hear(event: StoryPlayerState) {
    if (isClosed() || event.key !== key) return
    isStarted = true
    reportedAt = event.at
    report({
      playing: event.playing,
      at: target ?? event.at,
      len: event.len,
      ended: event.ended,
      wait: starting !== undefined,
      noise: event.noise ?? null,
    })
  }

  function start(at = 0): Promise<void> | undefined {
    if (starting) return starting
    if (isClosed()) return undefined
    starting = run(at)
    report({ ...last, wait: true })
    return starting
  }

  async function run(at: number) {
    try {
      await withRetry(() => request(at), closing.signal)
      isStarted = true
      if (isClosed()) await quietly(() => player.stop())
    } catch (error) {
      if (!isClosed() && !isReplaced(error)) onError(error)
    } finally {
      starting = undefined
      if (!isClosed()) report({ ...last, wait: false })
    }
  }

  async function request(at: number) {
    try {
      await withMediaFailover(audioId, (url) =>
        player.play({
          key,
          url,
          token: getToken() ?? null,
          title,
          soft: !isPlay && introMs === 0,
          introMs,
          ...(at > 0 && { from: at }),
          noise: wantsNoise() ? { ...AFTER_STORY_NOISE, title: translate('snd.white') } : null,
        }),
      )
    } catch (error) {
      throw isReplaced(error) ? error : trackError(error)
    }
  }

  const wantsNoise = () => !isPlay && isAfterStoryNoiseOn() && !options.isNextPlanned?.()

  async function from(at: number) {
    if (isStarted && !starting) return jump(at)
    const isJumping = target !== undefined
    target = at
    const started = start(at)
    // An earlier jump goes to the newest target itself.
    if (isJumping || !started) return
    await started
    const isFar = Math.abs(reportedAt - target) > NEAR_SECONDS
    if (isStarted && !isClosed() && isFar) await seek(target)
    target = undefined
  }

  async function jump(at: number) {
    // After the end, a jump alone plays on from there.
    const hasEnded = last.ended
    await player.seek({ at })
    if (isClosed()) return
    report({ ...last, at })
    if (!hasEnded && !last.playing) await player.toggle()
  }

  const seek = (at: number) => quietly(() => player.seek({ at }))
  const toggle = () => quietly(() => player.toggle())

  const listening = quietly(() => player.addListener('state', hear))
  void quietly(() => player.rate({ rate: speed }))
  prefetchAudio(audioId, false, version)
  void quietly(async () => hear(await player.state()))
  report(last)

  return {
    toggle: () => void (isStarted ? toggle() : start()),
    play() {
      if (!isStarted) start()
      else if (!last.playing) void toggle()
    },
    from: (at) => void quietly(() => from(at)),
    seek(at) {
      if (isStarted) void seek(at)
    },
    rate(rate) {
      speed = rate
      void quietly(() => player.rate({ rate }))
    },
    hush() {
      if (isStarted) void quietly(() => player.hush())
    },
    close() {
      closing.abort()
      void quietly(async () => (await listening)?.remove())
      if (isStarted) void quietly(() => player.stop())
    },
    now() {
      if (!last.playing || last.wait) return last.at
      const at = last.at + ((performance.now() - lastAtMs) / 1000) * speed
      return last.len > 0 ? Math.min(at, last.len) : at
    },
  }
}
