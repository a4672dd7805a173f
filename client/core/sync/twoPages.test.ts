import { expect, test, vi } from 'vitest'
import { TestStorage } from '../../../tests/shell/nodeShell'

vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('indexedDB', {})
const copy = vi.hoisted(() => ({ read: (_: unknown) => {} }))
vi.mock('./shadow', () => ({
  readShadow: () => new Promise((resolve) => (copy.read = resolve)),
  writeShadow: async () => {},
}))

test('a page that opens while another one writes takes nothing of that back', async () => {
  const { readQueue, restoreOutbox } = await import('./queue')
  const [sleep, feeding] = ['sleep', 'feeding'].map((id) => ({ id, path: `/${id}s` }))
  const restored = restoreOutbox()
  localStorage.setItem('nuvika:queue', JSON.stringify([sleep, feeding]))
  localStorage.setItem('nuvika:queue.rev', '2')
  copy.read({ rev: 1, q: [sleep] })
  await restored
  expect(readQueue()).toEqual([sleep, feeding])
})
