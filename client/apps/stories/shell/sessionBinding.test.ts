import { beforeEach, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'

const shell = putShell('ios')
let meStatus = 200
vi.stubEnv('VITE_API_HOSTS', 'https://service.test')
vi.stubGlobal('location', { search: '' })
vi.stubGlobal('navigator', { userAgent: '', languages: ['en-US'] })
vi.stubGlobal('document', { visibilityState: 'visible', querySelector: () => null, addEventListener() {} })
vi.stubGlobal('fetch', async () => Response.json({ babies: [] }, { status: meStatus }))
vi.spyOn(console, 'warn').mockImplementation(() => {})

/**
 * A string stands for the bare token that older builds kept, and undefined for an empty secure
 * storage.
 */
type Kept = { token: string; at: number; dev?: 'this phone' | 'another phone' } | string | undefined

/**
 * Filled by the first start and reused, so 'this phone' means the same id in every later case.
 */
let device = ''

/** A start of the app with what the page and the secure storage remember. */
async function start(page: { token?: string; at?: number }, kept: Kept) {
  // The page storage is replaced here but not in continueWith, which therefore acts as a restart
  // of the app on the same page.
  vi.resetModules()
  delete shell.parts.DiaryStorage
  vi.stubGlobal('localStorage', new TestStorage())
  if (page.token) localStorage.setItem('nuvika:token', page.token)
  if (page.at) localStorage.setItem('nuvika:token.at', String(page.at))
  return continueWith(kept)
}

async function continueWith(kept: Kept) {
  vi.resetModules()
  const { deviceId } = await import('../../../core/session/identity')
  const { SecureStorage } = await import('../../../core/platform/native/secureStorage')
  device ||= (await deviceId(true)) ?? ''
  // Without a dev the field becomes undefined and JSON.stringify drops it, so the binding counts
  // as coming from an unknown phone.
  const dev =
    typeof kept === 'object'
      ? { 'this phone': device, 'another phone': 'other', none: undefined }[kept.dev ?? 'none']
      : undefined
  if (kept)
    await SecureStorage.setItem('session', typeof kept === 'string' ? kept : JSON.stringify({ ...kept, dev }))
  else await SecureStorage.removeItem('session')
  const { bindSession } = await import('./sessionBinding')
  await bindSession()
  const token = await import('../../../core/session/token')
  // Waits for the session hook, so that the item read next is the one the binding has written.
  await token.awaitIdentity()
  return { ...token, signedIn: token.getToken(), bound: await SecureStorage.getItem('session') }
}

beforeEach(() => {
  meStatus = 200
})

it.each<[string, { token?: string; at?: number }, Kept, number, string | null, string | undefined]>([
  ['a wiped page is signed in again', {}, { token: 'B', at: 5 }, 200, 'B', 'B'],
  [
    'a local diary does not follow another phone',
    { token: 'local', at: 1 },
    { token: 'B', at: 5, dev: 'another phone' },
    200,
    'local',
    'B',
  ],
  [
    'a local diary follows this phone’s newer session',
    { token: 'local', at: 1 },
    { token: 'B', at: 5, dev: 'this phone' },
    200,
    'B',
    'B',
  ],
  [
    'this phone’s newer session wins',
    { token: 'A', at: 100 },
    { token: 'B', at: 200, dev: 'this phone' },
    200,
    'B',
    'B',
  ],
  [
    'this phone’s older session gives way',
    { token: 'A', at: 100 },
    { token: 'B', at: 50, dev: 'this phone' },
    200,
    'A',
    'A',
  ],
  ['a session the service accepts stays', { token: 'A', at: 100 }, 'B', 200, 'A', 'A'],
  ['a refused session gives way', { token: 'A', at: 100 }, 'B', 401, 'B', 'B'],
  ['without the service nothing is decided', { token: 'A', at: 100 }, 'B', 500, 'A', 'B'],
])('%s', async (_, page, kept, status, signedIn, bound) => {
  // Only the last three rows depend on this: a bare token has no time and no phone, so winnerOf
  // has to ask /me.
  meStatus = status
  const app = await start(page, kept)
  // The item may be a bare token or JSON around it, so it is only searched for the token.
  expect([app.signedIn, app.bound]).toEqual([signedIn, expect.stringContaining(bound ?? '')])
})

it('stays signed out here when the other phone keeps its session', async () => {
  const app = await start({ token: 'A', at: 100 }, undefined)
  app.setToken(null)
  await app.signOutIdentity()
  // Clears the page as a sign-out does. The signed-out mark begins with 'nuvika.' and survives, so
  // the newer session B is not taken.
  for (const key of Object.keys(localStorage)) if (key.startsWith('stories.')) localStorage.removeItem(key)
  const next = await continueWith({ token: 'B', at: 500, dev: 'another phone' })
  expect(next.signedIn).toBeNull()
  next.setToken('C')
  await next.awaitIdentity()
  // Signing in as C removed the mark, so this phone's newer session D is adopted again.
  expect((await continueWith({ token: 'D', at: Date.now() + 1000, dev: 'this phone' })).signedIn).toBe('D')
})

it('opens the app although the secure storage is silent, and finds the family once it answers', async () => {
  const kept = { token: 'B', at: 5 }
  const { SecureStorage: storage } = shell.parts
  let answer = () => {}
  const silence = new Promise<void>((resolve) => {
    answer = resolve
  })
  // Puts the session into secure storage while that still answers; the next two lines then make
  // the page forget it.
  await start({}, kept)
  vi.stubGlobal('localStorage', new TestStorage())
  vi.resetModules()
  shell.parts.SecureStorage = Object.fromEntries(
    Object.entries(storage ?? {}).map(([name, call]) => [
      name,
      async (...args: unknown[]) => {
        await silence
        return Reflect.apply(Object(call), storage, args)
      },
    ]),
  )
  const reload = vi.fn()
  vi.stubGlobal('location', { search: '', reload })
  vi.stubGlobal('history', { state: null })
  vi.useFakeTimers()
  const { bindSession } = await import('./sessionBinding')
  const { getToken } = await import('../../../core/session/token')
  const opened = vi.fn()
  void bindSession().then(opened)
  // Long enough for askPhone to give up, so bindSession resolves with nobody signed in.
  await vi.advanceTimersByTimeAsync(5_000)
  vi.useRealTimers()
  expect([opened.mock.calls.length, getToken()]).toEqual([1, null])
  answer()
  // The late reading is compared after all, takes B and has the page open anew.
  await expect.poll(() => reload.mock.calls.length).toBe(1)
  expect(getToken()).toBe('B')
})
