/*
 * Checks the rules behind the sound games without a page, a microphone or a clock: time goes in as
 * plain numbers, in milliseconds for `beat` and in seconds for the ear and the meter.
 */
import { expect, test } from 'vitest'
import { createLevelMeter, createWordEar } from './hearing'
import { beat, UNBEATEN } from './loudness'
import { newTune } from './tune'

// `pauses` are the milliseconds before each hit; the first doesn't matter, as there is no energy
// yet to fade. With 200 and 200 the energy goes 1, 1.67, 2.12, just over the 2.1 of a loud hit.
// After 2000 more it is 1.04, which is quiet.
test.each([
  { name: 'one hit is quiet', asks: false, pauses: [9000], heard: 'quiet', hasLoud: false, hasQuiet: true },
  {
    name: 'a burst is loud',
    asks: false,
    pauses: [9000, 200, 200],
    heard: 'loud',
    hasLoud: true,
    hasQuiet: true,
  },
  {
    name: 'asked for loud, one hit is nothing',
    asks: true,
    pauses: [9000],
    heard: 'quiet',
    hasLoud: false,
    hasQuiet: false,
  },
  {
    name: 'asked for loud, a burst is half of it',
    asks: true,
    pauses: [9000, 200, 200],
    heard: 'loud',
    hasLoud: true,
    hasQuiet: false,
  },
  {
    name: 'two hits are neither',
    asks: true,
    pauses: [9000, 200],
    heard: 'middling',
    hasLoud: false,
    hasQuiet: false,
  },
  {
    name: 'after a burst and a pause, one hit is the rest',
    asks: true,
    pauses: [9000, 200, 200, 2000],
    heard: 'quiet',
    hasLoud: true,
    hasQuiet: true,
  },
])('loudness: $name', ({ asks, pauses, heard, hasLoud, hasQuiet }) => {
  const played = pauses.reduce((now, pause) => beat(now, pause, asks), { ...UNBEATEN, loudness: 'middling' })
  expect(played).toMatchObject({ loudness: heard, hasLoud, hasQuiet })
})

test('a small child who beats on at its own pace is both loud and quiet at last', () => {
  const heard: string[] = []
  let played = UNBEATEN
  // At this pace the energy never passes 1.6, so no hit is loud by itself. Hits 0 to 11 are in
  // vain and hit 12 is taken as loud; 13 to 24 are in vain again and 25 is taken as quiet.
  for (let hit = 0; hit < 26; hit += 1) {
    const { loudness, ...next } = beat(played, 500, true)
    played = next
    heard.push(loudness)
  }
  expect([heard.indexOf('loud'), heard.lastIndexOf('quiet')]).toEqual([12, 25])
  expect(played).toMatchObject({ hasLoud: true, hasQuiet: true })
})

test('a tune never has the same note twice in a row, nor begins with the last one struck', () => {
  // The last argument takes the place of chance: 0 and 0.99 try both ends of its range.
  expect(newTune(3, undefined, () => 0)).toEqual([0, 1, 2])
  expect(newTune(3, undefined, () => 0.99)).toEqual([3, 2, 1])
  expect(newTune(1, 2, () => 0.99)).toEqual([1])
})

/** Seconds of silence and of voice in turn; tells after how many of them a word was heard. */
function wordsIn(...stretches: number[]) {
  // One ear hears all stretches, so its silence and voice carry over from one to the next. A first
  // stretch of 0 gives no frames and lets the voice begin at once.
  const isWord = createWordEar()
  return stretches.flatMap((seconds, index) => {
    const level = index % 2 === 0 ? 0 : 0.1
    const frames = Array.from({ length: Math.round(seconds * 60) }, () => isWord(level, 1 / 60))
    return frames.includes(true) ? [index] : []
  })
}

// The ear starts with exactly 0.35 seconds of silence and wants more than that, so a voice from
// the first frame is no word. The pause between two coughs clears the first, or their 0.1 seconds
// would add up to more than the 0.15 of a word.
test.each([
  { name: 'a word after a silence', stretches: [0.5, 0.2], words: [1] },
  { name: 'a cough', stretches: [0.5, 0.1, 0.5, 0.1], words: [] },
  { name: 'somebody who speaks already', stretches: [0, 2, 0.2, 1], words: [] },
  { name: 'the next word after a long speech and a pause', stretches: [0, 2, 0.5, 0.3], words: [3] },
])('the ear hears $name', ({ stretches, words }) => {
  expect(wordsIn(...stretches)).toEqual(words)
})

test('a noise that stays is no voice after a while, and a silence is believed at once', () => {
  const meter = createLevelMeter()
  const hear = (loudness: number, seconds: number) =>
    Array.from({ length: seconds * 60 }, () => meter(loudness, 1 / 60)).at(-1)
  expect(hear(0.1, 1)).toBeGreaterThan(0.025)
  // By now the noise has risen to about 0.096, and 1.5 times that is more than the loudness of
  // 0.1.
  expect(hear(0.1, 30)).toBe(0)
  hear(0.001, 1)
  expect(hear(0.1, 1)).toBeGreaterThan(0.025)
})
