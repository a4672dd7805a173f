/*
 * Pins down what a child sees while waiting: the countdown, the drops and their splats, and the
 * order in which pictures load. The functions get plain numbers and lists, so no clock or page is
 * needed.
 */
import { expect, test } from 'vitest'
import { nextSlides, slideKeys } from './slides'
import { nextDrop, secondsLeft, splatPath, waitProgress, withDrop } from './wait'

test('the wait counts down, then only says that it won’t be long, and never ends by itself', () => {
  expect([10, 21.5, 23].map(secondsLeft)).toEqual([12, 1, undefined])
  expect([0, 22].map(waitProgress)).toEqual([0, 92])
  expect(waitProgress(200)).toBeLessThan(100)
})

test('drops take turns in their colours, fifteen at most, and burst into the same splat each time', () => {
  // Ids 1 to 20 go in and the oldest five fall out, so the first one left is 6.
  const drops = Array.from({ length: 20 }, (_, at) => nextDrop(at + 1)).reduce(withDrop, [])
  expect([drops.length, drops[0]?.id, drops[2]?.colour]).toEqual([15, 6, '#ff6b6b'])
  expect(splatPath(100, 80, 30, 1)).toBe(splatPath(100, 80, 30, 1))
  expect(splatPath(100, 80, 30, 1)).not.toMatch(/NaN|undefined|\.\d\d/)
  expect(splatPath(100, 80, 30, 1).match(/[MQZ]/g)).toHaveLength(1 + 16 + 1 + 4 * 2)
})

test('of many pictures the nearest load first, two at a time', () => {
  const keys = Array.from({ length: 10 }, (_, at) => `${at}`)
  const next = (current: number, admitted: string[] = [], settled: string[] = []) =>
    nextSlides({
      keys,
      current,
      hasThumb: (index) => index !== 7,
      admitted: new Set(admitted),
      settled: new Set(settled),
    })
  expect(next(0)).toEqual(['2', '3'])
  // 7 has no thumb, so after 3 the next nearest is 8.
  expect(next(5)).toEqual(['3', '8'])
  // Two that are still loading fill both places; once 2 has settled, one place is free for 4.
  expect([next(0, ['2', '3']), next(0, ['2', '3'], ['2'])]).toEqual([[], ['4']])
  const owl = { src: { art: 'owl' }, title: 'Owl', thumb: null }
  expect(slideKeys([owl, { ...owl, src: { cast: 'owl' } }, owl])).toEqual([
    'art:owl:0',
    'cast:owl:0',
    'art:owl:1',
  ])
})
