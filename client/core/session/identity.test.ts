/*
 * Plays several lives of one app against a single fake phone, to see which session and which
 * waiting queue the next start finds. startApp drops the loaded modules and imports them anew,
 * while page storage and the phone's store stay, so two starts in a row act like a killed app and
 * its successor. Between them a test wipes the page, puts a locked, full, hanging or slow store in
 * place, or signs somebody in or out. A start returns functions of its own fresh modules, so calls
 * on an earlier app still reach the earlier modules.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../tests/phone/nodeShell'
import { type Plugin, Refusal } from '../../../tests/phone/plugin'
import type { DiaryAccount } from './identity'

const shell = putShell('android')
// Adoption yields the token `exchanged` and other requests yield `guest`, so the token alone tells
// where it came from. The user is mira whatever token was sent, which makes verifyOwner fail for
// the token of anybody else.
vi.stubGlobal('fetch', async (url: string) =>
  Response.json({ token: url.includes('/adopt') ? 'exchanged' : 'guest', user: { id: 'mira' } }),
)
// With a hidden document, deviceId makes no new id even when it is asked to.
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: true, querySelector: () => null }))

const refuse = (code: string) => () => {
  throw new Refusal(code)
}

/** While the phone is locked, its shell can read and write nothing. */
const lockedStore: Plugin = {
  begin() {},
  read: refuse('LOCKED'),
  write: refuse('LOCKED'),
  identity: refuse('LOCKED'),
}
/** A phone without room still reads. */
const fullStore = (): Plugin => ({
  ...openStore,
  write: refuse('DISK_FULL'),
  // One plugin method both reads and writes the identity. Options with a `value` are a write, and
  // only that is refused.
  identity: (options) => ('value' in options ? refuse('DISK_FULL')() : openStore?.identity?.(options)),
})
/**
 * Changes with each test, which is why fullStore is a function that spreads it late and `use`
 * takes it as a default at the time of the call.
 */
let openStore = shell.parts.DiaryStorage

/**
 * An undefined store falls back to the open one, so startApp without a store and a bare use() both
 * put the phone back to normal. The parts are changed in place, under an app that is already
 * running.
 */
const use = (store = openStore) => Object.assign(shell.parts, { DiaryStorage: store })
const wipePage = () => vi.stubGlobal('localStorage', new TestStorage())

type Start = {
  store?: Plugin
  /** What the diary database tells of its account. */
  diary?: DiaryAccount
  /** The open diary; nothing before the first profile has come. */
  space?: string
  /** Brings back what page storage lost of the queue. */
  restoreQueue?: () => Promise<void>
}

/** The app from its start to the point where screens open. */
async function startApp({ store, diary, space = 'home', restoreQueue = async () => {} }: Start = {}) {
  // Has to come before the imports below, which would otherwise hand back the modules of the last
  // start with its session still in memory.
  vi.resetModules()
  use(store)
  const { restoreIdentity } = await import('./identity')
  const token = await import('./token')
  const durable = { ...(await import('../storage/durable')), ...(await import('../storage/phoneState')) }
  const { setMode } = await import('./modes')
  const { ensureDeviceAccount } = await import('./deviceAccount')
  const { adoptSession } = await import('./profile')
  const { api } = await import('../request/api')
  // A locked phone makes this fail, and the app opens all the same. By then restoreIdentity has
  // already switched to working without a record.
  await restoreIdentity(diary).catch(() => {})
  token.setDiaryIdentity({ id: space || undefined }, `cloud:${space}`, true)
  await durable.loadDurableState({ restore: restoreQueue }).catch(() => {})
  // Writes nothing when the mode is cloud already; otherwise it sets off a write of the identity,
  // even in a test that does nothing else.
  setMode('cloud')
  return { ...token, ...durable, ensureDeviceAccount, adoptSession, api }
}

afterEach(() => void vi.useRealTimers())
beforeEach(() => {
  // One shell meets every start of the app, as on a phone; only here that is worth a warning.
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  shell.renew()
  // Read after the renewal, since the last test may have left another store in the parts.
  openStore = shell.parts.DiaryStorage
  wipePage()
})

/**
 * Leaves a phone whose record holds the token `family`. The write is awaited, or the next start
 * could come before the phone has it.
 */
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

