/** How the light moves: softly, and drawn only when an eye could tell. */

export const mix = (from: number, to: number, share: number) => from + (to - from) * share

/** Goes towards a target, quickly at first; `pace` is the time in which two thirds of the way are done. */
export const approach = (current: number, target: number, seconds: number, pace: number) =>
  mix(current, target, 1 - Math.exp(-seconds / pace))

/**
 * Answers whether a picture has to be drawn again: some value differs from the one drawn last by
 * the smallest step that can be seen.
 */
export function visibleChanges(steps: readonly number[]) {
  let drawn: readonly number[] | undefined
  return (values: readonly number[]): boolean => {
    const hasChanged = steps.some((step, index) => {
      const before = drawn?.[index]
      return before === undefined || Math.abs((values[index] ?? 0) - before) >= step
    })
    if (hasChanged) drawn = values
    return hasChanged
  }
}

const LATE_SECONDS = 0.08
const REST_MS = 60

/** Twenty pictures a second on most displays: a soft light moves no more smoothly with sixty. */
const BETWEEN_PICTURES_MS = 42

/**
 * Calls `draw` in time with the display until it is stopped. `draw` answers whether anything was to be seen; when not,
 * or when the device can't keep up, the next picture waits a little longer.
 */
export function runFrames(draw: (now: number, seconds: number) => boolean): () => void {
  let before = performance.now()
  let frame = 0
  let rest: ReturnType<typeof setTimeout> | undefined

  const ask = () => {
    frame = requestAnimationFrame(step)
  }
  function step(now: number) {
    const seconds = Math.max(0, now - before) / 1000
    before = now
    if (draw(now, seconds) && seconds <= LATE_SECONDS) rest = setTimeout(ask, BETWEEN_PICTURES_MS)
    else rest = setTimeout(look, REST_MS)
  }
  // A frame of the display costs the page something even when nothing changes; a look doesn't.
  function look() {
    if (document.hidden) ask()
    else step(performance.now())
  }
  ask()
  return () => {
    cancelAnimationFrame(frame)
    clearTimeout(rest)
  }
}
