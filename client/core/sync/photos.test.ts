import { beforeEach, expect, test, vi } from 'vitest'
import { putShell, TestStorage } from '../../../tests/phone/nodeShell'

const shell = putShell('android')
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false, querySelector: () => null }))
vi.stubGlobal('history', {})
vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('navigator', { onLine: true, languages: ['en-US'], userAgent: '' })
vi.stubEnv('VITE_API_HOSTS', 'http://service.test')
vi.mock('../platform/images', async (original) => ({
  ...(await original<typeof import('../platform/images')>()),
  downscaleImage: async (photo: Blob) => photo.slice(0, 10),
}))

type Answer = (() => Response | Promise<never>) | undefined
let sent: string[] = []
/** What the service answers next; that all is well, when nothing is planned. */
let answers: Answer[] = []
vi.stubGlobal('fetch', async (input: string, { method, body }: RequestInit = {}) => {
  const path = new URL(input).pathname.replace('/api', '')
  if (path === '/fault') return new Response()
  const what = body instanceof Blob ? `${body.size} bytes` : body
  sent.push([method ?? 'GET', path, what].filter(Boolean).join(' '))
  return answers.shift()?.() ?? Response.json({})
})

const { DAY_MS } = await import('../platform/spans')
const { setFaultHook } = await import('../reports/faults')
const { openDiaryOf } = await import('../session/diaryIdentity')
const { setMode } = await import('../session/modes')
const { setToken } = await import('../session/token')
const files = await import('../storage/photoFiles')
const { forgetPhotoUrls, photoUrl } = await import('../storage/photos')
const { durableState } = await import('../storage/durable')
const { flushDurableState } = await import('../storage/phoneState')
const { drainSettled, restoreOutbox } = await import('./outbox')
const queue = await import('./photoQueue')
const { uploadPrints } = await import('./prints')
const { droppedPhotos, queuedPhotos, writeDroppedPhotos, writeQueuedPhotos } = await import('./waitingPhotos')
const { apiWrite, flushOutbox } = await import('./writes')

vi.stubGlobal('window', new EventTarget())

let faults: string[] = []
setFaultHook((source, { message, place }) => faults.push(`${source} ${message} ${place}`))
await restoreOutbox()
setToken('family')
setMode('cloud')
openDiaryOf({ spaceId: 'home' })

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  await files.clearLocalPhotos()
  writeQueuedPhotos([])
  writeDroppedPhotos([])
  sent = []
  answers = []
  faults = []
})

const jpeg = (bytes = 100) => new Blob([new Uint8Array(bytes)], { type: 'image/jpeg' })
const offline = () => Promise.reject(new TypeError('Failed to fetch'))
const refusal = (status: number, code?: string) => () => Response.json({ message: 'No', code }, { status })
const page = (status: number) => () => new Response('<h1>Hello</h1>', { status })
const uuid = (number: number) => `00000000-0000-4000-8000-${String(number).padStart(12, '0')}`

/** A photo that waits on the phone, as after an evening without a network. */
async function keep(id: string, bytes?: number) {
  await files.writeLocalPhoto(id, jpeg(bytes))
  writeQueuedPhotos([...queuedPhotos(), id])
}

async function sendAll() {
  await drainSettled()
  await flushOutbox()
}

/** The photos that this phone alone has. */
const kept = async () => (await files.listLocalPhotos()).map(({ id }) => id)

test('a photo taken without a network arrives before the entry that names it, and once', async () => {
  answers = Array.from({ length: 8 }, () => offline)
  const photo = await queue.savePhoto(jpeg())
  await apiWrite('/moments', { body: { id: 'm1', photoId: photo } })
  await sendAll()
  expect(await kept()).toEqual([photo])

  answers = []
  sent = []
  await sendAll()
  await sendAll()
  expect(sent).toEqual([`POST /photos/${photo} 100 bytes`, `POST /moments {"id":"m1","photoId":"${photo}"}`])
  expect([await kept(), queuedPhotos()]).toEqual([[], []])
  expect(await files.cachedPhotoUrl(photo)).toContain(photo)
})

