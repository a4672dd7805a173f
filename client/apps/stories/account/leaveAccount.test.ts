/*
 * Runs `leaveAccount` and `finishLeaving` against stubbed browser globals and looks at what is
 * left of the token and the stored stories. The globals have to be stubbed before the dynamic
 * imports, since the modules may read them while loading.
 */
import { expect, it, vi } from 'vitest'
import { createService } from '../../../../service/service'
import { TestStorage } from '../../../../tests/phone/nodeShell'

const service = createService()
vi.stubEnv('VITE_API_HOSTS', 'http://service.test')
vi.stubGlobal('location', { search: '', href: 'http://service.test/' })
vi.stubGlobal('navigator', { userAgent: '', languages: ['en-US'] })
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('indexedDB', { databases: async () => [] })
vi.spyOn(console, 'error').mockImplementation(() => {})
const { finishLeaving, leaveAccount } = await import('./leaveAccount')
const { getToken, setToken } = await import('../../../core/session/token')

const auth = { reload: async () => null, forgetMe() {} }

// Both answers are a 401 to the first try. No earlier try went unanswered, so the refusal proves
// no deletion: the error has to come through and the token has to stay.
it.each([
  ['a page of the network', () => new Response('<p>Sign in to the hotel', { status: 401 })],
  ['a session that was ended elsewhere', () => Response.json({ message: 'Please sign in' }, { status: 401 })],
])('takes no account for deleted because of %s', async (_, answer) => {
  const { token } = service.familyApp.openAccount({ children: [] })
  vi.stubGlobal('fetch', async () => answer())
  setToken(token)
  await expect(leaveAccount(auth, { deletes: true })).rejects.toMatchObject({ status: 401 })
  expect(getToken()).toBe(token)
})

it('finishes a sign-out that was cut off, though the phone has an account of its own again', async () => {
  // This mark doesn't match the issue time of the token `new`, so the stories are cleared but the
  // session stays.
  localStorage.setItem('nuvika.leaving', '1')
  localStorage.setItem('stories.history', '[{"id":"hedgehog"}]')
  setToken('new')
  await finishLeaving(auth).catch(() => {})
  expect([getToken(), localStorage.getItem('stories.history')]).toEqual(['new', null])
})
