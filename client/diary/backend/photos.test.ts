/*
 * Checks which photo files stay on the phone when the diary changes, and how photos are stored and
 * exported. Requests go through dispatchLocal, or storeLocalPhoto for uploads, against a diary in
 * memory, while the files lie in a simulated iOS shell. That shell is shared by the tests and
 * renewed before each of them, whereas a diary is built by family for one test. Most checks
 * compare the ids of the files that are left with what the diary still names.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { memoryDiary } from '../../../tests/diary/memoryDiary'
import { putShell, TestStorage } from '../../../tests/phone/nodeShell'
import type { DiaryRow } from '../../core/storage/diary'

const shell = putShell('ios')
vi.stubGlobal('document', Object.assign(new EventTarget(), { hidden: false }))
vi.stubGlobal('localStorage', new TestStorage())

/**
 * These are loaded dynamically because static imports run before the body of a module: the shell,
 * document and localStorage have to be in place first. The modules imported without a name are
 * needed for the handlers that they register.
 */
const { listLocalPhotos, writeLocalPhoto } = await import('../../core/storage/photoFiles')
const { changeQueue } = await import('../../core/sync/queue')
const { dispatchLocal, writeCount } = await import('./router')
const { storeLocalPhoto } = await import('./photos')
await import('./babies')
await import('./deletion')
await import('./families')
await import('./exports/archive')

const OLD = '00000000-0000-4000-8000-000000000001'
const NEW = '00000000-0000-4000-8000-000000000002'
const jpeg = (bytes = 10) => new Blob([new Uint8Array(bytes)], { type: 'image/jpeg' })

/**
 * Both arguments are spread last, so a key given there replaces the whole default: other babies
 * take the place of both children, and an empty clothes list removes the hat. The hat's maskId
 * matches no stored photo, and deleting the hat has to succeed all the same.
 */
const family = (meta = {}, more = {}) =>
  memoryDiary({
    meta: { user: { id: 'ann' }, space: { id: 'home' }, babies: [{ id: 'mira' }, { id: 'otto' }], ...meta },
    clothes: [{ id: 'hat', babyId: 'mira', photoId: OLD, maskId: '../../identity' }],
    ...more,
  })
const kept = async () => (await listLocalPhotos()).map(({ id }) => id)
const send = async (diary: ReturnType<typeof family>, method: string, path: string, body?: object) =>
  (await dispatchLocal(path, { method, body: body && JSON.stringify(body) }, diary)).status

beforeEach(async () => {
  shell.renew()
  await writeLocalPhoto(OLD, jpeg())
  await writeLocalPhoto(NEW, jpeg())
})

test('a photo goes with what showed it', async () => {
  const diary = family()
  // The photo is named before and after this change, so nothing is dropped. The next one swaps OLD
  // for NEW, and only OLD goes.
  await send(diary, 'PATCH', 'clothes/hat', { size: '62' })
  expect(await kept()).toEqual([OLD, NEW])
  await send(diary, 'PATCH', 'clothes/hat', { photoId: NEW })
  expect(await kept()).toEqual([NEW])
  await send(diary, 'DELETE', 'clothes/hat')
  expect(await kept()).toEqual([])
})

const row = (fields: object): DiaryRow[] => [{ id: 'other', babyId: 'otto', ...fields }]
/**
 * OLD stands here only as a value inside cutout, so the book has to be searched that deep for it
 * to be kept.
 */
const book = { first: { cutout: { [NEW]: OLD } } }

test.for<[what: string, diary: ReturnType<typeof family>]>([
  ['an entry', family({}, { moments: row({ photoId: OLD }) })],
  ['the food of an entry', family({}, { solids: row({ foodPhotoId: OLD }) })],
  ['a sheet for the sitter', family({}, { cheatsheets: row({ babyId: '', photoIds: [OLD] }) })],
  ['a milestone', family({ 'milestones:otto': [{ skill: 'claps', photoId: OLD }] })],
  ['a child', family({ babies: [{ id: 'mira' }, { id: 'otto', photoId: OLD }] })],
  ['a photo book', family({ babies: [{ id: 'mira' }, { id: 'otto', book }] })],
  ['a parent', family({ user: { id: 'ann', photoId: OLD } })],
  ['the first screen', family({ user: { id: 'ann', scene: { otto: { use: 'photo', photo: OLD } } } })],
])('a photo stays while %s shows it', async ([, diary]) => {
  // OLD loses the hat first and then the whole child that the hat belonged to. What still names it
  // belongs to Otto, to the user or to no child, so it outlives both deletions.
  expect(await send(diary, 'DELETE', 'clothes/hat')).toBe(200)
  expect(await send(diary, 'DELETE', 'babies/mira')).toBe(200)
  expect(await kept()).toContain(OLD)
})

