import { describe, expect, it } from 'vitest'
import { estimateWordTimes, lineAt, pointAt, spanAt } from './timing'

describe('the place of the voice in the text', () => {
  const marks = [0, 2_000, 5_000]

  it.each([
    ['in a line', marks, 3.5, 8, { line: 1, part: 0.5, ms: 3_000 }],
    ['in the last line', marks, 6.5, 8, { line: 2, part: 0.5, ms: 3_000 }],
    ['past the end', marks, 9, 8, { line: 2, part: 1, ms: 3_000 }],
    ['in the last line while the length is not known', marks, 6, 0, { line: 2, part: 0, ms: 0 }],
    ['in the intro', [1_500, 4_000], 1, 8, { line: -1, part: 0, ms: 0 }],
    ['without marks', [], 3, 8, { line: 0, part: 0, ms: 0 }],
  ])('%s', (_where, lineMarks, at, length, span) => {
    expect(spanAt(lineMarks, at, length)).toEqual(span)
  })

  it('leads back to the position it came from', () => {
    for (const at of [0, 1.9, 2, 4.999, 5, 7.5]) {
      const { line, part } = spanAt(marks, at, 8)
      expect(pointAt(marks, 8, line, part)).toBeCloseTo(at, 9)
    }
    expect(pointAt([1_500, 4_000], 8, -1)).toBe(0)
    expect(lineAt([1_500, 4_000], 200)).toBe(0)
  })
})

it('estimates the words of a line by their letters and pauses', () => {
  expect(estimateWordTimes(['hello,', 'little', 'bear.'])).toEqual([0, 9 / 27, 16 / 27])
  expect(estimateWordTimes(['—', '«Спи».»'])).toEqual([0, 4 / 14])
  expect(estimateWordTimes([])).toEqual([])
})
