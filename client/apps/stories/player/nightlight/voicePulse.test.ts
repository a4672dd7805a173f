import { expect, test } from 'vitest'
import { pulseEnvelope, smoothEnvelope, syllableCount } from './voicePulse'

const line = (text: string, soundOnly = false) => ({ text, soundOnly })

test.each<[name: string, position: number, length: number, marks: number[] | undefined, expected: number]>([
  ['the length is unknown', 1, 0, [0], 0],
  ['the intro plays', 0.5, 12, [1000, 5000, 8000], 0.06],
  ['the gap between two words', 1.6, 12, [0, 5000, 8000], 0.05],
  ['a sound is in its middle', 6.5, 12, [0, 5000, 8000], 0.8],
  ['a line has no words', 9, 12, [0, 5000, 8000], 0.1],
  ['a line has no text at all', 11, 12, [0, 5000, 8000, 10_000], 0.1],
  ['no times are known', 0, 12, undefined, 0.32 + 0.48 * 0.5 * 0.65],
])('the light when %s', (_, position, length, marks, expected) => {
  const segments = [line('Ау да ох эй'), line('', true), line(' ')]
  const words = [[0, 400, 2000, 2400]]
  expect(pulseEnvelope(position, length, marks, words, segments)).toBeCloseTo(expected, 5)
})

test('a word swells by its measured time, or by its letters when the times do not fit the text', () => {
  const segments = [line('Ёжик мой спал. Тихо')]
  const pulseAt = (part: number, words?: number[][]) => pulseEnvelope(part * 10, 10, [0], words, segments)
  // Measured, the first word begins only after 4 of 10 seconds.
  expect(pulseAt(0.2, [[4000, 6000, 8000, 9000]])).toBe(0.06)
  // By their letters and the full stop the words weigh 5, 4, 11 and 5: the third begins at 9/25.
  for (const words of [undefined, [[4000, 6000]]]) {
    expect(pulseAt(9 / 25, words)).toBeCloseTo(0.34, 5)
    expect(pulseAt(0.45, words)).toBeGreaterThan(0.8)
    expect(pulseAt(0.65, words)).toBe(0.05)
  }
})

test.each([
  ['ёжик', 2],
  ['колокольчиками', 5],
  ['brr', 1],
])('%s has %d syllables at most', (word, count) => {
  expect(syllableCount(word)).toBe(count)
})

test('the light rises faster than it falls, and a long pause between frames does not make it jump', () => {
  const rise = smoothEnvelope(0.2, 0.8, 0.05) - 0.2
  const fall = 0.8 - smoothEnvelope(0.8, 0.2, 0.05)
  expect(rise).toBeCloseTo(0.6 * (1 - Math.exp(-0.05 / 0.15)), 5)
  expect(fall).toBeCloseTo(0.6 * (1 - Math.exp(-0.05 / 0.34)), 5)
  expect(smoothEnvelope(0, 1, 30)).toBe(smoothEnvelope(0, 1, 0.1))
})
