/*
 * Checks the numbers behind two touch games, without drawing anything. Puzzle places come from a
 * box, and points around a slot show how near is near enough. For tracing, denseWay cuts a road
 * into steps and follow turns a finger's place into one of them.
 */
import { expect, test } from 'vitest'
import { boxCentre, type FullBox } from './geometry'
import { fits, puzzlePlaces } from './puzzlePlaces'
import { denseWay, follow } from './tracing'

test('the pieces of a puzzle lie beside it, mixed, and each fits only near its own place', () => {
  const [first, second, third, fourth] = puzzlePlaces(4, [0.52, 0.2, 0.4, 0.52])
  expect([first?.slot, fourth?.slot]).toEqual([
    [0.52, 0.2, 0.2, 0.26],
    [0.72, 0.46, 0.2, 0.26],
  ])
  // Two rows of two, of which the first begins with the second piece.
  expect([second?.tray, fourth?.tray, first?.tray, third?.tray]).toEqual([
    { x: 18, y: 34.5 },
    { x: 40, y: 34.5 },
    { x: 18, y: 65.5 },
    { x: 40, y: 65.5 },
  ])
})

test.each([
  { name: 'a little beside', x: 8, y: 0, isIn: true },
  { name: 'as far below, which is less on the screen', x: 0, y: 13, isIn: true },
  { name: 'too far beside', x: 10, y: 0, isIn: false },
  { name: 'too far below', x: 0, y: 14, isIn: false },
])('a piece that is let go $name', ({ x, y, isIn }) => {
  const slot: FullBox = [0.5, 0.2, 0.2, 0.26]
  const centre = boxCentre(slot)
  expect(fits({ x: centre.x + x, y: centre.y + y }, slot)).toBe(isIn)
})

test('a star follows a finger along its road, and no finger that cuts the way short', () => {
  const way = denseWay([
    [0, 0.5],
    [0.5, 0.5],
    [0.505, 0.5],
  ])
  // 150 squares at 3 a step make 50 steps, the last stretch of 1.5 still gets one, and the start
  // makes 52.
  expect([way.length, way[1], way.at(-1)]).toEqual([52, [3, 100], [151.5, 100]])
  const finger = (across: number, down = 100) => ({ x: across / 3, y: down / 2 })
  // In order: 27 squares along is step 9; 17 beside still counts, 19 does not; 60 is beyond the 9
  // steps looked ahead; nothing leads back; step 50, the last but one, already counts as the end,
  // 51.
  expect([
    follow(way, 0, finger(27)),
    follow(way, 0, finger(27, 117)),
    follow(way, 0, finger(27, 119)),
    follow(way, 0, finger(60)),
    follow(way, 9, finger(0)),
    follow(way, 45, finger(150)),
  ]).toEqual([9, 9, 0, 0, 9, 51])
})