test('a photo stays until a waiting write has brought it to the service', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  changeQueue(() => [{ id: 'a', path: '/clothes', body: { id: 'hat', photoId: OLD } }], 'test')
  await send(family(), 'DELETE', 'clothes/hat')
  // The queue outlives the test, so it is emptied for those that follow. Emptying it does not
  // delete the photo either.
  changeQueue(() => [], 'test')
  expect(await kept()).toContain(OLD)
})

test('a child’s photos go with it', async () => {
  // NEW is Mira's own picture and OLD is on her hat; both files have to go with her.
  const meta = { babies: [{ id: 'mira', photoId: NEW }, { id: 'otto' }] }
  await send(family(meta), 'DELETE', 'babies/mira')
  expect(await kept()).toEqual([])
})

test('everything is deleted, the diary last: what fails before can be repeated', async () => {
  const diary = family()
  const storage = shell.parts.DiaryStorage ?? {}
  const { write } = storage
  // The first attempt fails at this write and must leave the row in place, so that the same
  // request can succeed once the write works again.
  storage.write = () => {
    throw new Error('locked')
  }
  vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(await send(diary, 'DELETE', 'me')).toBe(500)
  expect(await diary.get('clothes', 'hat')).toMatchObject({ photoId: OLD })
  if (write) storage.write = write
  expect(await send(diary, 'DELETE', 'me')).toBe(200)
  expect([await kept(), await diary.get('clothes', 'hat'), await diary.meta('user')]).toEqual([
    [],
    null,
    null,
  ])
})

test('a photo that is posted shows a child or a parent, and counts as a write', async () => {
  const diary = family()
  const before = writeCount()
  expect(await storeLocalPhoto(`/photos/${OLD}`, jpeg(), diary)).toEqual({ ok: true })
  // One count comes before the file is stored and one after it.
  expect(writeCount()).toBe(before + 2)
  const answer = await storeLocalPhoto('/babies/otto/photo', jpeg(), diary)
  expect(await diary.meta('babies')).toEqual([{ id: 'mira' }, { id: 'otto', ...Object(answer) }])
  expect(await diary.meta('user')).toEqual({ id: 'ann' })
  await storeLocalPhoto('/me/photo', jpeg(), diary)
  expect(await diary.meta('user')).toEqual({ id: 'ann', photoId: (await kept()).at(-1) })
  await expect(storeLocalPhoto('/babies/lea/photo', jpeg(), diary)).rejects.toMatchObject({ status: 404 })
  await expect(storeLocalPhoto('/photos/..%2Fidentity', jpeg(), diary)).rejects.toThrow()
})

test('the archive names photos after what they show', async () => {
  const ids = Array.from({ length: 5 }, () => crypto.randomUUID())
  // Removes OLD and NEW, which would otherwise turn up among the unlinked photos.
  shell.renew()
  for (const id of ids) await writeLocalPhoto(id, jpeg())
  const [first, second, mask, learned, unnamed] = ids
  const at = '2026-03-08T19:05:00+01:00'
  const diary = family(
    { 'milestones:otto': [{ skill: 'claps', date: '2026-03-01', photoId: learned }] },
    {
      clothes: [],
      feedings: [
        { id: 'a', at, photoId: first },
        { id: 'b', at, photoId: second, maskId: mask },
      ],
    },
  )
  // A file that got lost is in the phone’s own store.
  await shell.parts.Filesystem?.deleteFile?.({ path: `photos/${second}.jpg`, directory: 'DATA' })
  // 19:05 at +01:00 is 18:05 UTC, which is 03:05 on the next day in Tokyo. The milestone has only
  // a date, and its 21:00 in Tokyo is noon UTC. The second feeding of the same minute gets the
  // suffix _2, and the mask is not exported at all.
  const answer = await dispatchLocal('export/photos.zip?tz=Asia/Tokyo', {}, diary)
  const text = new TextDecoder('latin1').decode(await answer.arrayBuffer())
  // A zip holds each file name uncompressed and twice, beside the data and in the directory at its
  // end, hence the Set.
  expect([...new Set(text.match(/[\w/-]+\.jpg/g))].sort()).toEqual([
    '2026-03-01_2100_milestone.jpg',
    '2026-03-09_0305_feeding.jpg',
    '2026-03-09_0305_feeding_2.jpg',
    `unlinked/${unnamed}.jpg`,
  ])
  // The diary still names photos, but without a single file there is nothing to pack.
  shell.renew()
  expect((await dispatchLocal('export/photos.zip', {}, diary)).status).toBe(404)
})
