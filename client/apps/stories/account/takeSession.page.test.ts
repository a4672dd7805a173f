/*
 * Changes accounts in a page against a faked service, which notes the paths asked for and answers
 * the adoption of stories with a status that the test sets. A sign-in claims a token, moves the
 * open account's stories or leaves them behind, and then loads the profile from `me`. The checks
 * read the token, the storage and the noted paths.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import type { Auth, Me } from '../../../core/session/profile'
import { getToken, setToken } from '../../../core/session/token'
import { takeSession } from './takeSession'

const CODE = 'AB2C3D'
let asked: string[] = []
let moveStatus = 200
let me: Me

vi.stubGlobal('fetch', async (url: string) => {
  const path = new URL(url, location.href).pathname.replace('/api', '')
  asked.push(path)
  const status = path === '/stories/adopt' ? moveStatus : 200
  return Response.json({ token: 'family', message: 'No' }, { status })
})

const auth = (): Pick<Auth, 'me' | 'reload' | 'forgetMe'> => ({ me, reload: async () => me, forgetMe() {} })
const claim = async () => (await fetch('/api/auth/transfer/claim')).json()
const signIn = () => takeSession(auth(), claim, { code: CODE })

beforeEach(() => {
  localStorage.clear()
  asked = []
  moveStatus = 200
  me = { user: { id: 'device' }, babies: [] }
  setToken('device')
})

// A 400 drops the noted change, so the next try claims again: 2 claims. A 423 keeps it, and the
// same code goes on with the token it already has: 1 claim.
it.each([
  ['stays in the old account when its stories are refused', 400, 2],
  ['goes on with the same session when the service was busy', 423, 1],
])('%s', async (_, status, claims) => {
  moveStatus = status
  await expect(signIn()).rejects.toMatchObject({ status })
  expect(getToken()).toBe('device')
  moveStatus = 200
  await signIn()
  expect(getToken()).toBe('family')
  expect(asked.filter((path) => path === '/auth/transfer/claim')).toHaveLength(claims)
})

it.each([{ babies: [{ id: 'mira' }] }, { shared: true }])(
  'takes nothing out of an account that others open too: %j',
  async (family) => {
    me = { ...me, ...family }
    localStorage.setItem('stories.history', '[{"id":"hedgehog"}]')
    // The old account's profile arrives while its things are cleared away.
    vi.spyOn(caches, 'keys').mockImplementationOnce(async () => {
      // Must be gone although it is written during the clearing: `open` calls `forgetProfile`
      // after the new token is set.
      localStorage.setItem('nuvika.me', JSON.stringify(me))
      return []
    })
    await signIn()
    const left = ['stories.history', 'nuvika.me'].map((key) => localStorage.getItem(key))
    expect([getToken(), ...left]).toEqual(['family', null, null])
    expect(asked).not.toContain('/stories/adopt')
  },
)
