/** The voice of the open story: plays the chosen narration and knows where in the text it is. */

import { isBookStory } from './casting'
import { openTrack } from './engine/audio'
import { saveSpeed } from './engine/settings'
import { partAt, pointAt, spanAt } from './engine/timing'
import type { PlaybackState, TrackHandle } from './engine/track'
import { change, lengthOf, marksOf, NOWHERE, type PlayerStore } from './state'

/** A single line ends this long before the next one begins, so that nothing of it is heard. */
const LINE_GAP_SECONDS = 0.08
const STORY_GAP_SECONDS = 0.05

/** After a jump the player may report the old position for a while. */
const JUMP_SETTLES_MS = 1_500
const JUMP_NEAR_SECONDS = 0.6

/** How often the place within a line is told, however seldom the player reports. */
const TELL_EVERY_MS = 250

type VoicePorts = {
  /** Another story will follow this one by itself. */
  isNextPlanned: () => boolean
  onError: (error: unknown) => void
  open?: typeof openTrack
}

export function createVoice(state: PlayerStore, { isNextPlanned, onError, open = openTrack }: VoicePorts) {
  let handle: TrackHandle | undefined
  let openKey = ''
  /** Where a narration opened after a change of reader goes on. */
  let place: { line: number; part: number; left?: TrackHandle } | undefined
  let wantsToPlay = false
  /** Where a single line ends, in seconds. */
  let stopAt: number | undefined
  let jump: { target: number; madeAt: number } | undefined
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
    if (!playback.playing && stopAt === undefined) change(state, { isPartial: false })
    // A voice that reads after all gives the lie to whatever kept it from reading.
    if (playback.playing && !isPlaying()) change(state, { note: undefined })
    tell(playback)
    watchStop()
    goOn()
  }

  /** Tells where the voice is now, and again as soon as the next line begins. */
  function tell(playback = state.get().playback) {
    clearTimeout(lineTimer)
    const marks = marksOf(state.get().track)
    const at = handle?.now() ?? playback?.at ?? 0
    const span = spanAt(marks, at, playback?.len ?? 0)
    change(state, { playback, span })
    if (!marks || !playback?.playing || playback.wait) return
    const next = marks[span.line + 1] ?? Number.POSITIVE_INFINITY
    lineTimer = setTimeout(tell, Math.max(1, Math.min(TELL_EVERY_MS, (next - at * 1000) / rate())))
  }

  /** What had to wait until the narration could play. */
  function goOn() {
    const { playback, track } = state.get()
    if (!handle || !playback || playback.wait) return
    const marks = marksOf(track)
    if (place && marks && place.left !== handle) {
      const { line, part } = place
      place = undefined
      handle.from(pointAt(marks, lengthOf(state.get()), line, part))
    }
    if (!wantsToPlay) return
    wantsToPlay = false
    if (!playback.playing) handle.play()
  }

  /** Plays from a line, or says only that line. */
  function from(line: number, isPartial: boolean, part = 0) {
    const marks = marksOf(state.get().track)
    if (!marks) {
      if (isPartial) return
      playOn()
      change(state, { note: undefined })
      handle?.play()
      return
    }
    const length = lengthOf(state.get())
    const target = pointAt(marks, length, line, part)
    jump = isPartial ? { target, madeAt: Date.now() } : undefined
    stopAt = isPartial ? endOfLine(marks, line, length) : undefined
    change(state, { isPartial })
    handle?.from(target)
  }

  function watchStop() {
    clearTimeout(stopTimer)
    if (stopAt === undefined || !isPlaying()) return
    const left = stopAt - positionAfterJump()
    if (left <= 0) endPartial()
    else stopTimer = setTimeout(endPartial, (left * 1000) / rate())
  }

  function positionAfterJump() {
    const at = handle?.now() ?? 0
    if (!jump) return at
    if (Math.abs(at - jump.target) <= JUMP_NEAR_SECONDS) {
      jump = undefined
      return at
    }
    return Date.now() - jump.madeAt < JUMP_SETTLES_MS ? jump.target : at
  }

  function endPartial() {
    // The line counts as a single one until the player reports the pause: nothing may read along meanwhile.
    stopAt = undefined
    pause()
  }

  function pause() {
    if (isPlaying()) handle?.toggle()
  }

  /** Goes on past the single line that is being said. */
  function playOn() {
    stopAt = undefined
    clearTimeout(stopTimer)
    change(state, { isPartial: false })
  }

  function close() {
    clearTimeout(stopTimer)
    clearTimeout(lineTimer)
    openKey = ''
    handle?.close()
    handle = undefined
    stopAt = undefined
    jump = undefined
    change(state, { playback: undefined, span: NOWHERE, isPartial: false })
  }

  return {
    follow,
    from,
    pause,
    playOn,
    close,
    toggle() {
      if (!isPlaying()) playOn()
      stopAt = undefined
      change(state, { note: undefined })
      handle?.toggle()
    },
    play: () => handle?.play(),
    seek(at: number) {
      playOn()
      handle?.seek(at)
    },
    restart() {
      playOn()
      if (state.get().playback?.ended) handle?.toggle()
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
    playWhenReady(wish = true) {
      wantsToPlay = wish
      goOn()
    },
    /** Pauses, so that another narration can go on from here. */
    leavePlace() {
      const { playback, track } = state.get()
      if (!track || !marksOf(track) || !playback?.playing) return
      const { line, part } = spanAt(track.marks, handle?.now() ?? playback.at, playback.len)
      place = { line, part, left: handle }
      stopAt = undefined
      handle?.toggle()
    },
    /** Reads on after all, when no other narration took over. */
    comeBack() {
      if (!place || place.left !== handle) return
      place = undefined
      handle?.play()
    },
    forgetPlace() {
      place = undefined
    },
  }
}

/** Where saying one line stops; nowhere for the last line while the length is not known. */
function endOfLine(marks: number[], line: number, length: number): number | undefined {
  const next = marks[line + 1]
  if (next !== undefined) return next / 1000 - LINE_GAP_SECONDS
  return length > 0 ? length - STORY_GAP_SECONDS : undefined
}
