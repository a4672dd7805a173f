/** Makes a loop without a seam out of any stretch of sound, as loud as the others. */

import { OWN_SOUND_LIMITS } from '../ids'

export const SAMPLE_RATE = 44_100
/** The end of the loop runs on into its beginning for so long. */
const CROSSFADE = 1.5 * SAMPLE_RATE
const SHORTEST = (OWN_SOUND_LIMITS.minMs / 1000) * SAMPLE_RATE - CROSSFADE
const LONGEST = (OWN_SOUND_LIMITS.maxMs / 1000) * SAMPLE_RATE

const fromDecibels = (decibels: number) => 10 ** (decibels / 20)
/** Quieter edges, measured by the loudest moment, are cut off. */
const EDGE_SHARE = 0.01
const SILENCE = fromDecibels(-70)
const LOUDNESS = fromDecibels(-24)
const CEILING = fromDecibels(-1)
/** Up to here the clipper leaves a sound as it is. */
const KNEE = 0.7
const MOST_OVER_CEILING = 4
const RUMBLE_HERTZ = 40

type LoopResult = { samples: Float32Array; error?: undefined } | { error: 'silent' | 'short' }

export function makeSoundLoop(sound: Float32Array): LoopResult {
  const peak = peakOf(sound)
  if (peak < SILENCE) return { error: 'silent' }
  const isHeard = (sample: number) => Math.abs(sample) >= EDGE_SHARE * peak
  const start = sound.findIndex(isHeard)
  const end = sound.findLastIndex(isHeard) + 1
  if (end - start < SHORTEST) return { error: 'short' }

  const take = highPass(sound.subarray(start, Math.min(end, start + LONGEST + CROSSFADE)), RUMBLE_HERTZ)
  const length = take.length - CROSSFADE
  const loop = take.slice(0, length)
  for (let at = 0; at < CROSSFADE; at++) {
    const turn = ((at / CROSSFADE) * Math.PI) / 2
    loop[at] = (take[length + at] ?? 0) * Math.cos(turn) + (take[at] ?? 0) * Math.sin(turn)
  }
  const gain = Math.min(
    LOUDNESS / Math.max(SILENCE, rmsOf(loop)),
    (MOST_OVER_CEILING * CEILING) / peakOf(loop),
  )
  return { samples: loop.map((sample) => softClip(sample * gain)) }
}

const peakOf = (samples: Float32Array) =>
  samples.reduce((peak, sample) => Math.max(peak, Math.abs(sample)), 0)

const rmsOf = (samples: Float32Array) =>
  Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / (samples.length || 1))

/** Bends what is too loud towards the ceiling, where cutting it off would crackle. */
function softClip(sample: number): number {
  const level = Math.abs(sample)
  if (level <= KNEE) return sample
  const room = CEILING - KNEE
  return Math.sign(sample) * (KNEE + room * Math.tanh((level - KNEE) / room))
}

/** Takes out what is lower than this: rumble that only the phone's speaker would feel. */
export function highPass(samples: Float32Array, hertz: number): Float32Array {
  const turn = (2 * Math.PI * hertz) / SAMPLE_RATE
  const alpha = Math.sin(turn) / Math.SQRT2
  const cos = Math.cos(turn)
  const gain = (1 + cos) / 2
  let [x1, x2, y1, y2] = [0, 0, 0, 0]
  return samples.map((x) => {
    const y = (gain * (x - 2 * x1 + x2) + 2 * cos * y1 - (1 - alpha) * y2) / (1 + alpha)
    x2 = x1
    x1 = x
    y2 = y1
    y1 = y
    return y
  })
}
