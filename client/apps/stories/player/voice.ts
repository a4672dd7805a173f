/** The voice of the open story: plays the chosen narration and knows where in the text it is. */

import { saveSpeed } from './engine/settings'
import { partAt, pointAt, spanAt } from './engine/timing'
import type { PlaybackState, TrackHandle, TrackOptions } from './engine/track'
import { change, isBookStory, lengthOf, marksOf, NOWHERE, type PlayerStore } from './state'

/** A single line ends this long before the next one begins, so that nothing of it is heard. */
const LINE_GAP_SECONDS = 0.08
const STORY_GAP_SECONDS = 0.05

/** How often the place within a line is told, however seldom the player reports. */
const TELL_EVERY_MS = 250

export type VoicePorts = {
  /** Another story will follow this one by itself. */
  isNextPlanned: () => boolean
  onError: (error: unknown) => void
  open: (options: TrackOptions) => TrackHandle
}

/** What is wished of the voice, beyond what it does already. */
type Wish = {
  /** To read, as soon as the narration can. */
  toRead?: boolean
  /** To go on in another narration where this one was left. */
  place?: { line: number; part: number; left?: TrackHandle }
  /** To say a single line. It stays wished for until something else is, so that its end is not the story's. */
  only?: SingleLine
}

type SingleLine = {
  line: number
  /** Where it stops, in seconds; the last line runs to its end while the length is not known. */
  end?: number
  isLast: boolean
  isSaid?: boolean
}

