/*
 * Runs Leaving in a real page, inside the real AuthProvider, against a stubbed server. The stub
 * refuses drawings, holds the answer to a deletion until finishDeletion is called, and answers
 * anything else with the profile of one user. One test checks that signing out does not lose an
 * unsent drawing, the other that the way back is closed while a deletion runs.
 */
import { render } from 'preact'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { settled } from '../../../../tests/settled'
import { AuthProvider } from '../../../core/session/profile'
import { getToken, setToken } from '../../../core/session/token'
import { isAnythingUnsent, keepUnsent, painter } from '../colouring/unsent'
import { Leaving } from './Leaving'

let root: HTMLElement
/**
 * Assigned anew before each test; a Promise runs its executor at once, so it is set by the time
 * the test body starts.
 */
let finishDeletion: () => void
const onLeft = vi.fn(async () => {})

beforeEach(() => {
  localStorage.clear()
  onLeft.mockClear()
  const deleted = new Promise<Response>((resolve) => {
    finishDeletion = () => resolve(new Response(null, { status: 204 }))
  })
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // The method is checked too, because a plain read of the same address must fall through to the
  // profile below.
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    if (url.includes('/stories/drawings')) return Response.json({ message: 'Busy' }, { status: 503 })
    if (url.endsWith('/api/me') && init?.method === 'DELETE') return deleted
    return Response.json({ user: { id: 'anna', loginEmail: 'anna@example.com' }, babies: [] })
  })
  // Comes before the render, so that AuthProvider finds a session from its first turn.
  setToken('anna')
  root = document.body.appendChild(document.createElement('div'))
  render(
    <AuthProvider>
      <Leaving canLogOut canDelete onLeft={onLeft} />
    </AuthProvider>,
    root,
  )
})
afterEach(() => {
  // Unmounting before the element is removed lets the components clean up while the stubs are
  // still in place.
  render(null, root)
  root.remove()
  setToken(null)
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

/** Without a catalogue, every text shows its key. */
const button = (name: string) =>
  [...root.querySelectorAll('button')].find(({ textContent }) => textContent === name)
const alert = () => root.querySelector('[role=alert]')

it('keeps a drawing that can’t be sent, however often a parent tries to sign out as the app asks', async () => {
  const paint = { x: 0, y: 0, w: 1, h: 1, lengths: new Uint32Array([1]), colours: new Uint32Array([1]) }
  const page = new OffscreenCanvas(1, 1)
  // The context itself is not used, but browsers may refuse convertToBlob on a canvas that has
  // none.
  page.getContext('2d')
  const lines = await page.convertToBlob()
  await keepUnsent({ id: 'd1', owner: painter(), version: '1', page: 'fox', title: 'Fox', lines, paint })
  // The second round matters: pressing the same button again must not be taken as consent to lose
  // the drawing.
  for (let tries = 0; tries < 2; tries++) {
    button('sat.logout')?.click()
    await settled()
    // Either the app says what stands in the way, or the family has left.
    await vi.waitFor(() => expect(alert() !== null || onLeft.mock.calls.length > 0).toBe(true), 20_000)
  }
  // Both halves are needed: the drawing is still kept, and the session that can send it is still
  // open.
  expect([await isAnythingUnsent(), getToken()]).toEqual([true, 'anna'])
})

it('offers nobody to keep an account that is being deleted', async () => {
  button('set.deleteAccount')?.click()
  await vi.waitFor(() => expect(button('set.deleteForever')).toBeDefined())
  button('set.deleteForever')?.click()
  await vi.waitFor(() => expect(button('set.deleteForever')?.disabled).toBe(true))
  // Passes if the button is disabled or no longer there; either way nobody can press it.
  expect(button('set.keep')?.disabled ?? true).toBe(true)
  // Releases the held answer, so that the deletion doesn't stay pending when the test ends.
  finishDeletion()
})
