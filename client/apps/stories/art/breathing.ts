/** A clip that plays, fades, rests for a breath and begins again. */

import { quietly } from '../../../core/platform/jobs'

const FADE_OUT_MS = 1_400
const REST_MS = 850
const FADE_IN_MS = 1_100
/**
 * Caps the wait for a seek, so that a clip whose seek is never reported still comes back after its
 * rest.
 */
const LONGEST_SEEK_MS = 2_500
const BACK_MS = 250
/** A change of style gets this long to finish before the next one. */
const MARGIN_MS = 20
/** A shorter clip plays to its very end before it fades. */
const SHORTEST_S = 1.8
/**
 * The share of speed lost by the end of a fade-out: the rate sinks from 1 to 0.55.
 */
const SLOWDOWN = 0.45
const EASING = 'cubic-bezier(0.37, 0, 0.63, 1)'

type Phase = 'play' | 'fadeOut' | 'breathe' | 'fadeIn'

export type Breathing = { run: (isOn: boolean) => void; wake: () => void; stop: () => void }

/**
 * The cycle goes from `play` through `fadeOut`, `breathe` and `fadeIn` back to `play`. `phase`
 * says where it stands, and `plan` decides which pending steps still count.
 */
export function startBreathing(video: HTMLVideoElement, onBreathe: (isResting: boolean) => void): Breathing {
  let phase: Phase = 'play'
  let isRunning = false
  /** Counts up whenever everything planned is off. */
  let plan = 0

  // Timers and frame loops aren't cancelled one by one: raising `plan` makes them find themselves
  // outdated. So a step calls this before it plans anything new, or its own timers would die too.
  const clear = (isBreath = false) => {
    plan++
    if (!isBreath) onBreathe(false)
  }
  const after = (ms: number, step: () => void) => {
    const own = plan
    setTimeout(() => own === plan && step(), ms)
  }
  const eachFrame = (step: () => void) => {
    const own = plan
    const frame = () => {
      if (own !== plan) return
      step()
      requestAnimationFrame(frame)
    }
    requestAnimationFrame(frame)
  }

  const look = (opacity: string, blurPx: number, ms = 0, easing = EASING) => {
    video.style.transition = ms > 0 ? `opacity ${ms}ms ${easing}, filter ${ms}ms ${easing}` : 'none'
    video.style.opacity = opacity
    video.style.filter = `blur(${blurPx}px)`
  }
  const clearLook = () => {
    video.style.transition = ''
    video.style.opacity = ''
    video.style.filter = ''
  }
  const setRate = (rate: number) => {
    try {
      video.playbackRate = rate
    } catch {
      // Some engines know only the normal speed.
    }
  }
  const play = () => void quietly(() => video.play())

  const playOn = () => {
    phase = 'play'
    clearLook()
    play()
    watchEnd()
  }

  // With 2 s of a 10 s clip played, the next look comes after 8000 - 1400 = 6600 ms. Past the fade
  // point, a paused clip or one of at most 1.8 s is looked at again every 1400 ms; the short one
  // fades through `ended`.
  const watchEnd = () => {
    if (phase !== 'play') return
    const untilFadeMs = (video.duration - video.currentTime) * 1000 - FADE_OUT_MS
    if (video.duration > SHORTEST_S && !video.paused && untilFadeMs <= 0) return fadeOut()
    // A length that isn't known yet is asked for again.
    const isAhead = untilFadeMs > 0 && Number.isFinite(untilFadeMs)
    after(isAhead ? Math.max(MARGIN_MS, untilFadeMs) : FADE_OUT_MS, watchEnd)
  }

  const fadeOut = () => {
    if (phase === 'fadeOut' || phase === 'breathe') return
    clear()
    phase = 'fadeOut'
    look('0', 5, FADE_OUT_MS)
    const start = performance.now()
    eachFrame(() => {
      const share = Math.min(1, (performance.now() - start) / FADE_OUT_MS)
      // The rate drops fast at first, then gently: halfway it is 1 - 0.45 * 0.75 = 0.6625.
      if (!video.paused) setRate(1 - SLOWDOWN * (1 - (1 - share) ** 2))
    })
    after(FADE_OUT_MS + MARGIN_MS, breathe)
  }

  const breathe = () => {
    clear(true)
    // Read after `clear`, so it names this very breath. A later pause or wake raises `plan`, and
    // the promise below then changes nothing.
    const own = plan
    phase = 'breathe'
    video.pause()
    setRate(1)
    look('0', 4)
    onBreathe(true)
    // Rest and rewind run side by side: the breath takes at least 850 ms, and a slow seek
    // stretches it to about 2500 ms.
    const rest = new Promise<void>((resolve) => after(REST_MS, resolve))
    void Promise.all([rest, rewind(video)]).then(() => {
      if (own !== plan || !isRunning) return
      onBreathe(false)
      fadeIn()
    })
  }

  const fadeIn = () => {
    phase = 'fadeIn'
    setRate(1)
    play()
    const own = plan
    // The video stays hidden until a frame is presented, so the fade doesn't start on a picture
    // that isn't there yet.
    onNextFrame(video, () => {
      if (own !== plan) return
      look('1', 0, FADE_IN_MS)
      after(FADE_IN_MS + MARGIN_MS, () => {
        phase = 'play'
        clearLook()
        watchEnd()
      })
    })
  }

  const onEnded = () => {
    if (phase === 'play' && isRunning) fadeOut()
  }
  video.addEventListener('ended', onEnded)

  return {
    run(isOn) {
      if (isOn === isRunning) return
      isRunning = isOn
      if (isOn) {
        if (phase === 'breathe') return breathe()
        return video.ended ? fadeOut() : playOn()
      }
      clear()
      video.pause()
      setRate(1)
      // A fade that is cut short goes back to full view and counts as `play`. A breath keeps its
      // phase and stays hidden, so that `run(true)` can begin it again.
      if (phase !== 'fadeOut' && phase !== 'fadeIn') return
      phase = 'play'
      look('1', 0, BACK_MS, 'ease-out')
    },
    wake() {
      clear()
      phase = 'play'
      setRate(1)
      clearLook()
      if (isRunning) playOn()
    },
    stop() {
      clear()
      video.removeEventListener('ended', onEnded)
    },
  }
}

/** Goes back to the start; an engine that can't, or takes too long, counts as done. */
function rewind(video: HTMLVideoElement): Promise<void> {
  return new Promise((resolve) => {
    const needsSeek = video.readyState >= HTMLMediaElement.HAVE_METADATA && video.currentTime > 0.01
    try {
      // Listens before the jump, so the event can't be missed. The timeout may resolve as well; a
      // promise heeds just the first call.
      if (needsSeek) video.addEventListener('seeked', () => resolve(), { once: true })
      video.currentTime = 0
    } catch {
      return resolve()
    }
    if (!needsSeek) return resolve()
    setTimeout(resolve, LONGEST_SEEK_MS)
  })
}

function onNextFrame(video: HTMLVideoElement, callback: () => void) {
  if ('requestVideoFrameCallback' in video) video.requestVideoFrameCallback(callback)
  else requestAnimationFrame(() => requestAnimationFrame(callback))
}
