/** When a drag over the page is meant to turn it. Ways are px, speeds px a ms. */
const SWIPE_PX = 60
const FLICK_PX = 16
const FLICK_SPEED = 0.35

type Sample = { x: number; time: number }

export type Drag = {
  x: number
  y: number
  lock?: 'along' | 'down'
  samples: Sample[]
  isMouse: boolean
  width: number
}

/** Which way a finished drag turns: -1 towards the left, 1 towards the right, 0 not at all. */
export function swipeOf(drag: Drag, x: number, y: number): -1 | 0 | 1 {
  const way = x - drag.x
  const side = way < 0 ? -1 : 1
  if (drag.lock !== 'along') {
    return Math.abs(way) > SWIPE_PX && Math.abs(way) > 2 * Math.abs(y - drag.y) ? side : 0
  }
  if (Math.abs(way) > SWIPE_PX) return side
  const first = drag.samples[0]
  const last = drag.samples.at(-1)
  const time = first && last ? last.time - first.time : 0
  const speed = first && last && time > 0 ? (last.x - first.x) / time : 0
  const isFlick = Math.abs(speed) > FLICK_SPEED && Math.sign(speed) === side && Math.abs(way) > FLICK_PX
  return isFlick ? side : 0
}
