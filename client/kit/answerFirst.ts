import type { TargetedMouseEvent } from 'preact'

/**
 * A frame of the display and a little more. A browser still takes what follows for the finger's own wish after a
 * short timer, so that a voice may begin.
 */
const DRAWN_MS = 20

/**
 * For a button whose work keeps a slow phone busy for several frames: it is seen to be pressed first. A second tap
 * meanwhile is the same wish.
 */
export const answerFirst =
  (work: () => void) =>
  ({ currentTarget: button }: TargetedMouseEvent<HTMLElement>) => {
    if (button.dataset.pressed !== undefined) return
    button.dataset.pressed = ''
    setTimeout(() => {
      delete button.dataset.pressed
      work()
    }, DRAWN_MS)
  }
