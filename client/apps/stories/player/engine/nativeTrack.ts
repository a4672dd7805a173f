import { inTime, inTurn, quietly } from '../../../../core/platform/jobs'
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

/** Every later wish waits for the player's answer, but not for one that never comes. */
const ANSWER_LIMIT_MS = 1_000
const answerOf = <Answer>(ask: () => Promise<Answer>) => inTime(quietly(ask), ANSWER_LIMIT_MS, undefined)

/** A voice that starts this near to where it was wished to be needs no jump. */
const NEAR_SECONDS = 1

/** After a jump the player may tell the old position for a while. */
const JUMP_SETTLES_MS = 1_500
const JUMP_LANDED_SECONDS = 0.6

/** What the player has still to be told; only the newest wish counts. */
type Wish = {
  /** Where to read, in seconds. */
  at?: number
  reads?: boolean
}

/** What the player has told of this narration. */
type Said = {
  state: PlaybackState
  /** When that was. */
  ms: number
  /** The position in the player's own words. */
  at: number
  /** The player holds the narration, and can pause it and move in it. */
  isHeld: boolean
}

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

  let wish: Wish = {}
  const said: Said = { state: IDLE, ms: performance.now(), at: 0, isHeld: false }
  let jumped: { to: number; ms: number } | undefined

  /** The player answers late, so it is asked for one thing after another. */
  const turn = inTurn()

  function want(next: Wish) {
    wish = { ...wish, ...next }
    if (next.at !== undefined) report({ at: next.at, ended: false })
    void turn(() => quietly(carryOut))
  }

  /** Each wish gets its turn, and the first turn carries out all that is wished by then. */
  async function carryOut() {
    if (!said.isHeld) await start()
    while (wish.at !== undefined && canTell()) await jump(wish.at)
    if (wish.reads === undefined || !canTell()) return
    // Only the player knows whether it reads by now: a jump from its end makes it go on by itself.
    const { playing } = (await answerOf(() => player.state())) ?? said.state
    const { at, reads } = wish
    if (at !== undefined || reads === undefined || !canTell()) return
    wish = {}
    if (reads !== playing) await answerOf(() => player.toggle())
  }

  const canTell = () => said.isHeld && !isClosed()

  async function jump(to: number) {
    await answerOf(() => player.seek({ at: to }))
    jumped = { to, ms: performance.now() }
    if (wish.at !== to) return
    wish = { ...wish, at: undefined }
    report({ at: to })
  }

  async function start() {
    const { at = 0, reads } = wish
    if (!reads || isClosed()) return
    report({ wait: true })
    try {
      await withRetry(() => request(at), closing.signal)
      said.isHeld = true
      if (isClosed()) return void quietly(() => player.stop())
      const isThere = wish.at === undefined || Math.abs(said.at - wish.at) <= NEAR_SECONDS
      wish = { at: isThere ? undefined : wish.at, reads: wish.reads ? undefined : wish.reads }
    } catch (error) {
      wish = {}
      if (!isClosed() && !isReplaced(error)) onError(error)
    } finally {
      report({ wait: false })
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

  function hear({ key: held, playing, at, len, ended, noise = null }: StoryPlayerState) {
    if (isClosed() || held !== key) return
    // The page was away when this story ended: it opens at its beginning, perhaps with the noise still there.
    if (ended && !said.isHeld) return report({ noise })
    said.isHeld = true
    said.at = at
    report({ playing, at: placeOf(at), len, ended: ended && wish.at === undefined, noise })
  }

  /** The position must not fall back while a jump is on its way, nor before the player has noticed it. */
  function placeOf(at: number) {
    if (wish.at !== undefined) return wish.at
    if (!jumped) return at
    const hasLanded = Math.abs(at - jumped.to) <= JUMP_LANDED_SECONDS
    if (!hasLanded && performance.now() - jumped.ms < JUMP_SETTLES_MS) return jumped.to
    jumped = undefined
    return at
  }

  function report(news: Partial<PlaybackState>) {
    if (isClosed()) return
    said.state = { ...said.state, ...news }
    said.ms = performance.now()
    onState(said.state)
  }

  const isHeard = () => said.isHeld || said.state.noise !== null

  const listening = quietly(() => player.addListener('state', hear))
  void quietly(() => player.rate({ rate: speed }))
  prefetchAudio(audioId, false, version)
  void quietly(async () => hear(await player.state()))
  report({})

  return {
    play: () => want({ reads: true }),
    pause: () => want({ reads: false }),
    from: (at) => want({ at, reads: true }),
    seek(at) {
      if (said.isHeld) want({ at })
    },
    rate(rate) {
      speed = rate
      void quietly(() => player.rate({ rate }))
    },
    hush() {
      if (isHeard()) void quietly(() => player.hush())
    },
    close() {
      closing.abort()
      void quietly(async () => (await listening)?.remove())
      if (isHeard()) void quietly(() => player.stop())
    },
    now() {
      const { playing, wait, at, len } = said.state
      if (!playing || wait || wish.at !== undefined) return at
      const now = at + ((performance.now() - said.ms) / 1000) * speed
      return len > 0 ? Math.min(now, len) : now
    },
  }
}
