/*
 * Pins the numbers behind the play games with small worked inputs: age bands and targets, the
 * places of things in a scene, the ranking of practised skills and the count of pictures. The
 * cases call plain functions and share no state, so they can run in any order.
 */
import { expect, test } from 'vitest'
import { bodyPartBox, gameBoxes, tracePath } from './gameBoxes'
import { countTarget, gameAgeBand, sortCriterion, topSkills } from './playTables'
import { ageBand, plannedScenes } from './vocabulary'

test('games fit the child’s age', () => {
  expect([1, 2, 3, 3.5, 4, 6].map(gameAgeBand)).toEqual([2, 2, 3, 3, 4, 4])
  expect([3, 3.5, 5, 5.5].map(ageBand)).toEqual([0, 1, 1, 2])
  expect([countTarget(4, 9), countTarget(4, 1), countTarget(4), countTarget(2)]).toEqual([5, 2, 5, 3])
  expect([sortCriterion(3, 1), sortCriterion(4, 1), sortCriterion(4, 2)]).toEqual(['color', 'both', 'shape'])
})

// Inherited names such as `toString` must count as unknown games. The line runs through the middle
// of its box: 0.5 + 0.2 / 2 = 0.6.
test('things stand where the scene wants them, else where the game does', () => {
  expect(gameBoxes('route')).toBeUndefined()
  expect(gameBoxes('toString')).toBeUndefined()
  expect(gameBoxes('say', { hero: [0, 0, 1] })).toEqual({ prop: [0.47, 0.3, 0.12, 0.18], hero: [0, 0, 1] })
  expect(bodyPartBox('nose', [0.6, 0.34, 0.26, 0.4])).toEqual([0.694, 0.46, 0.073, 0.056])
  expect(tracePath('line', [0, 0.5, 1, 0.2])).toEqual([
    [0, 0.6],
    [1, 0.6],
  ])
  expect(tracePath('zigzag', [0, 0, 1, 1]).map(([, y]) => y)).toEqual([1, 0, 1, 0, 1, 0])
})

test('a story practises what most of its games do', () => {
  expect(topSkills(['say', 'blow', 'hide'], 1)).toEqual(['speech'])
  expect(topSkills([undefined, 'care', 'care', 'unknown'])).toEqual(['pretend', 'look'])
})

// Given minutes outweigh the length: 100 characters get 1 picture alone, but 4 with 10 minutes.
test.each([
  [2000, 5, 3],
  [100, undefined, 1],
  [2000, undefined, 3],
  [4000, undefined, 4],
  [100, 10, 4],
])('a text of %s characters and %s minutes gets %s pictures', (length, minutes, scenes) => {
  expect(plannedScenes(length, minutes)).toBe(scenes)
})
