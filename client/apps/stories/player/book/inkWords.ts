/** The words of a paragraph as the highlighting sees them: which one is said when, and for how long. */

import type { WordSound } from '../../../../../shared/stories/records'
import { estimateWordTimes, letterCount, usualPace } from '../engine/timing'

/** A word with a sound; the key tells it from all other sounds of the book. */
export type SoundWord = WordSound & { key: string }

/** A piece of a paragraph: text, or a word with a sound. `word` is -1 between the words. */
export type InkToken = { text: string; sound?: SoundWord; word: number }

/** What of a paragraph stays the same while it is read. */
type InkText = {
  tokens: InkToken[]
  words: string[]
  /** How many phrases were closed before each word. */
  phrases: number[]
}

const PHRASE_END = /[.,!?;:…—–][»"”)]*$/u
/** A word is said a little longer than its letters take, but not through the pause after it. */
const PEN_SLACK = 1.1

/** The text with the first place of each sound word cut out; of two that overlap, the first counts. */
export function splitSoundWords(text: string, sounds: readonly SoundWord[]): (string | SoundWord)[] {
  const found = sounds
    .filter((sound) => sound.word !== '')
    .map((sound) => ({ sound, at: text.indexOf(sound.word) }))
    .filter(({ at }) => at >= 0)
    .sort((one, other) => one.at - other.at)
  const pieces: (string | SoundWord)[] = []
  let end = 0
  for (const { sound, at } of found) {
    if (at < end) continue
    if (at > end) pieces.push(text.slice(end, at))
    pieces.push(sound)
    end = at + sound.word.length
  }
  if (end < text.length) pieces.push(text.slice(end))
  return pieces
}

function inkTokens(text: string, sounds: readonly SoundWord[]): InkToken[] {
  const ends = [...text.matchAll(/\S+/g)].map((match) => match.index + match[0].length)
  let word = 0
  const wordAt = (offset: number) => {
    while (word < ends.length - 1 && (ends[word] ?? 0) <= offset) word += 1
    return word
  }
  const tokens: InkToken[] = []
  let offset = 0
  for (const piece of splitSoundWords(text, sounds)) {
    if (typeof piece !== 'string') {
      tokens.push({ text: piece.word, sound: piece, word: wordAt(offset) })
      offset += piece.word.length
      continue
    }
    for (const [run] of piece.matchAll(/\s+|\S+/g)) {
      tokens.push({ text: run, word: run.trim() === '' ? -1 : wordAt(offset) })
      offset += run.length
    }
  }
  return tokens
}

export function inkText(text: string, sounds: readonly SoundWord[]): InkText {
  const words = text.match(/\S+/g) ?? []
  let closed = 0
  const phrases = words.map((word) => {
    const phrase = closed
    if (PHRASE_END.test(word)) closed += 1
    return phrase
  })
  return { tokens: inkTokens(text, sounds), words, phrases }
}

/** The narration's own times when they fit the words, else an estimate. */
export function wordStarts(
  words: readonly string[],
  times: readonly number[] | null | undefined,
): readonly number[] {
  return times?.length === words.length ? times : estimateWordTimes(words)
}

/** The word being said at this share of the line; -1 before the first. */
export function wordAt(starts: readonly number[], part: number): number {
  let low = 0
  let high = starts.length
  while (low < high) {
    const middle = (low + high) >> 1
    if ((starts[middle] ?? 0) <= part) low = middle + 1
    else high = middle
  }
  return low - 1
}

/** The phrases already heard: all whose number is below this. */
export function phraseBoundary(text: InkText, word: number): number {
  const phrase = text.phrases[word]
  if (phrase === undefined) return 0
  return phrase + (PHRASE_END.test(text.words[word] ?? '') ? 1 : 0)
}

/** How long the pen takes over each word, as shares of the line. */
export function penShares(words: readonly string[], starts: readonly number[]): number[] {
  const sizes = words.map((word) => letterCount(word) + 1)
  const slots = starts.map((start, word) => (starts[word + 1] ?? 1) - start)
  const pace = usualPace(slots, sizes)
  return slots.map((slot, word) => Math.min(slot, (sizes[word] ?? 1) * pace * PEN_SLACK))
}
