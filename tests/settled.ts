/** Waiting that follows the page and not the clock, for tests of what is drawn: they hold on a busy machine. */
import { vi } from 'vitest'

/** A change is drawn, then what its effects change, and then what follows from that. */
const FRAMES = 3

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
addEventListener('popstate', () => {
  stepsUnderWay -= 1
})

/** Resolves when the page shows all that the last change or step back led to. */
export async function settled() {
  do {
    for (let frame = 0; frame < FRAMES; frame += 1) {
      await new Promise<void>((resolve) => nextFrame(() => nextTurn(resolve)))
      if (vi.isFakeTimers()) vi.advanceTimersByTime(0)
    }
  } while (stepsUnderWay > 0)
}

/** Lets this time pass on the test's own clock, which `vi.useFakeTimers` put in place. */
export async function pass(ms: number) {
  await settled()
  vi.advanceTimersByTime(ms)
  await settled()
}
