/** The sounds of the games: one short tone after another, all from one audio graph. */

import { isNative } from '../../../../core/platform/app'
import { holdAudioSession } from '../../../../core/platform/audioSession'
import { quietly } from '../../../../core/platform/jobs'
import type { Tone } from './game'

const USUAL_GAIN = 0.14
const SILENCE = 0.001
const RISE_SECONDS = 0.012
/** Below this a tone is a drum's: rounder, and falling. */
const DRUM_HZ = 220

export type Toner = {
  /** Opens the graph; some phones let it start only inside a touch. */
  wake: () => void
  play: Tone
  close: () => void
}

export function createToner(): Toner {
  let graph: AudioContext | undefined
  let letGoOfSession = () => {}

  function wake() {
    if (typeof AudioContext === 'undefined') return
    // A silent switch would leave the voice to be heard, and the tones not. On a phone's shell the voice is its own.
    if (!graph && !isNative()) letGoOfSession = holdAudioSession('playback')
    graph ??= new AudioContext()
    const opened = graph
    if (opened.state !== 'running') void quietly(() => opened.resume())
  }

  return {
    wake: () => void quietly(async () => wake()),
    play: (frequency, seconds, gain) =>
      void quietly(async () => {
        wake()
        if (graph) sound(graph, frequency, seconds, gain)
      }),
    close() {
      const opened = graph
      graph = undefined
      letGoOfSession()
      void quietly(async () => opened?.close())
    },
  }
}

function sound(graph: BaseAudioContext, frequency: number, seconds = 0.22, gain = 1) {
  const isDrum = frequency < DRUM_HZ
  const start = graph.currentTime
  const end = start + seconds
  const voice = new OscillatorNode(graph, { type: isDrum ? 'triangle' : 'sine', frequency })
  voice.frequency.setValueAtTime(frequency, start)
  voice.frequency.exponentialRampToValueAtTime(frequency * (isDrum ? 0.55 : 0.97), end)
  const volume = new GainNode(graph, { gain: SILENCE })
  volume.gain.setValueAtTime(SILENCE, start)
  volume.gain.exponentialRampToValueAtTime(USUAL_GAIN * gain, start + RISE_SECONDS)
  volume.gain.exponentialRampToValueAtTime(SILENCE, end)
  voice.connect(volume).connect(graph.destination)
  voice.start(start)
  voice.stop(end + 0.01)
}