test('an entry whose photo is refused goes without it, and the family keeps its own copy', async () => {
  const [mine, fine] = [uuid(1), uuid(2)]
  await keep(mine)
  await keep(fine)
  answers = [refusal(409)]
  await apiWrite('/moments', { body: { id: 'm2', photoId: mine, photos: [mine, fine], note: 'Sea' } })
  await apiWrite('/moments/m3', { method: 'PATCH', body: { photoId: mine } })
  await sendAll()
  expect(sent.slice(2)).toEqual([`POST /moments {"id":"m2","photos":["${fine}"],"note":"Sea"}`])
  expect(await kept()).toEqual([mine])
  expect(faults).toEqual([`dropped 409 POST /photos/${mine}`])
})

test.for<[what: string, outcome: string, tries: number, ...answers: Answer[]]>([
  ['a page in place of an answer', 'waits', 2, page(200), page(200)],
  ['a page that says there is no such address', 'waits', 2, page(404), page(404)],
  ['a gateway that is tired once', 'arrives', 2, refusal(503)],
  ['a session that has ended', 'waits', 1, refusal(401)],
  ['a service out of order', 'waits', 1, refusal(500)],
  ['a photo too large, whose small copy is taken', 'arrives', 2, refusal(413)],
  ['a photo too large, however small', 'is given up', 2, refusal(413), refusal(413)],
  ['a diary that may only be read', 'is given up', 1, refusal(403, 'readOnly')],
])('%s: the photo %s', async ([, outcome, tries, ...planned]) => {
  const id = crypto.randomUUID()
  await keep(id)
  answers = planned
  await queue.drainPhotoQueue().catch(() => {})
  const state = queuedPhotos().includes(id)
    ? 'waits'
    : droppedPhotos().includes(id)
      ? 'is given up'
      : 'arrives'
  expect([state, sent.length]).toEqual([outcome, tries])
  expect((await kept()).includes(id)).toBe(outcome !== 'arrives')
})

test('a photo that can’t be read or doesn’t exist holds up nothing', async () => {
  const [unreadable, missing, tired, fine] = [uuid(10), uuid(11), uuid(12), uuid(13)]
  const row = { store: 'photos', key: unreadable, value: 'A'.repeat(2_200_000) }
  await shell.parts.DiaryStorage?.write?.({ changes: [row] })
  writeQueuedPhotos([unreadable, missing])
  await keep(tired)
  // As a row of the phone’s store it couldn’t be read back.
  await keep(fine, 1_600_000)
  answers = [refusal(500)]
  await apiWrite('/moments', { body: { id: 'm4', photoId: unreadable, foodPhotoId: missing } })
  await sendAll()
  expect(sent).toEqual([
    `POST /photos/${tired} 100 bytes`,
    `POST /photos/${fine} 1600000 bytes`,
    'POST /moments {"id":"m4"}',
  ])
  // The one that failed by itself is left alone for a while.
  await queue.drainPhotoQueue()
  expect([sent.length, queuedPhotos()]).toEqual([3, [tired]])
})

test('the makers hear once of a photo that doesn’t get through', async () => {
  const id = uuid(20)
  await keep(id)
  for (let run = 0; run < 4; run++) {
    answers = [refusal(503), refusal(503)]
    await queue.drainPhotoQueue()
  }
  expect(faults).toEqual([`held загрузка фото не проходит после повторов: 503 POST /photos/${id}`])
})

test('of the refused photos the last fifty are known, and those that an entry still names', async () => {
  const old = Array.from({ length: 51 }, (_, index) => uuid(100 + index))
  writeDroppedPhotos(old)
  answers = Array.from({ length: 4 }, () => offline)
  await apiWrite('/moments', { body: { id: 'm5', photoId: old[0] } })
  await sendAll()
  await keep(uuid(200))
  answers = [refusal(404)]
  await queue.drainPhotoQueue()
  expect(droppedPhotos()).toEqual([old[0], ...old.slice(2), uuid(200)])
  await sendAll()
})

