/**
 * Turns a playback position into a place in the text and back.
 * Positions and lengths are seconds, as the player reports them; marks and word offsets are milliseconds.
 */

import { clamp } from '../../../../core/platform/numbers'

/** Where the voice is. Line -1 is the intro before the first line. */
export type Span = {
  line: number
  /** The share of the line already said, 0 to 1. */
  part: number
  /** How long the line lasts; 0 while its end is not known. */
  ms: number
}

const SENTENCE_END = /[.!?…][»"”)]*$/u
const CLAUSE_END = /[,;:—–][»"”)]*$/u
const SENTENCE_PAUSE = 6
const CLAUSE_PAUSE = 3

/** The last line that has begun at this time. */
export function lineAt(marks: readonly number[], ms: number): number {
  let line = 0
  while ((marks[line + 1] ?? Number.POSITIVE_INFINITY) <= ms) line += 1
  return line
}

export function spanAt(marks: readonly number[] | undefined, at: number, length: number): Span {
  const first = marks?.[0]
  if (!marks || first === undefined) return { line: 0, part: 0, ms: 0 }
  const now = at * 1000
  if (first > 0 && now < first) return { line: -1, part: 0, ms: 0 }
  const line = lineAt(marks, now)
  const ms = Math.max(0, (marks[line + 1] ?? length * 1000) - (marks[line] ?? 0))
  return { line, part: partAt(marks, at, { line, ms }), ms }
}

/** The share of a line that has been said at a position. */
export function partAt(marks: readonly number[], at: number, { line, ms }: Omit<Span, 'part'>): number {
  if (ms <= 0) return 0
  return clamp((at * 1000 - (marks[line] ?? 0)) / ms, 0, 1)
}

/** The position at which a share of a line has been said; the very start, intro included, for line -1. */
export function pointAt(marks: readonly number[], length: number, line: number, part = 0): number {
  if (line < 0) return 0
  const start = marks[line] ?? 0
  const end = marks[line + 1] ?? length * 1000
  return (start + part * (end - start)) / 1000
}

/** When each word of a line begins, as shares of the line, judged by its letters and pauses. */
export function estimateWordTimes(words: readonly string[]): number[] {
  const weights = words.map(wordWeight)
  const total = weights.reduce((sum, weight) => sum + weight, 0) || 1
  let before = 0
  return weights.map((weight) => {
    const start = before / total
    before += weight
    return start
  })
}

function wordWeight(word: string): number {
  const letters = letterCount(word)
  if (SENTENCE_END.test(word)) return letters + 1 + SENTENCE_PAUSE
  if (CLAUSE_END.test(word)) return letters + 1 + CLAUSE_PAUSE
  return letters + 1
}

/**
 * The share of a line that one letter usually takes, from the share that each word has and its letters; the pauses
 * between words don't disturb it.
 */
export function usualPace(shares: readonly number[], letters: readonly number[]): number {
  const paces = shares
    .slice(0, -1)
    .map((share, word) => share / (letters[word] ?? 1))
    .filter((pace) => pace > 0)
    .sort((one, other) => one - other)
  return paces[Math.floor(paces.length / 2)] ?? 1 / (letters[0] ?? 1)
}

export const letterCount = (word: string) => word.match(/[\p{L}\p{N}]/gu)?.length ?? 0

/** The measured word times of the line being said, as shares of the line. */
export function wordTimesOf(words: readonly number[][] | undefined, span: Span): number[] | undefined {
  if (span.line < 0 || span.ms <= 0) return undefined
  return words?.[span.line]?.map((offset) => clamp(offset / span.ms, 0, 1))
}
