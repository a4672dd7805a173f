/*
 * Follows copies of a diary that lives on the phone alone: entries go in through dispatchLocal,
 * writeBackup puts them into the simulated phone's files, and signing the device in again brings
 * them back after the page was emptied. Where the files offer nothing usable, a faked service
 * answers, with the keys in secure storage deciding what it hands out. Each test starts from a
 * renewed phone and a new diary with one child. The last one checks what reports say about the
 * files.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { putShell } from '../../../tests/phone/nodeShell'
import { DAY_MS } from '../../core/platform/spans'

/**
 * Set up before the dynamic imports below, so that those modules load with the phone in place. It
 * has to be iOS, as copies are fetched from the service on that platform alone.
 */
const shell = putShell('ios')
/** What the service keeps for phones, by what opens it. */
let kept: Record<string, { data: string; updatedAt: string }> = {}
// Finds a copy by the exact text of the request, such as {"key":"backup"}. Forgetting deletes
// first and then answers 404, which the caller ignores.
vi.stubGlobal('fetch', async (url: string, { body }: RequestInit = {}) => {
  if (url.endsWith('/local-backup/forget')) delete kept[String(body)]
  const copy = kept[String(body)]
  return copy ? Response.json(copy) : new Response(null, { status: 404 })
})

const { SecureStorage } = await import('../../core/platform/native/secureStorage')
const { getMode, setMode } = await import('../../core/session/modes')
const { setOwner, wipeDiary } = await import('../../core/storage/diary')
const { storageSnapshot } = await import('../../core/reports/storageProbe')
const { dispatchLocal } = await import('../backend/routes')
const { writeBackup } = await import('./files')

const NOW = Date.parse('2026-03-01T20:00:00Z')

// The phone is renewed before the device signs in; otherwise a copy from the previous test would
// be restored. Local mode must be set by then, too.
beforeEach(async () => {
  vi.spyOn(console, 'info').mockImplementation(() => {})
  vi.useFakeTimers({ toFake: ['Date'], now: NOW })
  shell.renew()
  kept = {}
  await emptyPage()
  setMode('local')
  await open()
  await ask('POST', 'babies', { name: 'Mira', sex: 'f', birthDate: '2025-06-01' })
})

async function ask(method: string, path: string, body?: object) {
  const answer = await dispatchLocal(path, { method, body: body && JSON.stringify(body) })
  return answer.json()
}
const open = () => ask('POST', 'auth/device')
const note = (id: string) =>
  ask('POST', 'me/mood', { id, kind: 'mood', at: new Date().toISOString(), mood: 1 })
const noted = async () => (await ask('GET', 'me/mood')).map(({ id }: { id: string }) => id).sort()

/**
 * Empties page storage and the diary but leaves the phone's files and secure storage, which is
 * what a restore depends on.
 */
async function emptyPage() {
  localStorage.clear()
  await wipeDiary()
}

const file = (name: string) => ({ path: `backup/${name}`, directory: 'DATA' })
const textOf = (name: string) => Object(shell.parts.Filesystem?.readFile?.(file(name))).data
/**
 * Goes past writeBackup, so page storage learns nothing of the file.
 */
const write = (name: string, data: string) =>
  shell.parts.Filesystem?.writeFile?.({ ...file(name), data, recursive: true })

it('brings the diary back after the page was emptied, whatever became of the last copy', async () => {
  localStorage.setItem('nuvika.spoon', 'tsp')
  // The clock is a year ahead for a while.
  vi.setSystemTime(NOW + 365 * DAY_MS)
  await note('a')
  await writeBackup()
  vi.setSystemTime(NOW)
  await note('b')
  // The first copy is dated 2027-03-01T20:00:00.000Z. Though the clock is back in 2026, this one
  // is dated a millisecond later and goes into the other file, so it counts as the newest.
  await writeBackup()
  await emptyPage()
  // Two pages open at once.
  await Promise.all([open(), open()])
  // Each note appears once, although two sign-ins ran side by side.
  expect(await noted()).toEqual(['a', 'b'])
  expect(await ask('GET', 'me')).toMatchObject({ babies: [{ name: 'Mira' }] })
  expect(localStorage.getItem('nuvika.spoon')).toBe('tsp')

  await note('c')
  await writeBackup()
  await note('d')
  // The copy with d does not fit and its half-written file is deleted. The copy with a, b and c
  // lies in the other file, so d is all that is lost.
  shell.disk.free = 100
  await expect(writeBackup()).rejects.toThrow()
  await emptyPage()
  await open()
  expect(await noted()).toEqual(['a', 'b', 'c'])
  expect(getMode()).toBe('local')
})

