import { useEffect, useRef, useState } from 'preact/hooks'
import { quietly } from '../../../core/platform/jobs'
import { type TextKey, translate } from '../../../core/text/catalogue'
import { type Recording, recordVoice } from '../voices/microphone'
import { OWN_SOUND_LIMITS } from './ids'
import { decodeMono44k } from './loop/decode'
import { makeSoundLoop, SAMPLE_RATE } from './loop/makeLoop'
import { encodeWav16 } from './loop/wav'
import { stopSound } from './playback'

/** The end of a recording is laid over its beginning. */
const LONGEST_TAKE_MS = OWN_SOUND_LIMITS.maxMs + 1_500

export type MadeSound = {
  wav: Blob
  /** Where the page can play it. */
  url: string
  ms: number
  /** How loud it is from beginning to end, 0 to 1. */
  bars: number[]
}

type State = { recording?: Recording; made?: MadeSound; error?: string; isBusy?: boolean }

/** Makes a loop of what the microphone hears or of a file, and lets all go when the screen does. */
export function useOwnSound() {
  const [state, setState] = useState<State>({})
  const { made } = state
  const visit = useRef<AbortController>(undefined)
  useEffect(() => {
    visit.current = new AbortController()
    return () => visit.current?.abort()
  }, [])
  useEffect(() => (made ? () => URL.revokeObjectURL(made.url) : undefined), [made])

  const fail = (reason: TextKey) => setState({ error: translate(reason) })

  async function make(file: Blob) {
    const signal = visit.current?.signal
    setState({ isBusy: true })
    const sound = await quietly(() => decodeMono44k(file))
    if (signal?.aborted) return
    if (!sound) return fail('snd.own.badFile')
    const loop = makeSoundLoop(sound)
    if (loop.error) return fail(`snd.own.${loop.error}`)
    const { samples } = loop
    const wav = new Blob([encodeWav16(samples)], { type: 'audio/wav' })
    const ms = Math.round((samples.length / SAMPLE_RATE) * 1000)
    setState({ made: { wav, url: URL.createObjectURL(wav), ms, bars: barsOf(samples) } })
  }

  return {
    ...state,
    make,
    async record() {
      const signal = visit.current?.signal
      if (!signal || state.isBusy) return
      setState({ isBusy: true })
      // The microphone would hear it, too.
      stopSound()
      try {
        const recording = await recordVoice(signal, ({ audio }) => void make(audio), LONGEST_TAKE_MS)
        setState({ recording })
      } catch {
        if (!signal.aborted) fail('snd.own.noMic')
      }
    },
    drop: () => setState({}),
    /** While it is handed over it can't be changed; with an error it can be handed over again. */
    hold: (isBusy: boolean, error?: string) => setState({ made, isBusy, error }),
  }
}

const BARS = 34
const EVERY = 64
const FAINTEST = 0.01

function barsOf(samples: Float32Array): number[] {
  const width = Math.floor(samples.length / BARS)
  const peaks = Array.from({ length: BARS }, (_, bar) => {
    let peak = 0
    for (let at = bar * width; at < (bar + 1) * width; at += EVERY) {
      peak = Math.max(peak, Math.abs(samples[at] ?? 0))
    }
    return peak
  })
  const loudest = Math.max(FAINTEST, ...peaks)
  return peaks.map((peak) => peak / loudest)
}
