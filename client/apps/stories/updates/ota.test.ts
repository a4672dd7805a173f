/*
 * Plays whole update rounds against a simulated Android shell: a release is published, offered by
 * a fake fetch, downloaded through the updater plugin and switched to, while the tests read the
 * running bundle, the downloads and the hits. Globals and build variables are put in place first,
 * and the code under test is imported only inside the tests. Each openApp call starts module
 * variables afresh while localStorage and the phone's state carry over, as they do across a page
 * load. Between tests beforeEach resets storage, page, sound, offer, files and the request logs.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'
import { releases } from '../../../../tests/phone/releases'
import { updater } from '../../../../tests/phone/updater'
import { HOUR_MS } from '../../../core/platform/spans'

const maker = releases()

const shell = putShell('android')
const bridge = Reflect.get(globalThis, 'Capacitor')
// The updater made here only lends its method names to the headers; the one that a test works with
// is installed later by putUpdater.
for (const [name, methods] of Object.entries({
  CapacitorUpdater: Object.keys(updater(maker).plugin),
  StoryPlayer: ['state'],
})) {
  bridge.PluginHeaders.push({ name, methods: methods.map((method) => ({ name: method, rtype: 'promise' })) })
}

const page = { isDialogOpen: false }
let sound = {}
let offer: Record<string, unknown> = {}
let files: Record<string, unknown> = {}
const asked: URL[] = []
const hits: string[] = []

// The web engines of older phones lack it.
Object.assign(URL, { canParse: undefined })
vi.stubEnv('VITE_API_HOSTS', 'https://service.test')
// The same maker signs the releases below, so an archive from a second maker, as in the forged
// case, does not fit this key.
vi.stubEnv('VITE_UPDATE_KEY', maker.publicKey)
vi.stubGlobal('location', { search: '', href: 'https://localhost/' })
vi.stubGlobal('navigator', { userAgent: '', languages: ['en-US'] })
const history: { state: { depth: number } | null } = { state: null }
vi.stubGlobal('history', history)
vi.stubGlobal('document', {
  activeElement: null,
  querySelector: () => (page.isDialogOpen ? {} : null),
  addEventListener() {},
  removeEventListener() {},
})
vi.stubGlobal('localStorage', new TestStorage())
// Reads `offer` and `files` at the time of each call, so a test changes what the service says by
// assigning them, even between two checks.
vi.stubGlobal('fetch', async (input: string, init?: RequestInit) => {
  const url = new URL(input)
  if (url.host === 'down.test') throw new TypeError('Failed to fetch')
  // A recorded hit still falls through to the 404 at the end, which does no harm because sendHit
  // does not look at the response.
  if (url.pathname === '/api/ota/hit') {
    const { id, event } = JSON.parse(String(init?.body))
    hits.push(`${id} ${event}`)
  }
  if (url.pathname === '/api/ota') {
    asked.push(url)
    return Response.json(offer)
  }
  return url.pathname in files ? Response.json(files[url.pathname]) : new Response(null, { status: 404 })
})

/**
 * Installs a fresh updater and returns its state for the assertions. whileLoading runs before the
 * plugin gets the download, so a test can act in the middle of one.
 */
function putUpdater({ whileLoading = async () => {} } = {}) {
  const { plugin, state } = updater(maker)
  const download = async (options: Record<string, unknown>) => {
    await whileLoading()
    return plugin.download?.(options)
  }
  shell.parts.CapacitorUpdater = { ...plugin, download }
  shell.parts.StoryPlayer = { state: () => sound }
  return state
}

/** The app as it is after the page was loaded anew. */
async function openApp() {
  vi.resetModules()
  return import('./ota')
}

beforeEach(() => {
  vi.stubGlobal('localStorage', new TestStorage())
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  page.isDialogOpen = false
  history.state = null
  sound = { playing: false }
  offer = {}
  files = {}
  asked.length = 0
  hits.length = 0
})

/** What the checks that follow each other every half minute do with a waiting release. */
async function halfAMinuteLater() {
  // These 30 seconds equal TICK_MS and fire the interval once; the asynchronous step then gives
  // the promises that the tick began a chance to run.
  vi.advanceTimersByTime(30_000)
  await vi.advanceTimersByTimeAsync(1)
}

afterEach(() => void vi.useRealTimers())

