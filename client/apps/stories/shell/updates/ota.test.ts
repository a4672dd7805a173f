/*
 * Runs the update module against a stubbed updater plugin, service, storage and page, and checks
 * when a release is downloaded, switched to, refused or given up. A test sets what the service
 * answers through offer and files, opens the app, calls its checks, then reads the updater's state
 * and the recorded hits. Opening the app again stands for a reload: the modules start anew, while
 * the storage and the updater's state carry on within the test.
 */
import { generateKeyPairSync, sign } from 'node:crypto'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { updater } from '../../../../../tests/shell/updater'
import { putShell, TestStorage } from '../../../../core/platform/native/testShell'

const HOUR_MS = 3_600_000
const keys = generateKeyPairSync('rsa', { modulusLength: 2048 })

const shell = putShell('android')
const bridge = Reflect.get(globalThis, 'Capacitor')
// The bridge is told of the plugin's methods before any test imports the app. A throwaway updater
// serves only for their names; the one that works is put in by putUpdater.
bridge.PluginHeaders.push({
  name: 'CapacitorUpdater',
  methods: Object.keys(updater().plugin).map((name) => ({ name, rtype: 'promise' })),
})

const page = { isDialogOpen: false }
let offer: Record<string, unknown> = {}
let files: Record<string, unknown> = {}
const asked: URL[] = []
const hits: string[] = []

