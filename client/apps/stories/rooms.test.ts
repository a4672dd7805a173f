/*
 * Reads the source of the files in the rooms as text, turns their relative imports into a graph
 * from room to room, and fails when a chain of imports leads from a room back to itself. A failure
 * shows the chain, with one importing file for each step.
 */
import { expect, it } from 'vitest'

const files = import.meta.glob<string>(['/client/apps/stories/*/**/*.{ts,tsx}', '!**/*.test.*'], {
  query: '?raw',
  import: 'default',
  eager: true,
})
const IMPORTS = /(?:from|import\() ?'(\.\.?\/[^']+)'/g

/** Which rooms each room takes something from, and a file that does so. */
function arrows() {
  const rooms = new Map<string, Map<string, string>>()
  for (const [path, text] of Object.entries(files)) {
    for (const [, target = ''] of text.matchAll(IMPORTS)) {
      // From search/Search.tsx, ../browse/LongList resolves to the room browse; a target outside
      // the rooms gives undefined and is skipped.
      const [from, to] = [path, new URL(target, `file://${path}`).pathname].map(roomOf)
      if (!from || !to || from === to) continue
      const used = rooms.get(from) ?? new Map<string, string>()
      rooms.set(from, used.set(to, `${path} imports ${target}`))
    }
  }
  return rooms
}

const roomOf = (path: string) => /\/apps\/stories\/(\w+)\//.exec(path)?.[1]

it('no room takes anything from one that stands on it', () => {
  const rooms = arrows()
  /** The arrows that lead from one room to another, if any do. */
  function wayTo(goal: string, from: string, seen = new Set<string>()): string[] | undefined {
    for (const [room, file] of rooms.get(from) ?? []) {
      if (room === goal) return [file]
      if (seen.has(room)) continue
      const way = wayTo(goal, room, seen.add(room))
      if (way) return [file, ...way]
    }
    return undefined
  }
  // With no files matched, the loop below would pass without checking anything.
  expect(rooms.size).toBeGreaterThan(1)
  for (const room of rooms.keys()) expect(wayTo(room, room)).toBeUndefined()
})