describe('a new release', () => {
  it('comes quietly and runs from the next start on', async () => {
    const phone = putUpdater()
    offer = maker.publish('r2')
    await (await openApp()).check()
    expect([phone.running, phone.downloads.length]).toEqual(['builtin', 1])

    const next = await openApp()
    // The service still offers r2, so the waiting bundle is not dropped as superseded and the
    // start switches to it. On the load after that nothing is pending, hence the false below.
    expect([await next.startOta(), phone.running]).toEqual([true, 'bundle-r2'])
    const after = await openApp()
    expect(await after.startOta()).toBe(false)
    await after.confirmRunningBundle()
    expect(hits).toEqual(['r2 download', 'r2 apply'])
  })

  it('waits for an open dialog, a story and the noise after it, even when it is urgent', async () => {
    const phone = putUpdater()
    offer = maker.publish('r2', { urgent: true })
    page.isDialogOpen = true
    const app = await openApp()
    // Only the interval is faked: Date and setTimeout stay real, so the times set from Date.now()
    // below keep their meaning.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
    await app.check()
    page.isDialogOpen = false
    // The noise is given as a point in time: one an hour ahead still holds the switch back, one a
    // millisecond ago no longer does.
    for (const heard of [{ playing: true }, { playing: false, noise: Date.now() + HOUR_MS }]) {
      sound = heard
      await halfAMinuteLater()
      expect(phone.running).toBe('builtin')
    }
    sound = { playing: false, noise: Date.now() - 1 }
    await halfAMinuteLater()
    await expect.poll(() => phone.running).toBe('bundle-r2')
  })

  it('waits until the phone has kept the session, and is tried again by itself', async () => {
    const phone = putUpdater()
    offer = maker.publish('r2', { urgent: true })
    const app = await openApp()
    // Imported after openApp has reset the modules, so this is the same token module that the new
    // ota.ts waits for.
    const { setToken, setTokenHook } = await import('../../../core/session/token')
    // While the token is not kept, applyBundle puts r2 back into pending and answers false.
    // Because r2 is urgent, applySoon then leaves an interval running, which is what retries it.
    setTokenHook(() => Promise.reject(new Error('locked')))
    setToken('token')
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
    await app.check()
    expect(phone.running).toBe('builtin')
    setTokenHook(() => {})
    setToken('token')
    await halfAMinuteLater()
    await expect.poll(() => phone.running).toBe('bundle-r2')
  })

  it('is never tried again once it did not come up', async () => {
    const phone = putUpdater()
    offer = maker.publish('r2', { urgent: true })
    await (await openApp()).check()
    expect(phone.running).toBe('bundle-r2')
    phone.rollBack()

    const app = await openApp()
    // The start is what notices the rollback: `applying` still holds r2 while the built-in bundle
    // runs. The release is then noted as failed, so the check passes over the same offer and the
    // downloads stay at 1.
    await app.startOta()
    await app.check()
    expect([phone.running, phone.downloads.length, hits.at(-1)]).toEqual(['builtin', 1, 'r2 fail'])
  })

  it('is left for good when its screens do not load', async () => {
    const phone = putUpdater()
    offer = maker.publish('r2', { urgent: true })
    await (await openApp()).check()
    const { confirmRunningBundle, leaveBrokenBundle } = await openApp()
    // Confirming clears `applying`, so a later failure can no longer be told from that note;
    // leaveBrokenBundle goes by the name of the running bundle instead.
    await confirmRunningBundle()
    expect([await leaveBrokenBundle(), phone.running]).toEqual([true, 'builtin'])
    await (await openApp()).check()
    expect([phone.running, phone.downloads.length, hits.at(-1)]).toEqual(['builtin', 1, 'r2 fail'])
  })

  it('mends a story that crashed at once, unless the phone reads on', async () => {
    const phone = putUpdater()
    offer = maker.publish('r2')
    // This state stays for both rounds, so the sound alone decides between them.
    history.state = { depth: 1 }
    sound = { playing: true }
    await (await openApp()).checkOtaNow()
    expect(phone.running).toBe('builtin')
    sound = { playing: false }
    // r2 is already pending here and is not downloaded again; the applySoon at the end of
    // checkOtaNow makes the switch.
    await (await openApp()).checkOtaNow()
    expect(phone.running).toBe('bundle-r2')
  })

  it('never keeps the app from opening', async () => {
    const { plugin } = updater(maker)
    shell.parts.CapacitorUpdater = { ...plugin, current: () => new Promise(() => {}) }
    const { startOta } = await openApp()
    vi.useFakeTimers()
    const start = startOta()
    // The start is awaited only after the clock has moved, because under fake timers its time
    // limit would never run out by itself.
    await vi.advanceTimersByTimeAsync(3_000)
    expect(await start).toBe(false)
  })

  it('opens the app, or switches, when a release waits and the phone’s store does not answer', async () => {
    const phone = putUpdater()
    offer = maker.publish('r2')
    await (await openApp()).check()
    const { Review } = shell.parts
    shell.parts.Review = { source: () => new Promise(() => {}) }
    const { startOta } = await openApp()
    vi.useFakeTimers()
    const start = startOta()
    // askRelease gives up after START_CHECK_TIMEOUT_MS, 1,500 ms. No answer is not a withdrawal,
    // so the waiting r2 is kept and switched to within these 3,000 ms.
    await vi.advanceTimersByTimeAsync(3_000)
    // beforeEach does not restore shell.parts, so the part goes back here for the tests that
    // follow.
    Object.assign(shell.parts, { Review })
    expect([await start, phone.running]).toEqual([true, 'bundle-r2'])
  })

  it('is left when the service says so, and when it is from before the phone’s own store', async () => {
    const phone = putUpdater()
    offer = maker.publish('r2', { urgent: true })
    await (await openApp()).check()
    offer = { reset: true }
    await (await openApp()).check()
    expect([phone.running, hits.at(-1)]).toEqual(['builtin', 'r2 reset'])

    // On a phone with its own store, an offer without the matching storage version ends the check
    // before anything is downloaded, urgent or not.
    offer = maker.publish('r0', { storageVersion: undefined, urgent: true })
    await (await openApp()).check()
    expect(phone.running).toBe('builtin')
  })
})

