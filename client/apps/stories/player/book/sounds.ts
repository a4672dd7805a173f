/** The sounds of a book: one at a time, each at its own volume. */

import { platform } from '../../../../core/platform/app'
import { quietly } from '../../../../core/platform/jobs'
import { createStore, type Store } from '../../../../core/platform/store'
import { funnelDaily } from '../../../../core/reports/funnel'
import { apiUrl } from '../../../../core/request/hosts'
import { sfxKey, sfxPath } from '../../media/addresses'

export type BookSounds = {
  /** The key of the sound that plays now. */
  playing: Store<string | undefined>
  /** Plays a sound, or stops it when it is the one playing. */
  play: (key: string, id: string, volume?: number) => void
  /** Stops whatever plays and lets the audio graph go. */
  close: () => void
}

type Graph = { context: AudioContext; gain: GainNode; element?: HTMLAudioElement }
type Stop = () => void

export function createBookSounds(localUrl: (key: string) => string | undefined): BookSounds {
  const playing = createStore<string | undefined>(undefined)
  let graph: Graph | undefined
  let stopCurrent: Stop | undefined

  const stop = () => {
    stopCurrent?.()
    stopCurrent = undefined
    playing.set(undefined)
  }

  const play = (key: string, id: string, volume = 1) => {
    const wasPlaying = playing.get() === key
    stop()
    if (wasPlaying) return
    funnelDaily('st-book-sfx')
    const url = localUrl(sfxKey(id)) ?? apiUrl(sfxPath(id))
    playing.set(key)
    let isOver = false
    const onOver = () => {
      if (isOver) return
      isOver = true
      stopCurrent = undefined
      playing.set(undefined)
    }
    if (volume !== 1) graph ??= openGraph()
    const begun = startSound(url, volume, graph, onOver)
    // A start that failed at once is over before there is anything to stop.
    if (isOver) return
    stopCurrent = () => {
      isOver = true
      begun()
    }
  }

  const close = () => {
    stop()
    const context = graph?.context
    graph = undefined
    if (context) void quietly(() => context.close())
  }

  return { playing, play, close }
}

function startSound(url: string, volume: number, graph: Graph | undefined, onOver: () => void): Stop {
  if (volume === 1 || !graph) return playElement(new Audio(url), onOver)
  // iOS plays an element past the graph, at full volume.
  if (platform() === 'ios') return playBuffer(url, volume, graph, onOver)
  return playElement(routedElement(url, volume, graph) ?? new Audio(url), onOver)
}

function openGraph(): Graph | undefined {
  try {
    const context = new AudioContext()
    const gain = context.createGain()
    gain.connect(context.destination)
    return { context, gain }
  } catch {
    return undefined
  }
}

/** An element can be routed only once, so all quiet sounds share one. */
function routedElement(url: string, volume: number, graph: Graph): HTMLAudioElement | undefined {
  try {
    if (!graph.element) {
      const element = new Audio()
      element.crossOrigin = 'anonymous'
      graph.context.createMediaElementSource(element).connect(graph.gain)
      graph.element = element
    }
    graph.gain.gain.value = volume
    graph.element.src = url
    void quietly(() => graph.context.resume())
    return graph.element
  } catch {
    return undefined
  }
}

function playElement(element: HTMLAudioElement, onOver: () => void): Stop {
  element.onended = onOver
  element.onerror = onOver
  element.play().catch(onOver)
  return () => {
    element.onended = null
    element.onerror = null
    element.pause()
  }
}

function playBuffer(url: string, volume: number, { context, gain }: Graph, onOver: () => void): Stop {
  const request = new AbortController()
  let source: AudioBufferSourceNode | undefined
  const load = async () => {
    const [answer] = await Promise.all([fetch(url, { signal: request.signal }), context.resume()])
    if (!answer.ok) throw new Error(`Sound not available: ${answer.status}`)
    const buffer = await context.decodeAudioData(await answer.arrayBuffer())
    if (request.signal.aborted) return
    source = context.createBufferSource()
    source.buffer = buffer
    gain.gain.value = volume
    source.connect(gain)
    source.onended = onOver
    source.start()
  }
  load().catch(onOver)
  return () => {
    request.abort()
    if (source) source.onended = null
    source?.stop()
  }
}
