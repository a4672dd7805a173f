/*
 * Checks how the list of drawings stays right when the service fails, when something is saved
 * during a request and when another user signs in. The service is a mock whose answers are queued
 * one by one. The state of the module outlives a test, so a fresh load comes before each.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { steadyNow } from '../../../core/platform/steadyClock'
import { setToken } from '../../../core/session/token'
import { drawingsSince, familyDrawings, isPainted, noteDeleted, noteSaved, reloadDrawings } from './drawings'
import { fetchDrawings } from './requests'

// Vitest moves this above the imports, so the module under test gets the mock too.
vi.mock('./requests', () => ({ fetchDrawings: vi.fn() }))

const drawing = (id: string, layer = '') => ({ id, page: `${id}.little`, title: id, fills: {}, layer })
const tokenOf = (user: string) => `${btoa(`${user}:1`)}.signature`
const service = vi.mocked(fetchDrawings)

beforeEach(async () => {
  setToken(tokenOf('ann'))
  service.mockReset().mockResolvedValueOnce([drawing('owl')])
  await reloadDrawings()
})
afterEach(() => setToken(null))

test('a list that can’t be had leaves the last one, which still tells what is painted', async () => {
  service.mockRejectedValue(new Error('no line'))
  await expect(reloadDrawings()).rejects.toThrow('no line')
  noteSaved('fox.little')
  expect(familyDrawings.get()).toHaveLength(1)
  expect(['owl.little', 'fox.little', 'elk.little'].map(isPainted)).toEqual([true, true, false])
  // The page was known from the list alone, so taking the drawing out is enough to make it
  // unpainted.
  noteDeleted('owl')
  expect([familyDrawings.get(), isPainted('owl.little')]).toEqual([[], false])

  setToken(tokenOf('bob'))
  expect(isPainted('elk.little')).toBeUndefined()
})

test('a list that was asked for before the last save is never taken for the newest', async () => {
  let answer: (list: ReturnType<typeof drawing>[]) => void = () => {}
  service.mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)))
  const slow = reloadDrawings()
  expect(reloadDrawings()).toBe(slow)
  noteSaved('owl.little')
  // Queued for the second request, which the first load makes once it sees that its answer is out
  // of date.
  service.mockResolvedValueOnce([drawing('owl', 'new')])
  answer([drawing('owl', 'old')])
  expect(await slow).toEqual([drawing('owl', 'new')])

  const openedAt = steadyNow()
  service.mockResolvedValueOnce([drawing('owl', 'by another phone')])
  expect(await drawingsSince(openedAt)).toEqual([drawing('owl', 'by another phone')])
  expect(await drawingsSince(openedAt)).toBe(familyDrawings.get())
  // One from the setup, the slow one, its repeat, and the one for openedAt; the last question was
  // answered from the list.
  expect(service).toHaveBeenCalledTimes(4)
})
