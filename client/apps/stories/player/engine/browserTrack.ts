import { quietly } from '../../../../core/platform/jobs'
import { NetError } from '../../../../core/request/errors'
import { fadeInAudio } from './fade'
import { readSpeed } from './settings'
import { IDLE, type TrackHandle, type TrackOptions } from './track'

const REPORTED_EVENTS = ['play', 'pause', 'ended', 'timeupdate', 'loadedmetadata'] as const

/** Safari lets only an element start by itself that a tap once started, so each story hands it to the next. */
let spare: HTMLAudioElement | undefined

/** Answers where the file of a narration is; the track lets go of an object URL when it has no more use for it. */
export type FindFile = (signal: AbortSignal) => Promise<string>

/** Plays a narration through an audio element. */
export function openBrowserTrack(options: TrackOptions, findFile: FindFile): TrackHandle {
  const { isPlay = false, introMs = 0, onState, onError } = options
  const closing = new AbortController()
  let speed = isPlay ? 1 : readSpeed()
  let loading: Promise<void> | undefined
  let audio: HTMLAudioElement | undefined
  let hearing: AbortController | undefined
  let stopFade: (() => void) | undefined

  async function load() {
    onState({ ...IDLE, wait: true })
    try {
      const address = await findFile(closing.signal)
      if (closing.signal.aborted) URL.revokeObjectURL(address)
      else takeFile(address)
    } catch (error) {
      if (!closing.signal.aborted) fail(error)
    }
  }

  /** The next wish to play fetches the file again. */
  function fail(error: unknown) {
    loading = undefined
    onState(IDLE)
    onError(error)
  }

  function takeFile(address: string) {
    const element = spare ?? new Audio()
    spare = undefined
    element.preload = 'auto'
    element.volume = 1
    element.src = address
    audio = element
    setSpeed(speed)
    hearing = new AbortController()
    const { signal } = hearing
    element.addEventListener('error', refuse, { signal })
    for (const event of REPORTED_EVENTS) element.addEventListener(event, () => report(element), { signal })
    if (!isPlay) stopFade = fadeInAudio(element, introMs, signal)
    report(element)
  }

  /** What came was no narration, but a page, as from the gate of a hotel's network. */
  function refuse() {
    letGo()
    fail(new NetError())
  }

  function letGo() {
    hearing?.abort()
    stopFade?.()
    if (!audio) return
    audio.pause()
    URL.revokeObjectURL(audio.src)
    audio.removeAttribute('src')
    spare = audio
    audio = undefined
  }

  function report(element: HTMLAudioElement) {
    onState({
      playing: !element.paused,
      at: element.currentTime,
      len: Number.isFinite(element.duration) ? element.duration : 0,
      ended: element.ended,
      wait: false,
      noise: null,
    })
  }

  /** Acts at once when the file is there: browsers allow sound only within the tap that asks for it. */
  async function withAudio(act: (element: HTMLAudioElement) => void) {
    if (!audio) {
      loading ??= load()
      await loading
    }
    if (audio) act(audio)
  }

  function setSpeed(rate: number) {
    speed = rate
    if (!audio) return
    audio.defaultPlaybackRate = rate
    audio.playbackRate = rate
  }

  loading = load()
  return {
    play: () => void withAudio(resume),
    pause() {
      if (loading) void withAudio((element) => element.pause())
    },
    from: (at) =>
      void withAudio((element) => {
        jump(element, at)
        report(element)
        resume(element)
      }),
    seek: (at) => {
      if (audio) jump(audio, at)
    },
    rate: setSpeed,
    hush: () => {},
    close() {
      closing.abort()
      letGo()
    },
    now: () => audio?.currentTime ?? 0,
  }
}

function resume(element: HTMLAudioElement) {
  // A browser may refuse to start without a tap; the button then stays on "play".
  if (element.paused) void quietly(() => element.play())
}

function jump(element: HTMLAudioElement, at: number) {
  const length = Number.isFinite(element.duration) ? element.duration : 0
  element.currentTime = length > 0 ? Math.min(Math.max(0, at), length) : at
}
