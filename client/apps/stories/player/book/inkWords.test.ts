import { expect, test } from 'vitest'
import {
  inkText,
  penShares,
  phraseBoundary,
  type SoundWord,
  splitSoundWords,
  wordAt,
  wordStarts,
} from './inkWords'

const sound = (word: string): SoundWord => ({ at: 0, id: 'purr', word, key: word })

test('a sound word is found where it first stands, and of two that overlap the first counts', () => {
  const cat = sound('cat')
  expect(splitSoundWords('Two cats and a cat', [cat, sound('dog')])).toEqual(['Two ', cat, 's and a cat'])
  const tick = sound('tick-tock')
  expect(splitSoundWords('tick-tock', [sound('tock'), tick])).toEqual([tick])
  expect(splitSoundWords('quiet', [sound('')])).toEqual(['quiet'])
})

test('a word that a sound cuts in two stays one word', () => {
  const { tokens } = inkText('Two cats sleep.', [sound('cat')])
  expect(tokens.map(({ text, word }) => [text, word])).toEqual([
    ['Two', 0],
    [' ', -1],
    ['cat', 1],
    ['s', 1],
    [' ', -1],
    ['sleep.', 2],
  ])
})

test('the voice marks the word whose time has come, and the phrases before it', () => {
  const text = inkText('Hush, little one.', [])
  const starts = wordStarts(text.words, [0.1, 0.4, 0.6])
  const now = [0.05, 0.2, 0.5, 0.7].map((part) => wordAt(starts, part))
  expect(now).toEqual([-1, 0, 1, 2])
  const saidPhrases = now.map(
    (word) => text.phrases.filter((phrase) => phrase < phraseBoundary(text, word)).length,
  )
  expect(saidPhrases).toEqual([0, 1, 1, 3])
})

test('times that do not fit the words give way to an estimate', () => {
  expect(wordStarts(['one', 'two'], [0, 0.2, 0.9])).toEqual([0, 0.5])
})

test('the pen does not crawl through the pause after a word', () => {
  const [first = 0, second = 0] = penShares(['aaa', 'bbb', 'ccc', 'ddd'], [0, 0.1, 0.7, 0.8])
  expect(first).toBeCloseTo(0.1)
  expect(second).toBeCloseTo(0.11)
  expect(penShares(['aaa'], [0])).toEqual([1])
})
