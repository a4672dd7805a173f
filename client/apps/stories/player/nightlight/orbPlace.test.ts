/*
 * Checks that the orb, ripples left out, fits into the height above the panel.
 */
import { expect, test } from 'vitest'
import { orbMover } from './orbPlace'

const FRAME = {
  tone: 'warm',
  gain: 1,
  env: 0,
  pulse: 0,
  activeSlot: 0,
  slotCount: 4,
  reducedMotion: true,
  dt: 0,
} as const

test.each([
  ['phone', 390, 844, 240],
  ['small phone', 320, 568, 80],
  ['tablet', 820, 1180, 550],
])('on a %s the whole orb can be seen above the panel', (_, width, height, free) => {
  // Reduced motion makes the mover arrive in one call. On the small phone 80 px leave a radius of
  // about 33.
  const { top, radius } = orbMover()({ ...FRAME, room: free / height }, { width, height })
  const [middle, size] = [top * height, radius * width]
  expect(middle - size).toBeGreaterThan(0)
  expect(middle + size).toBeLessThan(free)
  expect(size).toBeGreaterThan(30)
})
