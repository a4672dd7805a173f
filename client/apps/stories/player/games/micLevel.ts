import { useEffect, useState } from 'preact/hooks'
import { quietly } from '../../../../core/platform/jobs'
import { closeMicrophone, hasMicrophone, openMicrophone } from '../../../../core/platform/microphone'
import { useLatest } from '../../../../kit/latest'
import { createLevelMeter } from './hearing'

const SAMPLES = 1024
const LONGEST_FRAME_SECONDS = 0.1

/** So much stands out from the noise of the room now, and so many seconds have gone by since the last call. */
type OnLevel = (level: number, seconds: number) => void

/**
 * Listens to the microphone while `isActive` and while the page is seen; it is off at all other times. False as soon as
 * there is none to be had.
 */
export function useMicLevel(isActive: boolean, onLevel: OnLevel): boolean {
  const [isUsable, setUsable] = useState(() => hasMicrophone() && typeof AudioContext !== 'undefined')
  const latest = useLatest(onLevel)
  const isListening = useSeen() && isActive && isUsable
  useEffect(() => {
    if (!isListening) return
    const listening = new AbortController()
    const { signal } = listening
    listen(signal, (level, seconds) => latest.current(level, seconds)).catch(() => {
      if (!signal.aborted) setUsable(false)
    })
    return () => listening.abort()
  }, [isListening])
  return isUsable
}

async function listen(signal: AbortSignal, onLevel: OnLevel) {
  const stream = await openMicrophone()
  let graph: AudioContext | undefined
  let frame = 0
  const stop = () => {
    cancelAnimationFrame(frame)
    closeMicrophone(stream)
    void quietly(() => graph?.close())
  }
  try {
    // The child may be through before the parent has allowed it.
    signal.throwIfAborted()
    // Safari lets it start without a touch only after the microphone was opened.
    graph = new AudioContext()
    void quietly(() => graph?.resume())
    const analyser = new AnalyserNode(graph, { fftSize: SAMPLES })
    new MediaStreamAudioSourceNode(graph, { mediaStream: stream }).connect(analyser)
    signal.addEventListener('abort', stop)

    const meter = createLevelMeter()
    const samples = new Float32Array(SAMPLES)
    let last = performance.now()
    const hear = (now: number) => {
      const seconds = Math.min(LONGEST_FRAME_SECONDS, Math.max(0, now - last) / 1000)
      last = now
      frame = requestAnimationFrame(hear)
      analyser.getFloatTimeDomainData(samples)
      onLevel(meter(loudnessOf(samples), seconds), seconds)
    }
    frame = requestAnimationFrame(hear)
  } catch (error) {
    stop()
    throw error
  }
}

const loudnessOf = (samples: Float32Array) =>
  Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length)

function useSeen(): boolean {
  const [isSeen, setSeen] = useState(!document.hidden)
  useEffect(() => {
    const look = () => setSeen(!document.hidden)
    document.addEventListener('visibilitychange', look)
    return () => document.removeEventListener('visibilitychange', look)
  }, [])
  return isSeen
}
