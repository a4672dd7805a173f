/*
 * Checks which accounts a phone is offered, what an account without known heroes is called, and
 * how long a noted address counts. The shell, page, storage and `fetch` are put in place first,
 * and the modules come in by dynamic import, so that whatever they read while loading is already
 * there. The tests share one storage and one session, so their order matters.
 */
import { expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'

putShell('android')
const page = Object.assign(new EventTarget(), { hidden: false, querySelector: () => null })
vi.stubGlobal('document', page)
vi.stubGlobal('localStorage', new TestStorage())
vi.stubEnv('VITE_API_HOSTS', 'http://service.test')

const FOUND = [{ userId: 'anna' }, { userId: 'ben' }]
// The search gets both accounts each time, whoever is signed in; whoever is missing from a result
// was filtered out on the phone.
vi.stubGlobal('fetch', async (url: string) => Response.json(url.endsWith('/find') ? { found: FOUND } : {}))

const { findDeviceAccounts, foundAccountLabel } = await import('./deviceAccounts')
const { pendingEmail, savePendingEmail } = await import('./pendingCode')
const { noteLeft } = await import('../../../core/session/leftAccounts')
const { setToken } = await import('../../../core/session/token')

const tokenOf = (user: string) => `${btoa(`${user}:1`)}.x`
const offered = async () => (await findDeviceAccounts()).found.map(({ userId }) => userId)

it('offers a phone the accounts it had, but none that was signed out there and not in again', async () => {
  setToken(tokenOf('anna'))
  expect(await offered()).toEqual(['anna', 'ben'])
  // Noted while anna's token is still set, so it is anna who drops out under the guest's token.
  noteLeft()
  setToken(tokenOf('guest'))
  expect(await offered()).toEqual(['ben'])
  setToken(tokenOf('anna'))
  expect(await offered()).toEqual(['anna', 'ben'])
})

it('names an account whose heroes the service doesn’t tell', () => {
  const stories = { heroes: null, count: null }
  expect(foundAccountLabel({ userId: 'ben', lastSeenAt: '', stories })).toBe('st.restore.saved')
})

it('expects no code that a clock in the future has noted', () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 1) })
  savePendingEmail({ email: 'mira@example.com', login: true })
  expect(pendingEmail(true)).toBe('mira@example.com')
  vi.setSystemTime(new Date(2026, 0, 1))
  expect(pendingEmail(true)).toBeUndefined()
  vi.useRealTimers()
})
