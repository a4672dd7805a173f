/** What makes room in a full page storage. */

import { safeGet, safeKeys, safeRemove, write } from './storage'

const COPIES = 'stories.'
const OPENED_STORIES = 'stories.c.story.'
const LIBRARIES = 'stories.c.lib.'

/**
 * What the service can give again, least worth first. A library is what an evening without a network begins with:
 * only what this device alone knows may push out all of them.
 */
function worthLessThan(key: string): string[] {
  const opened = safeKeys(OPENED_STORIES)
  if (key.startsWith(LIBRARIES)) return [...safeKeys(LIBRARIES), ...opened]
  return key.startsWith(COPIES) ? opened : [...opened, ...safeKeys(LIBRARIES)]
}

/** Takes out as much as a value of this length can need; answers how to put it back. */
export function makeRoom(key: string, length: number): () => void {
  const taken = new Map<string, string>()
  let room = 0
  for (const copy of worthLessThan(key)) {
    const text = safeGet(copy)
    if (copy === key || text === null) continue
    taken.set(copy, text)
    safeRemove(copy)
    room += copy.length + text.length
    if (room >= key.length + length) break
  }
  return () => {
    for (const [copy, text] of taken) write(copy, text)
  }
}

/** Whether a value of this length would be kept. */
export function hasRoom(key: string, length: number): boolean {
  const trial = `${key}.room`
  const value = ' '.repeat(length)
  const putBack = write(trial, value) ? undefined : makeRoom(key, length)
  const fits = !putBack || write(trial, value)
  safeRemove(trial)
  putBack?.()
  return fits
}