describe('the first start of an app that keeps the identity in the phone', () => {
  // The session number tells two tokens of one user apart: page tokens carry 1 and the diary's
  // carry 2, so the expected token shows which side won.
  const tokenOf = (user: string, session = 1) => `${btoa(`${user}:${session}`)}.x`
  const diaryOf = (user: string): DiaryAccount => ({
    owner: async () => 'cloud:home',
    token: async () => tokenOf(user, 2),
  })

  // In order: the same owner on both sides keeps the page's session 1; a page of another account
  // gives way to the diary's session 2; an empty page takes session 2 as well; and otto's token
  // fails verifyOwner, so nobody is signed in.
  it.each([
    { page: tokenOf('mira'), diary: 'mira', next: tokenOf('mira') },
    { page: tokenOf('guest'), diary: 'mira', next: tokenOf('mira', 2) },
    { page: '', diary: 'mira', next: tokenOf('mira', 2) },
    // The service answers as Mira to every token.
    { page: '', diary: 'otto', next: null },
  ])('finds the owner of the diary: $page with the diary of $diary', async ({ page, diary, next }) => {
    if (page) localStorage.setItem('nuvika:token', page)
    await startApp({ diary: diaryOf(diary) })
    // The second start gets neither page nor diary, so it can know the token only from what the
    // first one wrote into the phone.
    wipePage()
    expect((await startApp()).getToken()).toBe(next)
  })

  it('keeps the session of the page when the diary never tells its account', async () => {
    vi.useFakeTimers()
    localStorage.setItem('nuvika:token', 'family')
    const never = () => new Promise<never>(() => {})
    // Not awaited here: the start hangs on the diary until the fake clock moves. Three seconds are
    // enough because settleWithoutRecord does not ask for the token once the owner has stayed
    // silent.
    const start = startApp({ diary: { owner: never, token: never } })
    await vi.advanceTimersByTimeAsync(3_000)
    expect((await start).getToken()).toBe('family')
    wipePage()
    expect((await startApp()).getToken()).toBe('family')
  })
})

describe('a phone without room', () => {
  it('opens with the session of the page', async () => {
    localStorage.setItem('nuvika:token', 'family')
    expect((await startApp({ store: fullStore() })).getToken()).toBe('family')
    expect((await startApp()).getToken()).toBe('family')
  })

  // The first start leaves a record without a token. The full phone then takes neither the guest
  // account nor the durable entry, and the request must still go through. The next start with room
  // finds no remembered session that the guest could displace, so it writes both, and they outlive
  // the wiped page.
  it('goes on serving, and keeps later what it had no room for', async () => {
    await startApp()
    const full = await startApp({ store: fullStore() })
    await full.ensureDeviceAccount()
    full.durableState.setItem('nuvika.ota.checkedAt', '1')
    await expect(full.api('/stories/marks/x', { method: 'PUT' })).resolves.toBeTruthy()

    await (await startApp()).flushDurableState()
    wipePage()
    const later = await startApp()
    expect([later.getToken(), later.durableState.getItem('nuvika.ota.checkedAt')]).toEqual(['guest', '1'])
  })

  // The phone's record still says `family` here, so the next start must believe the newer state
  // that the page has noted.
  it.each([
    ['sign-in', 'grandma'],
    ['sign-out', null],
  ])('remembers a %s', async (_, token) => {
    await signedInBefore()
    const full = await startApp({ store: fullStore() })
    full.setToken(token)
    if (!token) await full.signOutIdentity()
    await full.awaitIdentity()
    expect((await startApp()).getToken()).toBe(token)
  })
})

it('has no session after one that the service ended, though the app was killed over it', async () => {
  vi.useFakeTimers()
  await signedInBefore()
  const hang = () => new Promise<never>(() => {})
  const app = await startApp({
    store: {
      ...openStore,
      // Reads still answer; a write stays open for good, as if the app died in the middle of it.
      // That is why the sign-out below is not awaited.
      identity: (options) => ('value' in options ? hang() : openStore?.identity?.(options)),
    },
  })
  app.setToken(null)
  void app.signOutIdentity(false)
  await vi.advanceTimersByTimeAsync(100)
  const next = await startApp()
  // The token is gone, yet the start does not count as signed out, because signOutIdentity was
  // told `false`.
  expect([next.getToken(), next.isSignedOut()]).toEqual([null, false])
})

