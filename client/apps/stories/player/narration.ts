/*
 * Turns the player's state and the voice's controls into the one object that the book reads. It
 * draws anew with the store, and leaves the buttons to the session's voice.
 */
import { useMemo } from 'preact/hooks'
import { useStore } from '../../../core/platform/store'
import type { Narration, VoiceControls } from './book/props'
import { wordTimesOf } from './engine/timing'
import type { Session } from './session'
import { lacksVoice, marksOf } from './state'

type Read = Pick<Session, 'state' | 'voice'> & Partial<Pick<Session, 'orderVoice'>>

/** The voice as the book follows it. */
export function useNarration({ state, voice, orderVoice }: Read) {
  const now = useStore(state)
  const { track, playback, span, isPartial, speed } = now
  const marks = marksOf(track)
  const words = marks && track?.words
  // Depends on the line and its length, not on the whole span, so moving on to another part of the
  // same line computes nothing again.
  const lineTimes = useMemo(() => wordTimesOf(words, span), [words, span.line, span.ms])
  // Line time is real time: 3000 ms at speed 1.5 become 2000. Retry is offered just while a voice
  // is lacking, and stays undefined if the caller gave no orderVoice.
  return {
    marks: marks !== undefined,
    line: span.line,
    part: span.part,
    partNow: voice.partNow,
    lineMs: span.ms / speed,
    lineTimes,
    playing: playback?.playing ?? false,
    partial: isPartial,
    ready: playback !== undefined && !playback.wait,
    ended: playback?.ended ?? false,
    status: track?.status ?? null,
    noise: playback?.noise,
    speed,
    onSpeed: voice.setSpeed,
    onToggle: voice.toggle,
    onRun: voice.playOn,
    onFrom: voice.from,
    onHush: voice.hush,
    onRetry: lacksVoice(now) ? orderVoice : undefined,
  } satisfies Narration & VoiceControls
}
