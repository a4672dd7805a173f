// Makes the sounds to fall asleep to, into `public/sounds`. Needs `ffmpeg`; the files are kept with the code.
// Each is a loop: what is added near its end rings on at its beginning, and filters run around it twice.
import { spawnSync } from 'node:child_process'
import { mkdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'

const RATE = 44_100
/** AAC packs its samples in frames; a loop of whole frames needs no padding. */
const FRAME = 1024
/** So much is encoded on either side of a loop. */
const ROUND = 4 * FRAME
const FOLDER = 'public/sounds'
const LARGEST_BYTES = 250_000
/** As loud as the sounds that families record. */
const LOUDNESS = 10 ** (-24 / 20)
const HIGHEST_PEAK = 0.85

const TAU = 2 * Math.PI

/** The same sounds each time. */
let seed = 1
function random() {
  seed = (seed * 48_271) % 2_147_483_647
  return seed / 2_147_483_647
}
/** @param {number} from @param {number} to */
const between = (from, to) => from + random() * (to - from)

/** @param {number} seconds */
const silence = (seconds) => new Float32Array(Math.round((seconds * RATE) / FRAME) * FRAME)
/** @param {number} seconds */
const white = (seconds) => silence(seconds).map(() => random() * 2 - 1)

/** Runs a filter around the loop until it has forgotten how it began. @param {Float32Array} loop @param {(sample: number) => number} filter */
function around(loop, filter) {
  for (const sample of loop) filter(sample)
  return loop.map(filter)
}

/** @param {'low' | 'high' | 'band'} kind @param {number} hertz */
function biquad(kind, hertz, width = Math.SQRT1_2) {
  const turn = (TAU * hertz) / RATE
  const [alpha, cos] = [Math.sin(turn) / (2 * width), Math.cos(turn)]
  const b0 = kind === 'low' ? (1 - cos) / 2 : kind === 'high' ? (1 + cos) / 2 : alpha
  const b1 = kind === 'low' ? 1 - cos : kind === 'high' ? -1 - cos : 0
  const b2 = kind === 'band' ? -alpha : b0
  let [x1, x2, y1, y2] = [0, 0, 0, 0]
  return (/** @type {number} */ x) => {
    const y = (b0 * x + b1 * x1 + b2 * x2 + 2 * cos * y1 - (1 - alpha) * y2) / (1 + alpha)
    ;[x2, x1, y2, y1] = [x1, x, y1, y]
    return y
  }
}
/** @param {Float32Array} loop @param {number} hertz */
const low = (loop, hertz) => around(loop, biquad('low', hertz))
/** @param {Float32Array} loop @param {number} hertz */
const high = (loop, hertz) => around(loop, biquad('high', hertz))
/** @param {Float32Array} loop @param {number} hertz @param {number} width */
const band = (loop, hertz, width) => around(loop, biquad('band', hertz, width))

/** Three decibels less with each octave. @param {number} seconds */
function pink(seconds) {
  let [a, b, c] = [0, 0, 0]
  return around(white(seconds), (x) => {
    a = 0.99765 * a + x * 0.099046
    b = 0.963 * b + x * 0.2965164
    c = 0.57 * c + x * 1.0526913
    return (a + b + c + x * 0.1848) / 4
  })
}
/** Six decibels less with each octave. @param {number} seconds */
function brown(seconds) {
  let level = 0
  const drift = around(white(seconds), (x) => {
    level = 0.998 * level + 0.06 * x
    return level
  })
  return high(drift, 28)
}

/** Lays loops over each other. @param {...[loop: Float32Array, gain: number]} parts */
function mix(...parts) {
  const length = parts[0]?.[0].length ?? 0
  return Float32Array.from({ length }, (_, at) =>
    parts.reduce((sum, [loop, gain]) => sum + (loop[at] ?? 0) * gain, 0),
  )
}

/** Swells and sinks in whole waves. @param {Float32Array} loop @param {(share: number) => number} gain by the share of the loop, 0 to 1 */
const shaped = (loop, gain) => loop.map((sample, at) => sample * gain(at / loop.length))
/** @param {number} times @param {number} depth */
const swell = (times, depth) => (/** @type {number} */ share) =>
  1 - depth / 2 + (depth / 2) * Math.sin(TAU * times * share)

/** Adds a sound that begins `at` seconds; its end may ring on at the loop's beginning. @param {Float32Array} loop @param {number} at @param {number} seconds @param {(time: number) => number} wave */
function add(loop, at, seconds, wave) {
  const start = Math.round(at * RATE)
  const length = Math.round(seconds * RATE)
  for (let index = 0; index < length; index++) {
    const place = (start + index) % loop.length
    loop[place] = (loop[place] ?? 0) + wave(index / RATE)
  }
}

/** A tone that is whole in the loop. @param {number} seconds @param {[hertz: number, gain: number][]} partials */
function hum(seconds, partials) {
  const loop = silence(seconds)
  const length = loop.length / RATE
  return loop.map((_, at) =>
    partials.reduce(
      (sum, [hertz, gain]) => sum + gain * Math.sin((TAU * Math.round(hertz * length) * at) / loop.length),
      0,
    ),
  )
}

/** A room around the sound. @param {Float32Array} loop @param {number} share @param {number} lasting */
function room(loop, share, lasting = 0.72) {
  const wet = [1557, 1617, 1491, 1422, 1277, 1116].map((delay) => {
    const line = new Float32Array(delay)
    let [at, dull] = [0, 0]
    const echo = (/** @type {number} */ x) => {
      const heard = line[at] ?? 0
      dull = 0.55 * heard + 0.45 * dull
      line[at] = x + dull * lasting
      at = (at + 1) % delay
      return heard
    }
    return around(loop, echo)
  })
  return mix(
    [loop, 1 - share],
    ...wet.map((line) => /** @type {[Float32Array, number]} */ ([line, share / 3])),
  )
}

const SECONDS = 24

/** @type {Record<string, () => Float32Array>} */
const SOUNDS = {
  white: () => low(white(SECONDS), 12_000),
  pink: () => pink(SECONDS),
  brown: () => brown(SECONDS),
  womb() {
    const beats = 28
    const loop = mix([shaped(low(brown(SECONDS), 320), swell(7, 0.35)), 0.8])
    const length = loop.length / RATE
    const heart = (/** @type {number} */ hertz, /** @type {number} */ gain) => (/** @type {number} */ time) =>
      gain * Math.sin(TAU * hertz * time * (1 - time)) * Math.min(1, time * 60) * Math.exp(-time * 17)
    for (let beat = 0; beat < beats; beat++) {
      const at = (beat * length) / beats
      add(loop, at, 0.4, heart(52, 0.9))
      add(loop, at + 0.3, 0.4, heart(64, 0.6))
    }
    return low(loop, 420)
  },
  aircon: () =>
    mix(
      [low(pink(SECONDS), 1400), 1],
      [band(white(SECONDS), 460, 1.2), 0.12],
      [
        shaped(
          hum(SECONDS, [
            [100, 0.03],
            [150, 0.012],
            [200, 0.014],
            [300, 0.005],
          ]),
          swell(5, 0.4),
        ),
        1,
      ],
    ),
  vacuum: () =>
    mix(
      [low(pink(SECONDS), 5200), 0.8],
      [band(white(SECONDS), 2400, 0.9), 0.25],
      [
        shaped(
          hum(SECONDS, [
            [118, 0.05],
            [236, 0.06],
            [354, 0.03],
            [472, 0.026],
            [708, 0.014],
            [1180, 0.008],
          ]),
          swell(9, 0.16),
        ),
        1,
      ],
    ),
  car: () =>
    mix(
      [shaped(low(brown(SECONDS), 210), swell(3, 0.3)), 1],
      [shaped(band(pink(SECONDS), 620, 0.6), swell(2, 0.35)), 0.5],
      [
        shaped(
          hum(SECONDS, [
            [43, 0.05],
            [86, 0.03],
            [129, 0.01],
          ]),
          swell(4, 0.5),
        ),
        1,
      ],
    ),
  train() {
    const loop = mix(
      [shaped(low(brown(SECONDS), 260), swell(2, 0.25)), 1],
      [band(pink(SECONDS), 800, 0.5), 0.3],
    )
    const joints = 16
    const length = loop.length / RATE
    for (let joint = 0; joint < joints; joint++) {
      for (const [later, gain] of [
        [0, 1],
        [0.17, 0.75],
        [0.62, 0.55],
        [0.78, 0.42],
      ]) {
        const wheel = biquad('band', between(150, 190), 1.4)
        add(loop, (joint * length) / joints + (later ?? 0), 0.3, (time) => {
          const knock = Math.min(1, time * 160) * Math.exp(-time * 30)
          return (
            (gain ?? 0) * (1.6 * wheel((random() * 2 - 1) * knock) + 0.25 * Math.sin(TAU * 74 * time) * knock)
          )
        })
      }
    }
    return low(loop, 2600)
  },
  fire() {
    const glow = mix(
      [shaped(low(brown(SECONDS), 240), swell(5, 0.5)), 0.5],
      [shaped(band(pink(SECONDS), 900, 0.4), swell(7, 0.6)), 0.16],
    )
    const sparks = silence(SECONDS)
    for (let spark = 0; spark < 620; spark++) {
      const [size, pitch] = [random() ** 5, between(900, 5200)]
      const wood = biquad('band', pitch, 2)
      const fading = between(160, 700) - size * 120
      add(
        sparks,
        between(0, SECONDS),
        0.05,
        (time) => (0.1 + size * 1.5) * wood((random() * 2 - 1) * Math.exp(-time * fading)),
      )
    }
    return high(room(mix([glow, 1], [sparks, 0.7]), 0.16, 0.5), 90)
  },
  birds() {
    const air = mix([shaped(low(pink(SECONDS), 900), swell(3, 0.4)), 0.09])
    /** @type {[base: number, reach: number, notes: number, noteSeconds: number, gain: number][]} */
    const singers = [
      [3400, 700, 3, 0.13, 0.2],
      [2500, -420, 2, 0.26, 0.17],
      [4300, 380, 6, 0.07, 0.1],
      [2050, 260, 4, 0.16, 0.13],
    ]
    for (let song = 0; song < 17; song++) {
      const [base, reach, notes, lasts, gain] = singers[song % singers.length] ?? [3000, 300, 3, 0.1, 0.1]
      const at = (song * SECONDS) / 17 + between(0, 0.7)
      const near = between(0.35, 1)
      for (let note = 0; note < notes; note++) {
        const pitch = base * between(0.96, 1.04) * (note % 2 ? 1.09 : 1)
        add(air, at + note * lasts * 1.45, lasts, (time) => {
          const way = time / lasts
          const turn = TAU * (pitch * time + (reach * time * way) / 2)
          return (
            gain * near * Math.sin(turn + 0.25 * Math.sin(TAU * 31 * time)) * Math.sin(Math.PI * way) ** 1.5
          )
        })
      }
    }
    return high(room(air, 0.42, 0.78), 260)
  },
  stream() {
    const water = mix(
      [shaped(band(white(SECONDS), 900, 0.5), swell(4, 0.2)), 0.34],
      [low(pink(SECONDS), 500), 0.16],
    )
    for (let bubble = 0; bubble < 2600; bubble++) {
      const [pitch, size] = [between(380, 1900), random() ** 2]
      add(water, between(0, SECONDS), 0.09, (time) => {
        const rising = pitch * (1 + 2.2 * time)
        return (
          0.11 *
          size *
          Math.sin(TAU * rising * time) *
          Math.min(1, time * 500) *
          Math.exp(-time * (45 + pitch / 30))
        )
      })
    }
    return water
  },
  waves() {
    const seconds = 30
    const waves = 3
    const [deep, foam] = [low(brown(seconds), 420), band(white(seconds), 2100, 0.45)]
    /** Rolls in slowly, breaks, and runs back over the sand. @param {number} share */
    const breaker = (share) => {
      const way = (share * waves) % 1
      return way < 0.42
        ? (way / 0.42) ** 2.4
        : Math.exp(-(way - 0.42) * 5.6) * (1 - ((way - 0.42) / 0.58) ** 8)
    }
    return mix(
      [shaped(deep, (share) => 0.3 + 0.7 * breaker((share + 0.02) % 1)), 0.9],
      [shaped(foam, (share) => 0.05 + breaker(share)), 0.55],
    )
  },
  drops() {
    const cave = mix([low(pink(SECONDS), 380), 0.05])
    for (let drop = 0; drop < 34; drop++) {
      const [pitch, near] = [between(620, 1750), between(0.3, 1)]
      add(cave, (drop * SECONDS) / 34 + between(0, 0.45), 0.25, (time) => {
        const rising = pitch * (1 + 3 * time)
        return 0.5 * near * Math.sin(TAU * rising * time) * Math.min(1, time * 700) * Math.exp(-time * 34)
      })
    }
    return high(room(cave, 0.5, 0.86), 260)
  },
  rain() {
    const fall = mix([high(low(white(SECONDS), 7000), 700), 0.3], [low(pink(SECONDS), 600), 0.25])
    for (let drop = 0; drop < 5200; drop++) {
      const [pitch, size] = [between(1400, 6500), random() ** 4]
      add(
        fall,
        between(0, SECONDS),
        0.012,
        (time) => 0.5 * size * Math.sin(TAU * pitch * time) * Math.exp(-time * 520),
      )
    }
    return fall
  },
  /** Johannes Brahms, 1868. */
  lullaby: () =>
    musicBox(
      0.7,
      `E/2 E/2 G*1.5 E/2 E G*2 E/2 G/2 c B*1.5 A/2 A G D/2 E/2 F D D/2 E/2 F*2 D/2 F/2 B/2 A/2 G B c*2 C/2 C/2
      c*2 A/2 F/2 G*2 E/2 C/2 F G A G*2 C/2 C/2 c*2 A/2 F/2 G*2 E/2 C/2 F E D C*2`,
      1,
      3,
      'C C C C G G G C F C F C F C G C',
    ),
  /** A French tune from before 1761. */
  twinkle: () =>
    musicBox(
      0.66,
      'C C G G A A G*2 F F E E D D C*2 G G F F E E D*2 G G F F E E D*2 C C G G A A G*2 F F E E D D C*2',
      0,
      2,
      'C C F C F C G C C F C G C F C G C C F C F C G C',
    ),
}

const STEPS = 'C D EF G A Bc'
const CHORDS = { C: [-12, -5, 4], F: [-7, 0, 9], G: [-5, 2, 11] }

/**
 * A melody in C with a chord for each bar. A note is its letter and how many beats it lasts.
 * @param {number} beat in seconds @param {string} melody @param {number} upbeat @param {number} bar in beats @param {string} chords
 */
function musicBox(beat, melody, upbeat, bar, chords) {
  const bars = chords.split(' ')
  const loop = silence(bars.length * bar * beat)
  /** @param {number} beats @param {number} step from middle C @param {number} gain */
  const pluck = (beats, step, gain) => {
    const hertz = 523.25 * 2 ** (step / 12)
    add(loop, beats * beat + loop.length / RATE, 3.2, (time) => {
      const ring = Math.exp(-time * 1.7) * Math.min(1, time * 220)
      const tone =
        Math.sin(TAU * hertz * time) + 0.22 * Math.sin(TAU * hertz * 2 * time) * Math.exp(-time * 3)
      return gain * ring * (tone + 0.07 * Math.sin(TAU * hertz * 5.4 * time) * Math.exp(-time * 22))
    })
  }
  let at = -upbeat
  for (const note of melody.trim().split(/\s+/)) {
    const [, letter = 'C', how, much = '1'] = note.match(/^(\w)([*/]?)([\d.]*)$/) ?? []
    pluck(at, STEPS.indexOf(letter), 0.3)
    at += how === '/' ? 1 / Number(much) : Number(much || 1)
  }
  bars.forEach((chord, index) => {
    const steps = chord === 'F' || chord === 'G' ? CHORDS[chord] : CHORDS.C
    for (let step = 0; step < bar; step++)
      pluck(index * bar + step, steps[step % steps.length] ?? 0, step ? 0.07 : 0.11)
  })
  return room(loop, 0.3, 0.8)
}

/**
 * An encoder spoils the first and the last moments of a sound. So the loop goes in with some of its end before it and
 * some of its beginning after it, and the file tells to play only what lies between.
 * @param {string} file @param {Float32Array} loop
 */
function encode(file, loop) {
  const around = new Float32Array(loop.length + 2 * ROUND)
  around.set(loop.subarray(-ROUND))
  around.set(loop, ROUND)
  around.set(loop.subarray(0, ROUND), ROUND + loop.length)
  const kilobits = Math.min(64, Math.floor((LARGEST_BYTES * 8 * 0.95) / (around.length / RATE) / 1000))
  const input = ['-f', 'f32le', '-ar', String(RATE), '-ac', '1', '-i', '-']
  const output = [
    '-c:a',
    'aac',
    '-aac_coder',
    'fast',
    '-b:a',
    `${kilobits}k`,
    '-movie_timescale',
    String(RATE),
    '-movflags',
    '+faststart',
  ]
  const { status, stderr } = spawnSync(
    'ffmpeg',
    ['-v', 'error', '-y', ...input, ...output, '-bitexact', file],
    {
      input: Buffer.from(around.buffer),
    },
  )
  if (status !== 0) throw new Error(`ffmpeg: ${stderr}`)

  const bytes = readFileSync(file)
  const field = (/** @type {string} */ box, /** @type {number} */ at) => bytes.indexOf(box) + 4 + at
  const edit = field('elst', 8)
  bytes.writeUInt32BE(loop.length, edit)
  bytes.writeUInt32BE(bytes.readUInt32BE(edit + 4) + ROUND, edit + 4)
  bytes.writeUInt32BE(loop.length, field('mvhd', 16))
  bytes.writeUInt32BE(loop.length, field('tkhd', 20))
  writeFileSync(file, bytes)
}

/** @param {Float32Array} loop */
function levelled(loop) {
  const middle = loop.reduce((sum, sample) => sum + sample, 0) / loop.length
  const centred = loop.map((sample) => sample - middle)
  const loudness = Math.sqrt(centred.reduce((sum, sample) => sum + sample * sample, 0) / loop.length)
  const peak = centred.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  const gain = Math.min(LOUDNESS / loudness, HIGHEST_PEAK / peak)
  return centred.map((sample) => sample * gain)
}

mkdirSync(FOLDER, { recursive: true })
const asked = process.argv.slice(2)
for (const [name, make] of Object.entries(SOUNDS)) {
  if (asked.length > 0 && !asked.includes(name)) continue
  seed = 1
  const loop = levelled(make())
  const file = `${FOLDER}/${name}.m4a`
  encode(file, loop)
  const { size } = statSync(file)
  if (size > LARGEST_BYTES) throw new Error(`${name} is too large: ${size} bytes`)
  console.log(`${name.padEnd(8)} ${(loop.length / RATE).toFixed(1)} s  ${Math.round(size / 1000)} KB`)
}