it('forgives a store that hung once and is merely slow since', async () => {
  const app = await startApp()
  await app.awaitIdentity()
  vi.useFakeTimers()
  const identity = vi.fn(openStore?.identity)
  let latency = 5_000
  use({
    ...openStore,
    // The mock is called when the latency has passed, not when the app asks. The first write
    // therefore counts after 5 s, within the 6 s that pass, and the second after 0.7 s, within its
    // 1 s: two calls in all.
    identity: (options) => new Promise((done) => setTimeout(() => done(identity(options)), latency)),
  })
  app.setToken('family')
  await vi.advanceTimersByTimeAsync(6_000)
  latency = 700
  app.setToken('grandma')
  const written = app.awaitIdentity()
  await vi.advanceTimersByTimeAsync(1_000)
  await written
  expect(identity).toHaveBeenCalledTimes(2)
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
    act(await startApp({ store: lockedStore }))
    expect((await startApp()).getToken()).toBe(next)
    // Asked twice, because the first start with an open phone settles the matter and writes it
    // down, and the second must read the same from there.
    expect((await startApp()).getToken()).toBe(next)
  })

  // The wiped page and the locked phone leave the app without a token, so it makes a guest account
  // and even exchanges its session. The record still remembers the family, and newerSession lets a
  // guest yield to that.
  it('never puts an account that the app made by itself in the place of the family', async () => {
    await signedInBefore()
    wipePage()
    const app = await startApp({ store: lockedStore })
    await app.ensureDeviceAccount()
    expect(app.getToken()).toBe('guest')
    await app.adoptSession()
    expect(app.getToken()).toBe('exchanged')
    expect((await startApp()).getToken()).toBe('family')
  })

  it('adds what was written then to what was waiting', async () => {
    const key = 'nuvika:queue'
    localStorage.setItem(key, '[{"id":"a","n":1},{"id":"b"}]')
    await startApp()

    const locked = await startApp({ store: lockedStore })
    // The queue has moved into the phone, which cannot be read now, so the app sees none and
    // starts a new one.
    expect(locked.durableState.getItem(key)).toBeNull()
    locked.durableState.setItem(key, '[{"id":"a","n":2},{"id":"c"}]')

    // The entry `a` was written twice with different content, so the later one is kept under the
    // id `a|later` instead of replacing the first. The second round shows that merging does not
    // add the entries again.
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
    const { api, awaitIdentity, durableState, flushDurableState } = await startApp()
    // Lets the identity write finish first, so that the lock hits the queue alone.
    await awaitIdentity()
    use(lockedStore)
    durableState.setItem('nuvika:queue', '[{"id":"a"}]')
    await expect(flushDurableState()).rejects.toThrow('LOCKED')
    await api('/feedback', { method: 'POST' })
    use()
    await flushDurableState()
    wipePage()
    expect((await startApp()).durableState.getItem('nuvika:queue')).toBe('[{"id":"a"}]')
  })

  it('moves into the phone whole, also from a page storage without room', async () => {
    const items = '[{"id":"a"}]'
    // Replaces the method on this storage object alone; the next test gets a new object from
    // wipePage.
    Object.defineProperty(localStorage, 'setItem', { value: refuse('QuotaExceededError') })
    const { durableState, flushDurableState } = await startApp({
      restoreQueue: async () => {
        // Imported at the time of the call, so it is the same module instance that startApp has
        // just loaded.
        const { durableState } = await import('../storage/durable')
        durableState.setItem('nuvika:queue', items)
      },
    })
    await flushDurableState()
    expect(durableState.getItem('nuvika:queue')).toBe(items)
  })

  it('belongs to the family that is signed in when it was written before anybody knew the diary', async () => {
    localStorage.setItem('nuvika:queue', '[{"id":"a"}]')
    const app = await startApp({ space: '' })
    // While no diary is known, the queue cannot be sent for anybody. The write after `home` is
    // known gives it an owner, and `other` is then refused.
    expect(app.checkOutboxOwner).toThrow('another diary')
    app.setDiaryIdentity({ id: 'home' }, 'cloud:home', true)
    app.durableState.setItem('nuvika:queue', '[{"id":"a"},{"id":"b"}]')
    app.setDiaryIdentity({ id: 'other' }, 'cloud:other', true)
    expect(app.checkOutboxOwner).toThrow('another diary')
  })
})
