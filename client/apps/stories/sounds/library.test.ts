/*
 * Runs the sound library against a service in the same process and a made-up phone shell. The
 * stubbed `fetch` hands requests to `service`, while `isOnline` and `onTheWay` let a test cut the
 * network or change an answer. What `start` returns belongs to one run of the app; calling it
 * twice in a test is a restart, with only the shell's files and `localStorage` carried over.
 * `beforeEach` renews all of that, so the tests don't lean on each other.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createService } from '../../../../service/service'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'

const shell = putShell('ios')
const RAIN = 'sleqrdwhkwe'
const DRYER = 'sezsqczkpel'
const HUSH = new Blob([new Uint8Array(30_000)])

let service = createService()
let isOnline = true
/** What becomes of the service's answer on its way. */
let onTheWay = (answer: Response, _method?: string) => answer
const asked: string[] = []

vi.stubEnv('VITE_API_HOSTS', 'http://service.test')
vi.stubGlobal('location', { search: '' })
vi.stubGlobal('navigator', { userAgent: '' })
vi.stubGlobal('document', { hidden: false, addEventListener() {}, querySelector: () => null })
vi.stubGlobal('fetch', async (url: string, init: RequestInit = {}) => {
  if (!isOnline) throw new TypeError('fetch failed')
  const { host, pathname } = new URL(url)
  if (pathname.endsWith('/file')) asked.push(host.replace(/\..*/, ''))
  // Lets an abort end a request that is still waiting, as a real `fetch` does; the time limits and
  // the end of a race in `mediaHosts` count on it.
  const gone = new Promise<never>((_, reject) => {
    init.signal?.addEventListener('abort', () => reject(new TypeError('aborted')))
  })
  // The service has done its work before `onTheWay` runs, so an error thrown there is a lost
  // answer and not a lost request.
  return onTheWay(await Promise.race([service.respond(new Request(url, init)), gone]), init.method)
})

/** As browsers have it. */
class FileReader {
  onload = () => {}
  result = ''
  async readAsDataURL(blob: Blob) {
    this.result = `data:;base64,${Buffer.from(await blob.arrayBuffer()).toString('base64')}`
    this.onload()
  }
}
vi.stubGlobal('FileReader', FileReader)

beforeEach(() => {
  service = createService()
  isOnline = true
  onTheWay = (answer) => answer
  asked.length = 0
  shell.renew()
  vi.stubGlobal('localStorage', new TestStorage())
})

// Each start meets the same shell, which would complain of it.
vi.spyOn(console, 'warn').mockImplementation(() => {})

/** The app as it starts anew: all that is left is what the phone has kept. */
async function start() {
  // The library keeps the chosen host, the stores and the versions in module variables, which
  // would otherwise outlive the restart.
  vi.resetModules()
  const { loadCatalogue } = await import('../../../core/text/catalogue')
  await loadCatalogue('en')
  const parts = {
    ...(await import('./library')),
    ...(await import('./ownSounds')),
    ...(await import('./registry')),
    ...(await import('./prefs')),
    ...(await import('../../../core/session/token')),
  }
  // Importing the library starts a registration that nobody awaits; this one is awaited, so the
  // files on the device are known when a test goes on.
  await parts.registerLibraryFiles()
  return parts
}

async function signIn({ setToken }: Pick<Awaited<ReturnType<typeof start>>, 'setToken'>) {
  // Goes past the stubbed `fetch`, so it leaves `isOnline` and `onTheWay` out of play. Another
  // call brings another account.
  const answer = await service.respond(new Request('http://service.test/api/auth/device', { method: 'POST' }))
  setToken((await answer.json()).token)
}

it('fetches a sound from the quickest host, and plays it without a network after a restart', async () => {
  const app = await start()
  await app.refreshSoundLibrary()
  expect(app.isSoundAvailable(RAIN)).toBe(false)
  await app.downloadSound(RAIN)
  expect(new Set(asked)).toEqual(new Set(['silent', 'page', 'quick', 'service']))
  asked.length = 0
  await app.downloadSound(RAIN)
  await app.downloadSound(DRYER)
  // RAIN is on the device by now and needs no request; DRYER goes straight to the winner of the
  // race.
  expect(asked).toEqual(['quick'])

  isOnline = false
  const later = await start()
  expect(later.getLibrarySound(RAIN)).toMatchObject({ file: `DATA/sounds/${RAIN}.wav`, cat: 'nature' })
})

