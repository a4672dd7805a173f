/** Waiting that follows the page and not the clock, for tests of what is drawn: they hold on a busy machine. */
import { vi } from 'vitest'

/** A change is drawn, then what its effects change, and then what follows from that. */
const FRAMES = 3
/** A step back that the browser swallowed never lands. */
const MOST_FRAMES = 300
/** Time passes in steps, so that the page can begin what follows from the last one. */
const STEP_MS = 50

// Taken before a test puts a clock of its own in their place.
const { requestAnimationFrame: nextFrame, setTimeout: nextTurn } = globalThis

/** Steps in the history that were asked for and have not landed. */
let stepsUnderWay = 0
const go = history.go.bind(history)
history.go = (distance) => {
  stepsUnderWay += 1
  go(distance)
}
history.back = () => history.go(-1)
history.forward = () => history.go(1)
addEventListener('popstate', () => {
  stepsUnderWay -= 1
})

/** Resolves when the page shows all that the last change or step back led to. */
export async function settled() {
  // A screen that fades into the next one changes only when the browser has taken its picture.
  await document.activeViewTransition?.finished
  let left = FRAMES
  for (let frame = 0; left > 0 && frame < MOST_FRAMES; frame += 1) {
    await draw(0)
    left = stepsUnderWay > 0 ? FRAMES : left - 1
  }
  stepsUnderWay = 0
}

/** Lets this time pass on the test's own clock, which `vi.useFakeTimers` put in place. */
export async function pass(ms: number) {
  await draw(0)
  for (let left = ms; left > 0; left -= STEP_MS) await draw(Math.min(left, STEP_MS))
  await settled()
}

async function draw(ms: number) {
  if (ms > 0) vi.advanceTimersByTime(ms)
  await new Promise<void>((resolve) => nextFrame(() => nextTurn(resolve)))
  if (vi.isFakeTimers()) vi.advanceTimersByTime(0)
}
