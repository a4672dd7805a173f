/** A stand-in has no voice of its own. Where no narration was recorded, a music box plays a note for each word. */

import type { AudioTrack, Segment } from '../shared/stories/records.ts'
import { SAMPLE_RATE, wavFile } from './wav.ts'

const WORD_MS = 280
const LETTER_MS = 60
const PAUSE_MS = { comma: 200, sentence: 500, line: 900 }
const END_MS = 1500

type Times = Required<Pick<AudioTrack, 'marks' | 'words' | 'ms' | 'introMs'>>

/** When a calm voice would begin each line and each of its words. */
export function timesOf(segments: Segment[]): Times {
  let at = 0
  const marks: number[] = []
  const words = segments.map(({ text }) => {
    const start = at
    marks.push(start)
    const offsets = (text.match(/\S+/g) ?? []).map((word) => {
      const offset = at - start
      at += WORD_MS + LETTER_MS * (word.match(/\p{L}/gu)?.length ?? 0) + pauseAfter(word)
      return offset
    })
    at += PAUSE_MS.line
    return offsets
  })
  return { marks, words, ms: at + END_MS, introMs: 0 }
}

function pauseAfter(word: string) {
  if (/[.!?…][”»"]?$/.test(word)) return PAUSE_MS.sentence
  return /[,;:—]$/.test(word) ? PAUSE_MS.comma : 0
}

const RING_SECONDS = 1.4
const LOUDNESS = 5200
/** C major pentatonic from C5: any two of its notes sound well together. */
const SCALE_HZ = [523.25, 587.33, 659.25, 783.99, 880, 1046.5, 1174.66]
const LEAPS = [1, -1, 2, -2, 1, 0, -1]

/** One short sound; another name is another note. */
export function chime(name: string) {
  const samples = new Int16Array(Math.ceil(RING_SECONDS * SAMPLE_RATE))
  const letters = [...name].reduce((sum, letter) => sum + letter.charCodeAt(0), 0)
  const first = letters % SCALE_HZ.length
  ring(samples, pluck(SCALE_HZ[first] ?? 0), 0)
  ring(samples, pluck(SCALE_HZ[(first + 2) % SCALE_HZ.length] ?? 0), 0.18)
  return wavFile(samples)
}

/** The tune of a text as a WAV file. */
export function playMusicBox({ marks, words, ms }: Times) {
  const samples = new Int16Array(Math.ceil((ms / 1000) * SAMPLE_RATE))
  const notes = SCALE_HZ.map(pluck)
  let step = 2
  words.forEach((offsets, line) => {
    offsets.forEach((offset, index) => {
      const isLast = index === offsets.length - 1
      step = isLast
        ? 0
        : Math.min(notes.length - 1, Math.max(0, step + (LEAPS[(line + index * 3) % LEAPS.length] ?? 0)))
      ring(samples, notes[step] ?? [], ((marks[line] ?? 0) + offset) / 1000)
    })
  })
  return wavFile(samples)
}

function pluck(hertz: number) {
  return Array.from({ length: Math.floor(RING_SECONDS * SAMPLE_RATE) }, (_, index) => {
    const seconds = index / SAMPLE_RATE
    const wave = Math.sin(2 * Math.PI * hertz * seconds) + 0.3 * Math.sin(4 * Math.PI * hertz * seconds)
    return LOUDNESS * wave * Math.min(1, seconds * 250) * Math.exp(-4 * seconds)
  })
}

function ring(samples: Int16Array, note: number[], seconds: number) {
  const from = Math.floor(seconds * SAMPLE_RATE)
  const until = Math.min(note.length, samples.length - from)
  for (let index = 0; index < until; index++) {
    samples[from + index] = Math.max(
      -32768,
      Math.min(32767, (samples[from + index] ?? 0) + (note[index] ?? 0)),
    )
  }
}