export function createVoice(state: PlayerStore, { isNextPlanned, onError, open }: VoicePorts) {
  let handle: TrackHandle | undefined
  let openKey = ''
  const wish: Wish = {}
  let stopTimer: ReturnType<typeof setTimeout> | undefined
  let lineTimer: ReturnType<typeof setTimeout> | undefined

  const isPlaying = () => Boolean(state.get().playback?.playing)

  function rate() {
    const { story, speed } = state.get()
    return story && !isBookStory(story) ? 1 : speed
  }

  /** Opens the narration that is chosen now. The same narration keeps playing, whatever else of the story changed. */
  function follow() {
    const { story, track } = state.get()
    const key =
      story && track?.status === 'ready' ? JSON.stringify([track.id, track.v, story.title, story.format]) : ''
    if (key === openKey) return
    close()
    openKey = key
    if (!key || !story || !track) return
    handle = open({
      audioId: track.id,
      title: story.title,
      version: track.v,
      isPlay: !isBookStory(story),
      introMs: track.introMs,
      isNextPlanned,
      onState: (playback) => openKey === key && hear(playback),
      onError: (error) => openKey === key && onError(error),
    })
    goOn()
  }

  function hear(playback: PlaybackState) {
    const isStart = playback.playing && !isPlaying()
    // A voice that reads after all gives the lie to whatever kept it from reading.
    if (isStart) change(state, { note: undefined })
    // Someone has pressed "play" on the locked phone.
    if (isStart && wish.only?.isSaid) wish.only = undefined
    const { only } = wish
    if (only && playback.ended) {
      only.isSaid = true
      if (playback.noise) handle?.hush()
    }
    tell({ ...playback, ended: playback.ended && !only })
    watchStop()
    goOn()
  }

  /** Tells where the voice is now, and again as soon as the next line begins. */
  function tell(playback = state.get().playback) {
    clearTimeout(lineTimer)
    const marks = marksOf(state.get().track)
    const at = handle?.now() ?? playback?.at ?? 0
    const span = spanAt(marks, at, playback?.len ?? 0)
    // A line that was said counts as a single one until the player has paused: nothing may read along meanwhile.
    change(state, { playback, span, isPartial: Boolean(playback?.playing && wish.only) })
    if (!marks || !playback?.playing || playback.wait) return
    const next = marks[span.line + 1] ?? Number.POSITIVE_INFINITY
    lineTimer = setTimeout(tell, Math.max(1, Math.min(TELL_EVERY_MS, (next - at * 1000) / rate())))
  }

  /** What had to wait until the narration could play. */
  function goOn() {
    const { playback, track } = state.get()
    if (!handle || !playback || playback.wait) return
    const marks = marksOf(track)
    const { place } = wish
    if (place && marks && place.left !== handle) {
      wish.place = undefined
      handle.from(pointAt(marks, lengthOf(state.get()), place.line, place.part))
    }
    if (!wish.toRead) return
    wish.toRead = false
    if (!playback.playing) handle.play()
  }

  /** Plays from a line, or says only that line. */
  function from(line: number, isPartial: boolean, part = 0) {
    const marks = marksOf(state.get().track)
    if (!marks) {
      if (isPartial) return
      sayOnly(undefined)
      change(state, { note: undefined })
      handle?.play()
      return
    }
    // A line that was never recorded has no place in the narration.
    if (isPartial && marks[line] === undefined) return
    const length = lengthOf(state.get())
    sayOnly(isPartial ? singleLine(marks, line, length) : undefined)
    handle?.from(pointAt(marks, length, line, part))
  }

  /** Wishes for a single line, or for all that follows. */
  function sayOnly(only: SingleLine | undefined) {
    clearTimeout(stopTimer)
    wish.only = only
    change(state, { isPartial: isPlaying() && only !== undefined })
  }

  function watchStop() {
    clearTimeout(stopTimer)
    const { only } = wish
    if (only?.end === undefined || only.isSaid || !isPlaying()) return
    const left = only.end - (handle?.now() ?? 0)
    if (left <= 0) endLine(only)
    else stopTimer = setTimeout(endLine, (left * 1000) / rate(), only)
  }

  function endLine(only: SingleLine) {
    only.isSaid = true
    pause()
  }

  /** Also calls off a start that is under way. */
  const pause = () => handle?.pause()

  function close() {
    clearTimeout(stopTimer)
    clearTimeout(lineTimer)
    openKey = ''
    handle?.close()
    handle = undefined
    wish.only = undefined
    change(state, { playback: undefined, span: NOWHERE, isPartial: false })
  }

  return {
    follow,
    from,
    pause,
    close,
    /** Goes on past the single line that is being said. */
    playOn: () => sayOnly(undefined),
    toggle() {
      change(state, { note: undefined })
      const { only } = wish
      // Nothing follows the last line: it is read again.
      if (only?.isSaid && only.isLast && !isPlaying()) return from(only.line, false)
      if (isPlaying()) return pause()
      sayOnly(undefined)
      handle?.play()
    },
    play: () => handle?.play(),
    seek(at: number) {
      sayOnly(undefined)
      handle?.seek(at)
    },
    restart() {
      sayOnly(undefined)
      if (state.get().playback?.ended) handle?.play()
      else handle?.from(0)
    },
    setSpeed(speed: number) {
      saveSpeed(speed)
      change(state, { speed })
      handle?.rate(rate())
      tell()
      watchStop()
    },
    /** How far the line of the last report has been said at this very moment. */
    partNow() {
      const { track, span } = state.get()
      return partAt(marksOf(track) ?? [], handle?.now() ?? 0, span)
    },
    hush: () => handle?.hush(),
    /** Plays as soon as the narration can; or no longer wishes to. */
    playWhenReady(isWished = true) {
      wish.toRead = isWished
      goOn()
    },
    /** Pauses, so that another narration can go on from here. */
    leavePlace() {
      const { playback, track } = state.get()
      if (!track || !marksOf(track) || !playback?.playing) return
      const { line, part } = spanAt(track.marks, handle?.now() ?? playback.at, playback.len)
      wish.place = { line, part, left: handle }
      clearTimeout(stopTimer)
      pause()
    },
    /** Reads on after all, when no other narration took over. */
    comeBack() {
      if (!wish.place || wish.place.left !== handle) return
      wish.place = undefined
      handle?.play()
    },
    forgetPlace() {
      wish.place = undefined
    },
  }
}

function singleLine(marks: number[], line: number, length: number): SingleLine {
  const next = marks[line + 1]
  if (next !== undefined) return { line, end: next / 1000 - LINE_GAP_SECONDS, isLast: false }
  return { line, end: length > 0 ? length - STORY_GAP_SECONDS : undefined, isLast: true }
}
