const STEP_MS = 50
const FIRST_FADE_MS = 3_000
const LATER_FADE_MS = 500

/**
 * Lets the voice come in softly after every silence, but never inside an intro.
 * Answers how to stop a fade that is under way; the signal ends it all.
 */
export function fadeInAudio(audio: HTMLAudioElement, introMs: number, signal?: AbortSignal): () => void {
  let ramp: ReturnType<typeof setInterval> | undefined
  const isInIntro = () => audio.currentTime * 1000 < introMs

  function stopRamp() {
    clearInterval(ramp)
    ramp = undefined
  }

  function silence() {
    stopRamp()
    audio.volume = isInIntro() ? 1 : 0
  }

  function comeIn() {
    if (isInIntro()) {
      stopRamp()
      audio.volume = 1
      return
    }
    if (ramp !== undefined || audio.volume === 1) return
    const lastsMs = audio.currentTime < 1 ? FIRST_FADE_MS : LATER_FADE_MS
    const beganAt = performance.now()
    // Behind a locked screen the steps come seldom, so the clock says how loud the voice is.
    ramp = setInterval(() => {
      audio.volume = Math.min(1, (performance.now() - beganAt) / lastsMs)
      if (audio.volume === 1) stopRamp()
    }, STEP_MS)
  }

  audio.volume = introMs > 0 ? 1 : 0
  audio.addEventListener('pause', silence, { signal })
  audio.addEventListener('waiting', silence, { signal })
  audio.addEventListener('playing', comeIn, { signal })
  return stopRamp
}