describe('a download', () => {
  it.each([
    ['cut off', (archive: Buffer) => archive.subarray(0, -16)],
    ['forged', () => releases().archiveOf('Another page').archive],
  ])('of an archive that is %s is given up after three times', async (_, spoil) => {
    const phone = putUpdater()
    offer = maker.publish('r2', { urgent: true })
    const archive = maker.archives.get('/api/ota/r2.zip') ?? Buffer.of()
    maker.archives.set('/api/ota/r2.zip', spoil(archive))
    const app = await openApp()
    // Checks one to three each download and fail, and the fourth leaves the release alone. The
    // fifth, with the good archive back, must not try either, so the total stays 3.
    for (let time = 0; time < 4; time++) await app.check()
    maker.archives.set('/api/ota/r2.zip', archive)
    await app.check()
    expect([phone.running, phone.downloads.length]).toEqual(['builtin', 3])
  })

  it('is not begun anew while an earlier one may still run', async () => {
    const phone = putUpdater()
    const app = await openApp()
    // The last number is the total so far: a download begun 1 hour ago holds r2 back, one begun 7
    // hours ago does not, nor does one dated 24 hours ahead. The third row needs r3, because r2 is
    // pending by then and would be passed over anyway.
    for (const [release, hoursAgo, downloads] of [
      ['r2', 1, 0],
      ['r2', 7, 1],
      // The clock ran ahead when it began.
      ['r3', -24, 2],
    ] as const) {
      offer = maker.publish(release)
      const begun = { release, at: Date.now() - hoursAgo * HOUR_MS }
      localStorage.setItem('nuvika.ota.downloading', JSON.stringify(begun))
      await app.check()
      expect(phone.downloads).toHaveLength(downloads)
    }
  })

  it('brings only the changed files when we signed their list, else the whole archive', async () => {
    const phone = putUpdater()
    const list = [['index.html', 'hash-a']]
    // The signature covers the exact JSON text of the list, so another order or spelling of the
    // entries would need a new one.
    const sig = maker.sign(JSON.stringify(list))
    files['/api/ota/r2/files.json'] = { files: list, sig }
    // The first host refuses every request, so the file address has to come from the second,
    // without a doubled slash.
    offer = {
      ...maker.publish('r2'),
      manifest: '/ota/r2/files.json',
      cdns: ['https://down.test', 'https://media.test/'],
    }
    const app = await openApp()
    await app.check()
    expect(phone.downloads.at(-1)?.manifest).toEqual([
      { file_name: 'index.html', file_hash: 'hash-a', download_url: 'https://media.test/api/ota/r2/0' },
    ])

    // The signature of the r2 list does not fit this one. The release still comes, but as a whole
    // archive without a manifest.
    files['/api/ota/r3/files.json'] = { files: [['index.html', 'forged']], sig }
    offer = { ...maker.publish('r3'), manifest: '/ota/r3/files.json' }
    await app.check()
    expect(phone.downloads.map(({ version, manifest }) => [version, manifest !== undefined])).toEqual([
      ['r2', true],
      ['r3', false],
    ])
  })
})

async function openTests() {
  vi.resetModules()
  return import('./testReleases')
}

it('a tester can try a release, and leave it again', async () => {
  const phone = putUpdater()
  const tests = await openTests()
  offer = maker.publish('t1')
  expect(await tests.testReleaseState('t1')).toBe('offer')
  await tests.joinTestRelease('t1')
  // The fake service hands out t1 whether asked for it or not, so the `try` parameter is checked
  // separately.
  expect([asked.at(-1)?.searchParams.get('try'), await tests.testReleaseState('t1')]).toEqual(['t1', 'ready'])
  expect([await tests.applyTestRelease(), phone.running]).toEqual([true, 'bundle-t1'])

  const running = await openTests()
  expect(await running.testReleaseState('t1')).toBe('on')
  expect([await running.leaveTestRelease(), phone.running]).toEqual([true, 'builtin'])
  offer = {}
  expect(await (await openTests()).testReleaseState('t1')).toBe('offer')
})

it('a release that a tester leaves while it loads never comes', async () => {
  // `tests` is declared on the next line; that works because this callback runs only once a
  // download begins.
  const phone = putUpdater({ whileLoading: async () => void (await tests.leaveTestRelease()) })
  const tests = await openTests()
  offer = maker.publish('t1')
  await tests.joinTestRelease('t1')
  // The bundle did load, but takeOffer finds the test no longer joined and deletes it instead of
  // making it pending, so the next start has nothing to switch to.
  expect([phone.downloads.length, await tests.testReleaseState('t1')]).toEqual([1, 'offer'])
  offer = {}
  expect([await (await openApp()).startOta(), phone.running]).toEqual([false, 'builtin'])
})
