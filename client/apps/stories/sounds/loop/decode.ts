/** Reads the beginning of a sound file, however long the file is. */

import { inTime } from '../../../../core/platform/jobs'
import { SAMPLE_RATE } from './makeLoop'

const LONGEST_SECONDS = 120
/** A longer file is cut before it is decoded: an hour of it would take gigabytes. */
const LONGEST_WHOLE_SECONDS = 300
const LENGTH_LIMIT_MS = 5_000

/** One channel at 44,100 Hz. Rejects for what is no sound that this device knows. */
export async function decodeMono44k(file: Blob): Promise<Float32Array> {
  const seconds = await lengthOf(file)
  // A little more than is needed, since not every minute of a file is equally large.
  const share = seconds > LONGEST_WHOLE_SECONDS ? (2 * LONGEST_SECONDS) / seconds : 1
  const bytes = await file.slice(0, Math.ceil(file.size * share)).arrayBuffer()
  const context = new AudioContext()
  try {
    const sound = await context.decodeAudioData(bytes)
    const frames = Math.ceil(Math.min(sound.duration, LONGEST_SECONDS) * SAMPLE_RATE)
    const mono = new OfflineAudioContext(1, frames, SAMPLE_RATE)
    const source = new AudioBufferSourceNode(mono, { buffer: sound })
    source.connect(mono.destination)
    source.start()
    return (await mono.startRendering()).getChannelData(0)
  } finally {
    void context.close().catch(() => {})
  }
}

/** In seconds; a recording of this page doesn't tell its own, and is never long. */
async function lengthOf(file: Blob): Promise<number> {
  const address = URL.createObjectURL(file)
  const audio = new Audio()
  try {
    const length = new Promise<number>((resolve) => {
      audio.onloadedmetadata = () => resolve(Number.isFinite(audio.duration) ? audio.duration : 0)
      audio.onerror = () => resolve(0)
    })
    audio.preload = 'metadata'
    audio.src = address
    return await inTime(length, LENGTH_LIMIT_MS, 0)
  } finally {
    audio.removeAttribute('src')
    URL.revokeObjectURL(address)
  }
}
