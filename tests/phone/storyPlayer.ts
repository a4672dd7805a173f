/*
 * Plays narrations by the clock alone: a file is fetched to learn its length, and the place in it
 * is worked out from the time that has passed. All methods act on one shared narration. A timer
 * sends its state to the page while it runs, notices the end and then stops itself.
 */
import { type Emit, type Plugin, Refusal } from './plugin'

const REPORT_EVERY_MS = 250

type Narration = {
  key: string
  length: number
  from: number
  /**
   * When the running stretch began, in milliseconds; null while the narration is paused or over.
   * `from` is the place in seconds where that stretch began.
   */
  since: number | null
  noise: Noise
}
type Noise = { minutes: number } | null

/** The native story player: real files from the service, real time, no sound. */
export function storyPlayer(emit: Emit) {
  let now: Narration | null = null
  /** Holds for every narration that follows. */
  let rate = 1
  /** The narration that was asked for last; it may still be on its way. */
  let newest = ''
  let noiseEnds: number | undefined
  let ticking: ReturnType<typeof setInterval> | undefined
  const kept = new Map<string, number>()

  // Begun at second 10, four seconds ago, at rate 1.5, it is at 10 + 4 × 1.5 = 16, but no further
  // than the length.
  const position = () => {
    if (!now) return 0
    const played = now.since === null ? 0 : ((Date.now() - now.since) / 1000) * rate
    return Math.min(now.length, now.from + played)
  }
  const state = () => ({
    key: now?.key ?? '',
    playing: now?.since != null && position() < now.length,
    at: position(),
    len: now?.length ?? 0,
    ended: now !== null && position() >= now.length,
    ...(noiseEnds ? { noise: noiseEnds } : {}),
  })
  const report = () => emit('StoryPlayer', 'state', state())
  const tick = () => {
    if (now && position() >= now.length && now.since !== null) {
      // The end is settled before the report, so the page hears of the noise in the same message.
      // The timer stops only after that last report.
      now.from = now.length
      now.since = null
      if (now.noise) noiseEnds = Date.now() + now.noise.minutes * 60_000
    }
    report()
    if (!now || now.since === null) stopTicking()
  }
  const startTicking = () => {
    ticking ??= setInterval(tick, REPORT_EVERY_MS)
    ticking.unref?.()
  }
  const stopTicking = () => {
    clearInterval(ticking)
    ticking = undefined
  }
  const hold = () => {
    if (!now) return
    // Must come before `since` is cleared, for the place counts the time played only while `since`
    // is set.
    now.from = position()
    now.since = null
  }
  const go = () => {
    if (!now) return
    if (now.from >= now.length) now.from = 0
    now.since = Date.now()
    startTicking()
  }

  const methods: Plugin = {
    async play({ key, url, token, from, noise }) {
      const wanted = String(key)
      newest = wanted
      const length = kept.get(wanted) ?? (await fetchLength(String(url), String(token ?? '')))
      // Another narration may have been asked for while this length was on its way; the late one
      // gives up instead of replacing it.
      if (newest !== wanted) throw new Refusal('replaced')
      noiseEnds = undefined
      now = {
        key: wanted,
        length,
        from: Number(from ?? 0),
        since: null,
        noise: (noise as Noise) ?? null,
      }
      go()
      report()
    },
    toggle() {
      if (now?.since == null) go()
      else hold()
      report()
    },
    seek({ at }) {
      if (!now) return
      // Asked before the place changes: a narration that was over starts again after a seek, a
      // paused one stays paused.
      const hasEnded = position() >= now.length
      now.from = Number(at)
      if (hasEnded) go()
      else if (now.since !== null) now.since = Date.now()
      report()
    },
    rate(options) {
      const isPlaying = now?.since != null
      // Fixes what was played at the old rate; otherwise the new rate would count for the past
      // stretch too.
      hold()
      rate = Number(options.rate)
      if (now && isPlaying) now.since = Date.now()
    },
    hush() {
      noiseEnds = undefined
      report()
    },
    stop() {
      stopTicking()
      now = null
      noiseEnds = undefined
    },
    state,
    async prefetch({ key, url, token }) {
      kept.set(String(key), await fetchLength(String(url), String(token ?? '')))
    },
    async save({ key, url, token }) {
      kept.set(String(key), await fetchLength(String(url), String(token ?? '')))
    },
    drop({ key }) {
      kept.delete(String(key))
    },
    turn() {},
    pin() {},
    light() {},
  }
  return {
    methods,
    /** A call comes in, or the headphones are pulled: the system pauses the sound. */
    interrupt() {
      hold()
      report()
    },
    /** The story is heard to its end, with or without a page. */
    finish() {
      if (!now) return
      now.from = now.length
      tick()
    },
    isReading: () => state().playing,
  }
}

async function fetchLength(url: string, token: string) {
  const answer = await fetch(url, { headers: token ? { Authorization: `Bearer ${token}` } : {} })
  if (!answer.ok) throw new Refusal(`http-${answer.status}`)
  return lengthOf(Buffer.from(await answer.arrayBuffer()))
}

/** The length in seconds, from the header of the file. */
function lengthOf(file: Buffer) {
  // A WAV header has the size of the sound at byte 40 and the bytes per second at 28: 96000 /
  // 48000 is 2 seconds.
  if (file.toString('latin1', 0, 4) === 'RIFF') return file.readUInt32LE(40) / file.readUInt32LE(28)
  const header = file.indexOf('mvhd')
  if (header < 0) throw new Refusal('not ready')
  // Version 1 of this MP4 box has 64-bit times, which push the timescale 8 bytes further and widen
  // the duration.
  const isLong = file[header + 4] === 1
  const timescale = file.readUInt32BE(header + (isLong ? 24 : 16))
  const duration = isLong ? Number(file.readBigUInt64BE(header + 28)) : file.readUInt32BE(header + 20)
  return duration / timescale
}
