/** Sleep sounds in a browser: one file in an endless loop, whose fade is handed to the audio clock ahead. */

import { holdAudioSession } from '../../../core/platform/audioSession'
import { inTime, quietly } from '../../../core/platform/jobs'
import { fadeGain } from '../light/fade'

const SAMPLE_RATE = 44_100
const RESUME_LIMIT_MS = 1_000
const MOST_BUFFERS = 2
const FADE_POINTS = 64
/** A curve may not begin in the audio clock's past. */
const CURVE_DELAY_SECONDS = 0.01
const VOLUME_GLIDE_SECONDS = 0.05

type WebSound = {
  url: string
  /** When it ends, in ms since the epoch; null plays on. */
  end: number | null
  fadeMs: number
  /** Above 0, at most 1. */
  volume: number
  onEnd: () => void
}

type Loop = {
  url: string
  fade: GainNode
  volume: GainNode
  source: AudioBufferSourceNode
  onEnd: () => void
}

let context: AudioContext | undefined
let loop: Loop | undefined
let endTimer: ReturnType<typeof setTimeout> | undefined
/** Every start and every stop is a new one: what began under an older one gives up. */
let generation = 0
let letGoOfSession = () => {}

/**
 * Plays a sound in place of the one before; the same one plays on without a gap. Rejects when its file can't be had.
 * `session` is how the system treats the sound, where it asks.
 */
export async function playWebLoop(sound: WebSound, session = 'playback'): Promise<void> {
  if (loop?.url === sound.url && context?.state === 'running') return adjust(loop, context, sound)
  stopWebLoop()
  generation++
  const start = generation
  letGoOfSession = holdAudioSession(session)
  if (context && context.state !== 'running' && context.state !== 'suspended') await closeAudioContext()
  if (!(await ensureAudioContext())) {
    await closeAudioContext()
    await ensureAudioContext()
  }
  if (start !== generation) return
  const buffer = await loadSoundBuffer(sound.url).catch((error) => {
    if (start === generation) stopWebLoop()
    throw error
  })
  if (start !== generation || !context) return

  const source = new AudioBufferSourceNode(context, { buffer, loop: true })
  const fade = new GainNode(context)
  const volume = new GainNode(context, { gain: sound.volume })
  source.connect(fade).connect(volume).connect(context.destination)
  loop = { url: sound.url, fade, volume, source, onEnd: sound.onEnd }
  scheduleFadeOut(context, fade, sound)
  source.start()
}

export function stopWebLoop() {
  generation++
  clearTimeout(endTimer)
  loop?.source.stop()
  loop?.source.disconnect()
  loop = undefined
  letGoOfSession()
}

function adjust(running: Loop, { currentTime }: AudioContext, sound: WebSound) {
  running.onEnd = sound.onEnd
  running.volume.gain.setTargetAtTime(sound.volume, currentTime, VOLUME_GLIDE_SECONDS)
  if (context) scheduleFadeOut(context, running.fade, sound)
}

function scheduleFadeOut({ currentTime }: AudioContext, { gain }: GainNode, { end, fadeMs }: WebSound) {
  const now = Date.now()
  clearTimeout(endTimer)
  gain.cancelScheduledValues(0)
  gain.setValueAtTime(fadeGain(now, end, fadeMs), currentTime)
  if (end === null) return
  const start = Math.max(now, end - fadeMs)
  if (start < end) {
    const curve = Float32Array.from({ length: FADE_POINTS }, (_, point) =>
      fadeGain(start + ((end - start) * point) / (FADE_POINTS - 1), end, fadeMs),
    )
    const begin = currentTime + (start - now) / 1000 + CURVE_DELAY_SECONDS
    gain.setValueCurveAtTime(curve, begin, (end - start) / 1000)
  }
  endTimer = setTimeout(
    () => {
      const onEnd = loop?.onEnd
      stopWebLoop()
      onEnd?.()
    },
    Math.max(0, end - now),
  )
}

/** Answers whether sound can be heard; without a tap a browser may keep it silent. */
async function ensureAudioContext(): Promise<boolean> {
  try {
    context ??= new AudioContext({ sampleRate: SAMPLE_RATE })
  } catch {
    return false
  }
  const current = context
  await inTime(
    quietly(() => current.resume()),
    RESUME_LIMIT_MS,
    undefined,
  )
  return current.state === 'running'
}

async function closeAudioContext() {
  const closing = context
  context = undefined
  await quietly(() => closing?.close())
}

/** Decoded sounds by their address, the last used one at the end: minutes of sound take much memory. */
const buffers = new Map<string, Promise<AudioBuffer>>()

function loadSoundBuffer(url: string): Promise<AudioBuffer> {
  const buffer = buffers.get(url) ?? decode(url, context)
  buffers.delete(url)
  buffers.set(url, buffer)
  for (const oldest of [...buffers.keys()].slice(0, -MOST_BUFFERS)) buffers.delete(oldest)
  buffer.catch(() => {
    if (buffers.get(url) === buffer) buffers.delete(url)
  })
  return buffer
}

async function decode(url: string, before: AudioContext | undefined): Promise<AudioBuffer> {
  const answer = await fetch(url)
  if (!answer.ok) throw new Error(`Sound not available: ${answer.status}`)
  const bytes = await answer.arrayBuffer()
  const decoder = context ?? before
  if (!decoder) throw new Error('No audio context')
  return decoder.decodeAudioData(bytes)
}
