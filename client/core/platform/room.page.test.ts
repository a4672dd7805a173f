import { afterEach, beforeEach, expect, test } from 'vitest'
import { hasRoom, makeRoom } from './room'
import { connectRoom, safeKeys, safeSet } from './storage'

connectRoom(makeRoom)

const STORY = 'stories.c.story.'
const LIBRARY = 'stories.c.lib.'

beforeEach(() => localStorage.clear())
afterEach(() => localStorage.clear())

/** Leaves no room for anything. */
function fill() {
  for (let size = 4_000_000, index = 0; size > 0; index++) {
    try {
      localStorage.setItem(`nuvika.filler${index}`, 'x'.repeat(size))
    } catch {
      size = Math.floor(size / 2)
    }
  }
}

test('in a full storage, what is worth less makes room: as much as is needed, and only if that helps', () => {
  for (const id of ['a', 'b', 'c', 'd']) localStorage.setItem(STORY + id, 'x'.repeat(1_000))
  for (const id of ['ru', 'en']) localStorage.setItem(LIBRARY + id, 'x'.repeat(10_000))
  fill()
  const left = () => safeKeys('stories.').length

  expect(safeSet('stories.saved.owl', 'x'.repeat(20_000))).toBe(false)
  expect(left()).toBe(6)
  expect(hasRoom('stories.saved.owl', 3_500)).toBe(true)
  expect(left()).toBe(6)

  expect(safeSet('stories.theme', 'x'.repeat(900))).toBe(true)
  expect(safeKeys(STORY)).toHaveLength(3)
  expect(safeSet(`${LIBRARY}de`, 'x'.repeat(9_000))).toBe(true)
  expect(safeKeys(LIBRARY)).toHaveLength(2)
  expect(safeKeys(STORY)).toHaveLength(3)
  expect(safeSet('nuvika:queue', 'x'.repeat(20_000))).toBe(true)
})
