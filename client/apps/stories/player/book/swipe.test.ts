/*
 * Runs swipeOf on made-up drags: the table covers those locked sideways, by distance and by flick,
 * the last test one locked downwards.
 */
import { expect, test } from 'vitest'
import { type Drag, swipeOf } from './swipe'

/** A drag along the page that ends after `way` px at `speed` px a ms. */
function dragged(way: number, speed: number): Drag {
  const last = { x: 200 + way, time: 100 }
  // Placed 40 ms back along the way; a negative speed puts it beyond the end, as if the finger
  // were returning.
  const first = { x: last.x - Math.sign(way) * speed * 40, time: 60 }
  return { x: 200, y: 300, lock: 'along', samples: [first, last], isMouse: false, width: 300 }
}

test.each([
  ['a slow short pull', 50, 0.1, 0],
  ['a quick short pull', 50, 0.5, 1],
  ['a flick', -20, 1, -1],
  ['a twitch', 15, 1, 0],
  ['a long slow pull', -61, 0.01, -1],
  ['a pull taken back at the end', 50, -0.5, 0],
])('%s', (_, way, speed, side) => {
  expect(swipeOf(dragged(way, speed), 200 + way, 300)).toBe(side)
})

test('a mostly vertical move turns nothing', () => {
  const drag: Drag = { ...dragged(70, 1), lock: 'down' }
  expect(swipeOf(drag, 270, 340)).toBe(0)
  expect(swipeOf(drag, 270, 330)).toBe(1)
})
