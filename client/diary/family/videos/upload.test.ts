/*
 * Runs the real upload code against a real service object in the same process, with a stubbed
 * phone shell, browser globals and fetch between them. Each test records a video as a small file,
 * calls the upload, then looks at three traces: the requests that went out, whether a video still
 * waits or has reached the cache, and the window events. Faults, planned answers and a hook during
 * the first part bend that path. The tests share one service, one account and one moment, so every
 * test takes fresh video ids, and the log, events and waiting videos are emptied between them.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createService } from '../../../../service/service'
import { putShell, TestStorage } from '../../../../tests/phone/nodeShell'
import { DAY_MS } from '../../../core/platform/spans'

/**
 * The shell and the globals have to stand before the upload module is loaded, since loading it
 * already starts an upload and registers its listeners.
 */
const shell = putShell('android')
vi.stubGlobal('window', new EventTarget())
vi.stubGlobal('location', { search: '' })
vi.stubGlobal('navigator', { onLine: true, languages: ['en-US'], userAgent: '' })
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false, querySelector: () => null }))
vi.stubGlobal('localStorage', new TestStorage())
vi.stubEnv('VITE_API_HOSTS', 'http://service.test')
const service = createService()

/** What the service answers next, when it isn't to answer as it does. */
let planned: unknown[] = []
/** The requests about videos: an announcement, or where a part begins. */
let asked: string[] = []
/** What happens while a first part is on its way. */
let meanwhile = () => {}
// Anything outside the service's host is taken for a file of the phone. For a video request the
// pattern leaves '' for an announcement and the offset for a part, so /part?at=2097152 is logged
// as '2097152'. The log is written before the answer is made, so failed requests count too. A
// planned answer goes out as a 200 and never reaches the service.
vi.stubGlobal('fetch', async (input: string, init: RequestInit = {}) => {
  if (!input.startsWith('http://service.test')) return fileAt(input)
  const [, about] = /\/moment-videos\/[^/]+(?:\/part\?at=)?(.*)$/.exec(input) ?? []
  if (about !== undefined) asked.push(about)
  if (about === '0') meanwhile()
  return planned.length > 0 ? Response.json(planned.shift()) : service.respond(new Request(input, init))
})

/** The plugin hands over text, and the page reads the file itself. */
function fileAt(url: string) {
  const [path] = /videos\/.*/.exec(url) ?? []
  const { data } = Object(shell.parts.Filesystem?.readFile?.({ path, directory: 'LIBRARY_NO_CLOUD' }))
  // The stored text is a byte count, so '5000000' gives five million zero bytes without such a
  // file being written.
  return new Response(new Uint8Array(Number(data)))
}

/**
 * Loaded dynamically because static imports would run before the stubs above are in place.
 */
const { Directory, Filesystem } = await import('@capacitor/filesystem')
const { setMode } = await import('../../../core/session/modes')
const { setToken } = await import('../../../core/session/token')
const { changeQueue } = await import('../../../core/sync/queue')
const { forgetFamily } = await import('../forget')
const { cachedVideoUrl } = await import('./cache')
const { clearVideos, hasVideos } = await import('./waiting')
const { uploadMomentVideos } = await import('./upload')

const MOMENT = '00000000-0000-4000-8000-000000000001'
const VIDEO = '00000000-0000-4000-8000-000000000002'
const { token } = service.familyApp.openAccount()

/**
 * Speaks to the service directly, so it neither shows up in the log nor uses up a planned answer.
 */
async function post(path: string, body: object) {
  const headers = { Authorization: `Bearer ${token}` }
  const init = { method: 'POST', headers, body: JSON.stringify(body) }
  await service.respond(new Request(`http://service.test/api${path}`, init))
}

/** As the phone's recorder leaves it; the file tells how many bytes to read. */
const record = (bytes: number, id = VIDEO, momentId = MOMENT) =>
  Filesystem.writeFile({
    path: `videos/${id}.${momentId}.clip.83.mp4`,
    data: String(bytes),
    directory: Directory.LibraryNoCloud,
    recursive: true,
  })

/**
 * Reading the log empties it: each expectation sees only the requests since the last one.
 */
const sent = () => asked.splice(0)

/**
 * A cached address exists only after the file has been moved out of the waiting folder, which
 * happens once the service has said that it is ready.
 */
const isUploaded = async (id = VIDEO) => (await cachedVideoUrl(id)) !== undefined

let events: string[] = []
for (const name of ['nuvika:videos', 'nuvika:video-dropped']) {
  window.addEventListener(name, () => events.push(name.replace('nuvika:', '')))
}

// The service must know this moment, or it would turn down the announcements of its videos.
await post('/moments', { id: MOMENT, at: '2026-03-01T20:00:00.000Z' })

beforeEach(() => {
  setToken(token)
  setMode('cloud')
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Clearing the videos after a test announces them once more, so the events are emptied here,
  // before the next one.
  asked = []
  meanwhile = () => {}
  events = []
})

/**
 * Uploaded copies stay in the cache from test to test, so a repeated id could look uploaded too
 * early. Counting from 1000 keeps four digits, and with them the id length that the file name
 * pattern demands.
 */
let copies = 0
/** Each test has a video of its own. */
const newVideo = () => VIDEO.replace(/.{4}$/, String(1000 + copies++))

afterEach(async () => {
  vi.useRealTimers()
  service.faults.reset()
  planned = []
  await clearVideos()
})

