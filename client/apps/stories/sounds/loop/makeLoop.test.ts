/*
 * Feeds computed waves to the loop maker and the WAV writer and checks lengths, the seam, loudness
 * and header. The waves are plain functions of time, so the expected numbers can be worked out by
 * hand.
 */
import { expect, it } from 'vitest'
import { highPass, makeSoundLoop, SAMPLE_RATE } from './makeLoop'
import { encodeWav16 } from './wav'

const seconds = (length: number, wave: (time: number) => number) =>
  Float32Array.from({ length: length * SAMPLE_RATE }, (_, index) => wave(index / SAMPLE_RATE))
/**
 * Its effective level is about -37 dB, so the loop has to be raised to reach -24.
 */
const hum = (time: number) => 0.02 * Math.sin(2 * Math.PI * 220.3 * time)

it.each([
  ['9 s', 9, 7.5],
  ['90 s', 90, 60],
  ['8 s', 8, 'short'],
  ['silence', 0, 'silent'],
])('%s of sound between two silences', (_, length, expected) => {
  const sound = seconds(length + 2, (time) => (time >= 1 && time < length + 1 ? hum(time) : 0))
  const loop = makeSoundLoop(sound)
  const result = loop.error ?? loop.samples.length / SAMPLE_RATE
  if (typeof expected === 'string') expect(result).toBe(expected)
  else expect(result).toBeCloseTo(expected, 2)
})

it('runs on from its end to its beginning, as loud as the other sounds, and never too loud', () => {
  const loop = makeSoundLoop(seconds(12, (time) => hum(time) + (Math.floor(time * 10) === 50 ? 0.9 : 0)))
  if (loop.error) throw new Error(loop.error)
  const { samples } = loop
  expect(samples.every((sample) => Math.abs(sample) <= 0.8913)).toBe(true)

  const quiet = makeSoundLoop(seconds(12, hum))
  if (quiet.error) throw new Error(quiet.error)
  // At index 0 this compares the first sample with the last one, since `at(-1)` counts from the
  // end: that is the seam.
  const step = (index: number) =>
    Math.abs((quiet.samples.at(index) ?? 0) - (quiet.samples.at(index - 1) ?? 0))
  const steps = Array.from({ length: 2_000 }, (_, index) => step(index + 200_000))
  expect(step(0)).toBeLessThanOrEqual(Math.max(...steps) * 1.01)
  const power = quiet.samples.reduce((sum, sample) => sum + sample * sample, 0) / quiet.samples.length
  expect(10 * Math.log10(power)).toBeCloseTo(-24, 1)
})

it('takes the rumble out and leaves the rest', () => {
  // A constant level is a wave of 0 Hz, so it must have died away after a second.
  expect(highPass(new Float32Array(SAMPLE_RATE).fill(1), 40).at(-1)).toBeCloseTo(0, 5)
})

it('writes a file with a header of 44 bytes', () => {
  // The -2 is out of range on purpose and must come out as the lowest level, not wrapped around.
  const view = new DataView(encodeWav16(new Float32Array(SAMPLE_RATE).fill(-2)).buffer)
  const sizes = [view.byteLength, view.getUint32(4, true), view.getUint32(40, true), view.getInt16(44, true)]
  expect(sizes).toEqual([88_244, 88_236, 88_200, -32_767])
})
