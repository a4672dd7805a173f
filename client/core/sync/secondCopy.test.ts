/*
 * Checks which queue a starting page ends up with when page storage and the database copy
 * disagree. The read of the copy stays open until a test calls `copy.read`, so page storage can
 * change or stay empty while `restoreOutbox` is waiting.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { TestStorage } from '../../../tests/phone/nodeShell'

vi.stubGlobal('indexedDB', {})
const copy = vi.hoisted(() => ({ read: (_: unknown) => {} }))
vi.mock('./shadow', () => ({
  readShadow: () => new Promise((resolve) => (copy.read = resolve)),
  writeShadow: async () => {},
}))

const [sleep, feeding] = ['sleep', 'feeding'].map((id) => ({ id, path: `/${id}s` }))

beforeEach(() => {
  // The queue lives in module variables, so each test has to import it anew.
  vi.resetModules()
  vi.stubGlobal('localStorage', new TestStorage())
})

test('a page that opens while another one writes takes nothing of that back', async () => {
  const { readQueue, restoreOutbox } = await import('./queue')
  const restored = restoreOutbox()
  localStorage.setItem('nuvika:queue', JSON.stringify([sleep, feeding]))
  localStorage.setItem('nuvika:queue.rev', '2')
  // The copy is at revision 1 and page storage already at 2, so `feeding` must survive.
  copy.read({ rev: 1, q: [sleep] })
  await restored
  expect(readQueue()).toEqual([sleep, feeding])
})

test('a page whose storage was emptied brings back what waits, and fetches the diary anew', async () => {
  const { readQueue, restoreOutbox } = await import('./queue')
  const { isSyncRedoSet } = await import('./redo')
  const restored = restoreOutbox()
  copy.read({ rev: 3, q: [sleep] })
  await restored
  expect(readQueue()).toEqual([sleep])
  // Something may have been refused before: the note of it is gone, its entry still shown.
  expect(isSyncRedoSet()).toBe(true)
})
