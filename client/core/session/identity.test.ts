import { beforeEach, describe, expect, it, vi } from 'vitest'
import { Refusal } from '../../../tests/shell/plugin'
import { putShell, TestStorage } from '../platform/native/testShell'

const shell = putShell('android')
vi.stubGlobal('fetch', async () => Response.json({ token: 'guest' }))
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: true, querySelector: () => null }))

/** While the phone is locked, its shell can read and write nothing. */
const lock = () => Object.assign(shell.parts, { DiaryStorage: lockedStorage })
const unlock = () => Object.assign(shell.parts, { DiaryStorage: openStorage })
const refuse = () => {
  throw new Refusal('LOCKED')
}
const lockedStorage = { begin() {}, read: refuse, write: refuse, identity: refuse }
let openStorage = shell.parts.DiaryStorage

const wipePage = () => vi.stubGlobal('localStorage', new TestStorage())

/** The app from its start to the point where screens open. */
async function startApp({ locked = false } = {}) {
  vi.resetModules()
  if (locked) lock()
  else unlock()
  const { restoreIdentity } = await import('./identity')
  const token = await import('./token')
  const { durableState, flushDurableState, loadDurableState } = await import('../storage/durable')
  const { setMode } = await import('./modes')
  const { ensureDeviceAccount } = await import('./deviceAccount')
  await restoreIdentity().catch(() => {})
  token.setDiaryIdentity({ id: 'home' }, 'cloud:home', true)
  await loadDurableState(async () => {}).catch(() => {})
  setMode('cloud')
  return { ...token, ensureDeviceAccount, durableState, flushDurableState }
}

beforeEach(() => {
  // One shell meets every start of the app, as on a phone; only here that is worth a warning.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  shell.renew()
  openStorage = shell.parts.DiaryStorage
  wipePage()
})

async function signedInBefore() {
  const app = await startApp()
  app.setToken('family')
  await app.awaitIdentity()
}

describe('a phone that wipes the page', () => {
  it('finds the family signed in again, until they sign out', async () => {
    await signedInBefore()
    wipePage()
    const app = await startApp()
    expect(app.getToken()).toBe('family')
    app.setToken(null)
    await app.signOutIdentity()
    wipePage()
    expect((await startApp()).getToken()).toBeNull()
  })
})

describe('a start while the phone is locked', () => {
  it.each([
    { did: 'nothing', act: () => {}, next: 'family' },
    { did: 'a sign-in', act: (app: App) => app.setToken('grandma'), next: 'grandma' },
    {
      did: 'a sign-out',
      act: (app: App) => {
        app.setToken(null)
        void app.signOutIdentity()
      },
      next: null,
    },
  ])('leaves $did to the next start', async ({ act, next }) => {
    await signedInBefore()
    act(await startApp({ locked: true }))
    expect((await startApp()).getToken()).toBe(next)
    expect((await startApp()).getToken()).toBe(next)
  })

  it('never puts an account that the app made by itself in the place of the family', async () => {
    await signedInBefore()
    wipePage()
    const app = await startApp({ locked: true })
    await app.ensureDeviceAccount()
    expect(app.getToken()).toBe('guest')
    expect((await startApp()).getToken()).toBe('family')
  })

  it('adds what was written then to what was waiting', async () => {
    const key = 'nuvika:queue'
    localStorage.setItem(key, '[{"id":"a","n":1},{"id":"b"}]')
    await startApp()

    const locked = await startApp({ locked: true })
    expect(locked.durableState.getItem(key)).toBeNull()
    locked.durableState.setItem(key, '[{"id":"a","n":2},{"id":"c"}]')

    for (const _ of [1, 2]) {
      const { durableState, flushDurableState } = await startApp()
      expect(JSON.parse(durableState.getItem(key) ?? '')).toEqual([
        { id: 'a', n: 1 },
        { id: 'b' },
        { id: 'a|later', n: 2 },
        { id: 'c' },
      ])
      await flushDurableState()
    }
  })
})

type App = Awaited<ReturnType<typeof startApp>>

describe('what waits to be sent', () => {
  it('is never taken for another diary’s', async () => {
    const { durableState, setDiaryIdentity } = await startApp()
    durableState.setItem('nuvika:queue', '[{"id":"a"}]')
    setDiaryIdentity({ id: 'other' }, 'cloud:other', true)
    expect(() => durableState.setItem('nuvika:queue', '[]')).toThrow('another diary')
  })

  it('reaches a shell that refused it at first', async () => {
    const { durableState, flushDurableState } = await startApp()
    lock()
    durableState.setItem('nuvika:queue', '[{"id":"a"}]')
    await expect(flushDurableState()).rejects.toThrow('LOCKED')
    unlock()
    await flushDurableState()
    wipePage()
    expect((await startApp()).durableState.getItem('nuvika:queue')).toBe('[{"id":"a"}]')
  })
})