test('a phone without room says so, and keeps nothing of the photo', async () => {
  shell.disk.free = 50
  const before = await kept()
  await expect(queue.savePhoto(jpeg())).rejects.toThrow('err.saveFailed')
  shell.disk.free = Number.POSITIVE_INFINITY
  expect([await kept(), queuedPhotos()]).toEqual([before, []])
  await queue.savePhoto(jpeg())
  await queue.drainPhotoQueue()
})

test('a photo goes from this phone only when the phone has noted that it has arrived', async () => {
  await keep(uuid(1))
  await flushDurableState()
  shell.disk.free = 0
  await queue.drainPhotoQueue()
  expect([sent, await kept()]).toEqual([[`POST /photos/${uuid(1)} 100 bytes`], [uuid(1)]])
  shell.disk.free = Number.POSITIVE_INFINITY
  await queue.drainPhotoQueue()
  expect([sent.length, await kept()]).toEqual([1, []])
})

test('a photo that is put in line again after it has arrived stays with its entry', async () => {
  const photo = await queue.savePhoto(jpeg())
  await queue.drainPhotoQueue()
  answers = Array.from({ length: 8 }, () => offline)
  await apiWrite('/moments', { body: { id: 'm4', photoId: photo } })
  queue.enqueuePhotos([photo])
  await queue.drainPhotoQueue()
  expect([queuedPhotos(), droppedPhotos()]).toEqual([[], []])
  answers = []
  await sendAll()
})

test('a photo is shown from wherever it is', async () => {
  const id = uuid(40)
  const shown = async () => {
    forgetPhotoUrls()
    return photoUrl(id)
  }
  await keep(id)
  expect(await shown()).toContain('DATA')
  await queue.drainPhotoQueue()
  expect(await shown()).toContain('CACHE')
  await files.clearPhotoCache()
  answers = [() => new Response(jpeg())]
  expect(await shown()).toContain('blob:')
  await vi.waitFor(async () => expect(await files.cachedPhotoUrl(id)).toContain('CACHE'))
  // The chat’s photos are nobody’s but the service’s.
  await photoUrl('chat', '/messages/photos/chat')
  expect(sent.slice(1)).toEqual([`GET /photos/${id}`, 'GET /messages/photos/chat'])
})

test('a copy for printing follows its photo, and is tried once a run when the service is out of order', async () => {
  const [waiting, refused, fine] = [uuid(50), uuid(51), uuid(52)]
  for (const id of [waiting, refused, fine]) {
    const print = {
      path: `prints/${id}.jpg`,
      directory: 'LIBRARY_NO_CLOUD',
      data: btoa('print'),
      recursive: true,
    }
    await shell.parts.Filesystem?.writeFile?.(print)
  }
  await keep(waiting)
  answers = [refusal(500)]
  await uploadPrints()
  await uploadPrints()
  expect(sent).toEqual([`POST /photos/${refused}/print 5 bytes`, `POST /photos/${fine}/print 5 bytes`])
  expect(await files.listPrints()).toEqual([waiting, refused])
})

test('whoever signs out leaves no photo behind', async () => {
  await keep(uuid(30))
  await queue.dropPhotoQueue()
  expect([await kept(), queuedPhotos()]).toEqual([[], []])
  expect(faults).toEqual([`dropped logout POST /photos/${uuid(30)}`])
  expect(durableState.getItem('nuvika:photos.failures')).toBeNull()
})

test.each([400, 422, 500])(
  'an entry doesn’t wait for ever for a photo that is answered with %i',
  async (status) => {
    const photo = uuid(status)
    await keep(photo)
    await apiWrite('/moments', { body: { id: `m${status}`, photoId: photo } })
    const start = Date.now()
    const clock = vi.spyOn(Date, 'now')
    for (let day = 0; day < 15; day++) {
      clock.mockReturnValue(start + day * DAY_MS)
      answers = [refusal(status)]
      await sendAll()
    }
    clock.mockRestore()
    expect(sent.filter((write) => !write.includes('photos'))).toEqual([`POST /moments {"id":"m${status}"}`])
    expect(await kept()).toEqual([photo])
  },
)