vi.stubEnv('VITE_API_HOSTS', 'https://service.test')
// The public half of the pair that signs the file lists below, so the signature check runs on real
// signatures.
vi.stubEnv('VITE_UPDATE_KEY', keys.publicKey.export({ type: 'pkcs1', format: 'pem' }).toString())
vi.stubGlobal('location', { search: '', href: 'https://localhost/' })
vi.stubGlobal('navigator', { userAgent: '', languages: ['en-US'] })
vi.stubGlobal('history', { state: null })
vi.stubGlobal('document', {
  activeElement: null,
  // The selector is ignored: whatever is looked for is found while isDialogOpen is set.
  querySelector: () => (page.isDialogOpen ? {} : null),
  addEventListener() {},
})
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('fetch', async (input: string, init?: RequestInit) => {
  const url = new URL(input)
  // A hit is noted and then falls through to the 404 at the end, as its path isn't among the
  // files.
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

function putUpdater() {
  // The state is the live one behind the plugin: tests read from it what the app did, and write to
  // it to change what the phone does next.
  const { plugin, state } = updater()
  shell.parts.CapacitorUpdater = plugin
  return state
}

/** The app as it is after the page was loaded anew. */
async function openApp() {
  // Without the reset the import would hand back the module already loaded, with all it remembers,
  // and no start could be played twice.
  vi.resetModules()
  return import('./ota')
}

const release = (id: string, more = {}) => ({
  id,
  url: `/ota/${id}.zip`,
  checksum: 'sum',
  sessionKey: 'key',
  storageVersion: 1,
  ...more,
})

// The arrays are emptied in place because the fetch stub holds on to them; offer and files can be
// replaced, as the stub reads the variables at each call.
beforeEach(() => {
  vi.stubGlobal('localStorage', new TestStorage())
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  page.isDialogOpen = false
  offer = {}
  files = {}
  asked.length = 0
  hits.length = 0
})

describe('a new release', () => {
  it('comes quietly and runs from the next start on', async () => {
    const phone = putUpdater()
    offer = release('r2')
    const app = await openApp()
    await app.check()
    // The bundle is on the phone, yet the built-in one still runs: without urgent, check only
    // downloads.
    expect(phone).toMatchObject({ running: 'builtin', downloads: [{ version: 'r2', checksum: 'sum' }] })

    const next = await openApp()
    // The first start switches and answers true, as the page is being replaced. The start after it
    // finds r2 running and answers false, and only then is the bundle confirmed.
    expect([await next.startOta(), phone.running]).toEqual([true, 'bundle-r2'])
    const after = await openApp()
    expect(await after.startOta()).toBe(false)
    await after.confirmRunningBundle()
    expect(hits).toEqual(['r2 download', 'r2 apply'])
  })

  it('waits for an open dialog, even when it is urgent', async () => {
    const phone = putUpdater()
    offer = release('r2', { urgent: true })
    page.isDialogOpen = true
    const app = await openApp()
    // Only the intervals are faked, so promises and the clock go on as usual while the test skips
    // the waiting.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
    await app.check()
    // Thirty seconds pass with the dialog open and nothing may change; the same span after it has
    // closed brings the switch.
    vi.advanceTimersByTime(30_000)
    expect(phone.running).toBe('builtin')
    page.isDialogOpen = false
    vi.advanceTimersByTime(30_000)
    await vi.waitFor(() => expect(phone.running).toBe('bundle-r2'))
    vi.useRealTimers()
  })

  it('is never tried again once it did not come up', async () => {
    const phone = putUpdater()
    offer = release('r2', { urgent: true })
    await (await openApp()).check()
    expect(phone.running).toBe('bundle-r2')

    // Plays a phone that fell back to the built-in bundle: r2 was switched to, but
    // confirmRunningBundle was never called for it.
    phone.running = 'builtin'
    const app = await openApp()
    await app.startOta()
    await app.check()
    expect(phone.running).toBe('builtin')
    expect(phone.downloads).toHaveLength(1)
    expect(hits).toContain('r2 fail')
  })

  it('is given up after three broken downloads, and not begun anew while one may still run', async () => {
    const phone = putUpdater()
    phone.isBroken = true
    offer = release('r2')
    const app = await openApp()
    // Four checks but three downloads: the fourth no longer tries r2.
    for (let time = 0; time < 4; time++) await app.check()
    expect(phone.downloads).toHaveLength(3)

    // A release with another id, since r2 has used up its tries. A download marked as begun an
    // hour ago still holds back a new one; one from seven hours ago doesn't.
    offer = release('r3')
    localStorage.setItem(
      'nuvika.ota.downloading',
      JSON.stringify({ release: 'r3', at: Date.now() - HOUR_MS }),
    )
    await app.check()
    expect(phone.downloads).toHaveLength(3)
    localStorage.setItem(
      'nuvika.ota.downloading',
      JSON.stringify({ release: 'r3', at: Date.now() - 7 * HOUR_MS }),
    )
    await app.check()
    expect(phone.downloads).toHaveLength(4)
  })

  it('is left when the service says so, and when it is from before the phone’s own store', async () => {
    const phone = putUpdater()
    offer = release('r2', { urgent: true })
    await (await openApp()).check()
    offer = { reset: true }
    await (await openApp()).check()
    expect([phone.running, hits.at(-1)]).toEqual(['builtin', 'r2 reset'])

    // Being urgent doesn't help a release that names no storage version.
    offer = release('r0', { storageVersion: undefined, urgent: true })
    await (await openApp()).check()
    expect(phone.running).toBe('builtin')
  })
})

describe('a switch', () => {
  it('waits until the phone has kept the session, and comes later', async () => {
    const phone = putUpdater()
    offer = release('r2', { urgent: true })
    const app = await openApp()
    // Imported after openApp, so that it comes from the same fresh set of modules as the app; an
    // import before the reset would set the token in another copy.
    const { setToken, setTokenHook } = await import('../../../../core/session/token')
    // A hook that rejects stands for a phone that couldn't keep the token. Once the hook succeeds,
    // the same app switches without being opened again.
    setTokenHook(() => Promise.reject(new Error('locked')))
    setToken('token')
    await app.check()
    expect(phone.running).toBe('builtin')
    setTokenHook(() => {})
    await app.checkOtaNow()
    expect(phone.running).toBe('bundle-r2')
  })
})

describe('the changed files', () => {
  const list = [['index.html', 'hash-a']]
  // The signature covers the exact JSON text of the list, so the order of the entries and the
  // spacing count too.
  const signed = (text: string) => sign('sha256', Buffer.from(text), keys.privateKey).toString('hex')

  it('are taken only from a list that we signed', async () => {
    const phone = putUpdater()
    // The release names its list as /ota/r2/files.json, but it is asked for under /api. The
    // download address is built likewise from the CDN, without its closing slash, and the entry's
    // place in the list, here 0.
    files['/api/ota/r2/files.json'] = { files: list, sig: signed(JSON.stringify(list)) }
    offer = release('r2', { manifest: '/ota/r2/files.json', cdns: ['https://blocked.test/'] })
    const app = await openApp()
    await app.check()
    expect(phone.downloads.at(-1)?.manifest).toEqual([
      { file_name: 'index.html', file_hash: 'hash-a', download_url: 'https://blocked.test/api/ota/r2/0' },
    ])

    // The signature is genuine but belongs to the other list. The release still comes, as a whole
    // bundle with its checksum and without a manifest.
    files['/api/ota/r3/files.json'] = { files: [['index.html', 'forged']], sig: signed(JSON.stringify(list)) }
    offer = release('r3', { manifest: '/ota/r3/files.json' })
    await app.check()
    expect(phone.downloads.at(-1)).toMatchObject({ version: 'r3', checksum: 'sum' })
    expect(phone.downloads.at(-1)?.manifest).toBeUndefined()
  })
})