test('a video arrives in three parts, and goes on where the connection broke', async () => {
  const id = newVideo()
  await record(5_000_000, id)
  service.faults.set({ kind: 'half', path: '/moment-videos', method: 'PUT', times: 1 })
  await uploadMomentVideos()
  expect([sent(), await hasVideos(), await isUploaded(id)]).toEqual([['', '0'], true, false])

  // The first half of the first part is there.
  window.dispatchEvent(new Event('online'))
  await uploadMomentVideos()
  // Half of the first part, 1048576 bytes, was kept. The next part starts there and ends at
  // 3145728, and the last one carries the remaining 1854272 bytes.
  expect(sent()).toEqual(['', '1048576', '3145728'])
  expect([await hasVideos(), await isUploaded(id), events]).toEqual([false, true, ['videos']])

  const whole = newVideo()
  await record(5_000_000, whole)
  // The second call joins the run of the first and only makes it look again. By then nothing
  // waits, so no part goes twice.
  await Promise.all([uploadMomentVideos(), uploadMomentVideos()])
  expect(sent()).toEqual(['', '0', '2097152', '4194304'])
})

// Planned answers are used up in order: the first meets the announcement, the others the parts.
// The upload follows the offset it is told, and a ready answer ends it even before all 5000000
// bytes have gone.
test.each<[what: string, answers: unknown[], parts: string[]]>([
  ['stands elsewhere', [{ received: 0 }, { received: 2_097_152 }, { ready: true }], ['', '0', '2097152']],
  ['has it already', [{ ready: true }], ['']],
])('the service %s', async (_, answers, parts) => {
  const id = newVideo()
  await record(5_000_000, id)
  planned = answers
  await uploadMomentVideos()
  expect([sent(), await isUploaded(id)]).toEqual([parts, true])
})

// An offset that doesn't move ends the upload after one part. In the second case the answers swing
// between 0 and 2097152: requests 3, 5, 7 and 9 each report a loss, and the fourth loss exceeds
// the three allowed, hence nine tries.
test.each<[what: string, tries: number, answers: unknown[]]>([
  ['never gets on', 2, [{ received: 0 }, { received: 0 }]],
  [
    'loses all again and again',
    9,
    Array.from({ length: 12 }, (_, n) => ({ received: n % 2 ? 2_097_152 : 0 })),
  ],
  ['answers something else', 1, [{ hello: 'guest' }]],
])('a service that %s: the video waits', async (_, tries, answers) => {
  await record(5_000_000, newVideo())
  planned = answers
  await uploadMomentVideos()
  expect([await hasVideos(), sent().length, events]).toEqual([true, tries, []])
})

// Two videos wait so that the count tells the verdicts apart: 2 means that the first was skipped
// and the next one tried, 1 that the whole run stopped. No events means that neither was deleted.
test.each([
  ['the login page of a hotel', { kind: 'html200' }, 2],
  ['a page that knows no such address', { kind: 'html404' }, 2],
  ['a proxy that takes no more', { kind: 'refuse', status: 413 }, 2],
  ['a service out of order', { kind: 'html503' }, 1],
] as const)('%s: the only copies wait', async (_, fault, tries) => {
  await record(1_000, newVideo())
  await record(1_000, newVideo())
  service.faults.set({ ...fault, path: '/moment-videos' })
  await uploadMomentVideos()
  expect([await hasVideos(), sent().length, events]).toEqual([true, tries, []])
})

test('a video waits for its moment, a week at most', async () => {
  const lost = '00000000-0000-4000-8000-00000000000f'
  await record(1_000, newVideo(), lost)
  // While the moment's creation is still in the queue, its video isn't even announced.
  changeQueue(() => [{ id: 'q', path: '/moments?baby=b', body: { id: lost } }], 'test')
  await uploadMomentVideos()
  expect([sent(), await hasVideos()]).toEqual([[], true])

  changeQueue(() => [], 'test')
  await uploadMomentVideos()
  expect([sent(), await hasVideos()]).toEqual([[''], true])

  // Only the date is faked, so real timers go on working. Eight days exceed the week of grace, and
  // the refusal that meant waiting before now drops the video.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 8 * DAY_MS })
  await uploadMomentVideos()
  expect([await hasVideos(), events]).toEqual([false, ['videos', 'video-dropped']])
})

// The limit is inclusive: 20000000 bytes go up, one byte more is deleted without being sent.
test('a video that is too long for the service is given up, and none goes while the diary is only here', async () => {
  const [longest, tooLong] = [newVideo(), newVideo()]
  await record(20_000_000, longest)
  await record(20_000_001, tooLong)
  setMode('local')
  await uploadMomentVideos()
  expect([sent(), events]).toEqual([[], []])
  setMode('cloud')
  await uploadMomentVideos()
  expect([await isUploaded(longest), await isUploaded(tooLong), await hasVideos()]).toEqual([
    true,
    false,
    false,
  ])
})

test('a sign-out takes the videos along, wherever they are', async () => {
  const [id, uploaded] = [newVideo(), newVideo()]
  await record(1_000, uploaded)
  await uploadMomentVideos()
  expect(await isUploaded(uploaded)).toBe(true)
  sent()

  await record(5_000_000, id)
  let leaving: Promise<void> | undefined
  // The sign-out starts while the first part is under way and isn't awaited here, so that the
  // request can still be answered. No second part may follow.
  meanwhile = () => {
    leaving = forgetFamily()
  }
  await uploadMomentVideos()
  await leaving
  expect([sent(), await hasVideos(), await isUploaded(id), await isUploaded(uploaded)]).toEqual([
    ['', '0'],
    false,
    false,
    false,
  ])
})