it('leaves out what is no entry, and takes the rest', async () => {
  await note('a')
  await writeBackup()
  const copy = JSON.parse(textOf('diary.json'))
  // Neither a row without an id nor a null is taken, and the good row beside them still is.
  write(
    'diary.json',
    JSON.stringify({ ...copy, rows: { ...copy.rows, sleeps: [{ at: 1 }, null], moods: [{}, { id: 'a' }] } }),
  )
  await emptyPage()
  await open()
  expect(await noted()).toEqual(['a'])
})

it('asks the service where the phone has no copy of its own diary, and for this phone’s first', async () => {
  await note('a')
  await writeBackup()
  const copy = textOf('diary.json')
  // The note's id is the name of its slot, so the restored diary tells which copy was chosen.
  const withNote = (id: string) =>
    JSON.stringify({ ...JSON.parse(copy), rows: { moods: [{ id, babyId: '' }] } })
  await SecureStorage.set('device', 'this', false, false)
  // The newest copy belongs to another phone. This phone's own go first, and of those April beats
  // March, so backup:this:away is expected.
  for (const [key, updatedAt] of [
    ['backup', '2026-05-01'],
    ['backup:this:home', '2026-03-01'],
    ['backup:this:away', '2026-04-01'],
    ['backup:other:home', '2026-06-01'],
  ] as const) {
    await SecureStorage.set(key, { key })
    kept[JSON.stringify({ key })] = { data: withNote(key), updatedAt }
  }
  // Dated later than the real copy, so newestBackup picks this one. Its owner is an account, so it
  // is turned down and the service is asked.
  const ofAccount = { ...JSON.parse(copy), savedAt: '2027-01-01' }
  write('diary.2.json', JSON.stringify({ ...ofAccount, meta: { ...ofAccount.meta, owner: 'cloud:home' } }))

  // What an account has left here gives way.
  await setOwner('cloud:home')
  // The diary still has its space here. It is replaced only because its owner is now an account.
  await open()
  expect(await noted()).toEqual(['backup:this:away'])

  await ask('DELETE', 'me')
  await open()
  // Deleting the diary clears the slots of the other phone as well; just the device's own id stays
  // in secure storage.
  expect([await noted(), Object.keys(kept), await SecureStorage.keys()]).toEqual([[], [], ['device']])
})

it('deletes a diary with all its copies, or says that it could not', async () => {
  await note('a')
  await writeBackup()
  const { Filesystem = {} } = shell.parts
  const broken = () => {
    throw new Error('The disk is busy')
  }
  // The failed deletion is swallowed, but the file is still found afterwards. That turns the
  // answer into an error, and the diary keeps its note.
  shell.parts.Filesystem = { ...Filesystem, deleteFile: broken }
  vi.spyOn(console, 'error').mockReturnValue()
  expect([await ask('DELETE', 'me'), await noted()]).toMatchObject([{ code: 'err.server' }, ['a']])
  shell.parts.Filesystem = Filesystem
  expect(await ask('DELETE', 'me')).toEqual({ ok: true })
  // Signing in again would restore a copy that had been left behind, so an empty list shows that
  // none was.
  await open()
  expect(await noted()).toEqual([])
})

it('tells reports how old and large the copies are', { tags: 'stored-size' }, async () => {
  expect((await storageSnapshot()).file).toEqual({ main: 'none', spare: 'none', size: '?' })
  // The text is no valid copy and has no date inside, so the age reported below cannot come from
  // its content.
  write('diary.json', 'x'.repeat(150_000))
  vi.setSystemTime(NOW + 2 * DAY_MS)
  const { file, storage } = await storageSnapshot()
  expect(file).toEqual({ main: '<7 д', spare: 'none', size: '<1000K' })
  expect(storage).toMatch(/^persisted=(yes|no) quota=\S+ used=<1M os=\S+$/)
})