it('fetches a sound again when the app was killed over it', async () => {
  const app = await start()
  await app.refreshSoundLibrary()
  const { writeFile } = shell.parts.Filesystem ?? {}
  const killed = new Promise<void>((resolve) => {
    shell.parts.Filesystem = {
      ...shell.parts.Filesystem,
      writeFile(options) {
        // Leaves the first 1000 characters of the file behind and then never settles, like an app
        // that ends in the middle of writing.
        writeFile?.({ ...options, data: String(options.data).slice(0, 1000) })
        resolve()
        return new Promise(() => {})
      },
    }
  })
  void app.downloadSound(RAIN)
  await killed
  if (writeFile) shell.parts.Filesystem = { ...shell.parts.Filesystem, writeFile }

  const later = await start()
  expect(later.isSoundAvailable(RAIN)).toBe(false)
  await later.downloadSound(RAIN)
  expect(later.isSoundAvailable(RAIN)).toBe(true)
})

it('keeps a family’s sounds for itself, and those of nobody’s account on the device', async () => {
  const app = await start()
  const alone = await app.addOwnSound('Alone', HUSH, 12_000, false)
  await signIn(app)
  const ours = await app.addOwnSound('Ours', HUSH, 12_000, true)
  expect(app.enabledSounds(app.readSoundPrefs()).slice(-2)).toEqual([alone, ours])

  isOnline = false
  const later = await start()
  expect([alone, ours].map(later.isSoundAvailable)).toEqual([true, true])

  isOnline = true
  // The saved sounds still carry the first account as their owner, so the next start drops `ours`
  // and deletes its file; `alone` was added without an account and stays.
  await signIn(later)
  const others = await start()
  expect([alone, ours].map(others.isSoundAvailable)).toEqual([true, false])
  expect(() => shell.parts.Filesystem?.stat?.({ directory: 'DATA', path: `sounds/${ours}.wav` })).toThrow()
})

it('keeps a sound once that is saved again because the answer got lost', async () => {
  const app = await start()
  await signIn(app)
  onTheWay = (answer, method) => {
    if (method === 'POST') throw new TypeError('fetch failed')
    return answer
  }
  await expect(app.addOwnSound('Hush', HUSH, 12_000, false)).rejects.toThrow()
  onTheWay = (answer) => answer
  // Brings in the sound whose answer was lost, so that the second save meets it in the list.
  await app.refreshSoundLibrary()
  await app.addOwnSound('Hush', HUSH, 12_000, false)
  const names = () => app.soundsWithService().map(({ name }) => name)
  expect(names()).toEqual(['Hush'])
  await app.refreshSoundLibrary()
  expect(names()).toEqual(['Hush'])
})

it('loses no sound to an answer that is no catalogue', async () => {
  const app = await start()
  await signIn(app)
  const id = await app.addOwnSound('Hush', HUSH, 12_000, false)
  await app.refreshSoundLibrary()
  onTheWay = () => Response.json({})
  await app.refreshSoundLibrary()
  expect([app.isSoundAvailable(id), app.getLibrarySound(RAIN)?.cat]).toEqual([true, 'nature'])
})

it('takes no file names from outside', async () => {
  const entry = { kind: 'ours', category: 'nature', name: 'Rain' }
  const shelf = [
    { ...entry, id: '../../rain', format: 'wav' },
    { ...entry, id: 'sabcdefghij', format: '../x' },
    { ...entry, id: 'sbcdefghijk' },
  ]
  // Only the last entry passes: the first has a path for an id, the second a path for an ending,
  // and a missing ending is allowed.
  localStorage.setItem('nuvika.sounds.shelf', JSON.stringify(shelf))
  const app = await start()
  expect([...app.librarySounds.get().keys()]).toEqual(['sbcdefghijk'])
  await expect(app.downloadSound('../../rain')).rejects.toThrow('Can’t reach the server')
})
