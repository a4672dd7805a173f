/**
 * How strongly the narrator speaks at a moment, from 0 to 1. The sound isn't analysed: the times of the
 * words tell enough, and cost nothing.
 */

import type { Segment } from '../../../../../shared/stories/records'
import { clamp } from '../../../../core/platform/numbers'
import { estimateWordTimes, letterCount, lineAt, usualPace } from '../engine/timing'
import { approach } from './motion'

const BEFORE_THE_VOICE = 0.06
const BETWEEN_WORDS = 0.05
const WITHOUT_WORDS = 0.1

/** A word fades out a little later than its letters would end. */
const LINGERING = 1.18
const SHORTEST_SHARE = 0.005
const MOST_SYLLABLES = 5

const RISE_SECONDS = 0.15
const FALL_SECONDS = 0.34
const LONGEST_STEP_SECONDS = 0.1

const VOWELS = /[aeiouyаеёиоуыэюяіїєўәөүұқғһäöüßáéíóúàèìòùâêîôûãõç]+/giu

/** A word of a line; its start and length are shares of the line. */
type SpokenWord = { start: number; length: number; syllables: number }

/** Positions and lengths are seconds; marks and word offsets are milliseconds. */
export function pulseEnvelope(
  position: number,
  length: number,
  marks: readonly number[] | undefined,
  words: readonly number[][] | undefined,
  segments: readonly Segment[],
): number {
  if (length <= 0) return 0
  const first = marks?.[0]
  if (!marks || first === undefined) return swell(position)
  const now = position * 1000
  if (now < first) return BEFORE_THE_VOICE

  const line = lineAt(marks, now)
  const start = marks[line] ?? 0
  const durationMs = Math.max(1, (marks[line + 1] ?? length * 1000) - start)
  const part = clamp((now - start) / durationMs, 0, 1)
  const segment = segments[line]
  if (segment?.soundOnly) return 0.24 + 0.56 * Math.sin(Math.PI * part)
  return wordPulse(spokenWords(segment?.text ?? '', words?.[line], durationMs), part)
}

/** The light rises quickly into a word and falls back more slowly. */
export function smoothEnvelope(current: number, target: number, seconds: number): number {
  const step = clamp(seconds, 0, LONGEST_STEP_SECONDS)
  return clamp(approach(current, target, step, target > current ? RISE_SECONDS : FALL_SECONDS), 0, 1)
}

export function syllableCount(word: string): number {
  return clamp(word.match(VOWELS)?.length ?? 1, 1, MOST_SYLLABLES)
}

/** Something like a voice, for a narration whose times aren't known. */
const swell = (seconds: number) =>
  0.32 + 0.48 * (0.5 + 0.5 * Math.sin(4.6 * seconds)) * (0.65 + 0.35 * Math.sin(1.7 * seconds))

function wordPulse(words: readonly SpokenWord[], part: number): number {
  const first = words[0]
  if (!first) return WITHOUT_WORDS
  if (part < first.start) return BEFORE_THE_VOICE
  const { start, length, syllables } = words.findLast((word) => word.start <= part) ?? first
  if (part - start > length) return BETWEEN_WORDS
  const said = clamp((part - start) / Math.max(SHORTEST_SHARE, length), 0, 1)
  const ripple = 0.74 + 0.26 * Math.sin(Math.PI * syllables * said)
  return Math.min(1, 0.34 + 0.66 * Math.sin(Math.PI * said) * ripple)
}

/** The line that was asked for last: while the voice reads, it is asked for on every frame. */
let latest: { text: string; offsets?: readonly number[]; durationMs: number; words: SpokenWord[] } | undefined

function spokenWords(text: string, offsets: readonly number[] | undefined, durationMs: number): SpokenWord[] {
  if (latest?.text !== text || latest.offsets !== offsets || latest.durationMs !== durationMs) {
    latest = { text, offsets, durationMs, words: timeWords(text, offsets, durationMs) }
  }
  return latest.words
}

function timeWords(text: string, offsets: readonly number[] | undefined, durationMs: number): SpokenWord[] {
  const words = text.split(/\s+/u).filter(Boolean)
  const starts =
    offsets?.length === words.length
      ? offsets.map((offset) => clamp(offset / durationMs, 0, 1))
      : estimateWordTimes(words)
  const shares = starts.map((start, word) => (starts[word + 1] ?? 1) - start)
  const letters = words.map((word) => letterCount(word) + 1)
  const pace = usualPace(shares, letters)
  return words.map((word, index) => ({
    start: starts[index] ?? 0,
    length: Math.min(Math.max(SHORTEST_SHARE, shares[index] ?? 0), (letters[index] ?? 1) * pace * LINGERING),
    syllables: syllableCount(word),
  }))
}
