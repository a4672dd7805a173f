/*
 * With the network down and a write left in the shadow, `sendBeforeEnd` must answer false, or a
 * sign-out would lose that write.
 */
import { expect, it, vi } from 'vitest'
import { writeShadow } from '../sync/shadow'
import { sendBeforeEnd } from './ending'
import { setToken } from './token'

it('lets nobody go whose browser has only lost sight of what waits', async () => {
  vi.stubGlobal('fetch', async () => {
    throw new TypeError('Failed to fetch')
  })
  setToken('family.1')
  await writeShadow({ rev: 1, q: [{ id: 'note', path: '/notes', body: { id: 'note' } }] })
  expect(await sendBeforeEnd()).toBe(false)
})
