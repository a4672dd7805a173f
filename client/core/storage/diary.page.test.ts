import { beforeEach, expect, it, vi } from 'vitest'
import { databaseOf } from './database'
import {
  all,
  DB,
  type DiaryRow,
  diaryOwner,
  hasDiaryData,
  type Kind,
  keepChanges,
  meta,
  metaPutMany,
  putMany,
  putRow,
  setOwner,
  teethOf,
  wipeDiary,
  wipeMirror,
} from './diary'

beforeEach(wipeDiary)

it('never wipes a diary that exists only here', async () => {
  await setOwner('local')
  await putRow('notes', { id: 'first', text: 'Mira slept through' })
  await expect(wipeMirror()).rejects.toMatchObject({ name: 'DiaryKept' })
  expect(await all('notes')).toHaveLength(1)

  await setOwner('cloud:home')
  await wipeMirror()
  expect([await hasDiaryData(), await diaryOwner()]).toEqual([false, null])
})

it('knows whose diary it is, also when an older build didn’t note it', async () => {
  await metaPutMany({ space: { id: 'home' } })
  expect(await diaryOwner()).toBe('local')
  await metaPutMany({ 'mirror.me': {} })
  expect(await diaryOwner()).toBe('cloud:home')
})

it('finds the first child’s teeth where older builds kept them', async () => {
  await metaPutMany({ babies: [{ id: 'mira' }, { id: 'otto' }], teeth: [51], 'teeth:otto': [] })
  expect([await teethOf('mira'), await teethOf('otto')]).toEqual([[51], []])
})

it('goes on after another page has changed the database', async () => {
  await putMany('sleeps', [{ id: 's' }])
  await new Promise((resolve, reject) => {
    const request = indexedDB.deleteDatabase(DB)
    request.onsuccess = resolve
    request.onblocked = reject
  })
  await putMany('sleeps', [{ id: 't' }])
  expect(await all('sleeps')).toEqual([{ id: 't' }])
})

it('keeps all rows of a write or none, and tells why', async () => {
  const broken = { id: 't', shown: () => 'no record' }
  await expect(putMany('sleeps', [{ id: 's' }, broken])).rejects.toMatchObject({ name: 'DataCloneError' })
  expect(await all('sleeps')).toEqual([])

  const books = databaseOf('books', 1, (opened) => opened.createObjectStore('books'))
  const addTwice = (store: IDBObjectStore) => {
    store.add('The owl', 1)
    store.add('The fox', 1)
  }
  await expect(books.write('books', addTwice, 'relaxed')).rejects.toMatchObject({ name: 'ConstraintError' })
  expect(await books.read('books', (store) => store.getAll())).toEqual([])
})

it('keeps changes of several kinds together or not at all', async () => {
  await putMany('stash', [{ id: 'morning' }, { id: 'noon' }])
  const gone = new Map([
    ['morning', null],
    ['noon', null],
  ])
  const merge = (merged: DiaryRow) =>
    keepChanges({
      rows: new Map<Kind, Map<string, DiaryRow | null>>([
        ['stash', gone],
        ['feedings', new Map([[merged.id, merged]])],
      ]),
      meta: new Map([['merged', merged.id]]),
    })
  await expect(merge({ id: 'both', shown: () => 'no record' })).rejects.toThrow()
  expect([(await all('stash')).length, await meta('merged')]).toEqual([2, null])
  await merge({ id: 'both' })
  expect([await all('stash'), await all('feedings'), await meta('merged')]).toEqual([
    [],
    [{ id: 'both' }],
    'both',
  ])
})

it('gives up on a database that doesn’t open, and closes it when it opens after all', async () => {
  vi.useFakeTimers()
  const late = { close: vi.fn() }
  const request = { result: late, onsuccess: () => {} }
  vi.stubGlobal('indexedDB', { open: () => request })
  const opening = databaseOf('slow', 1, () => {}).open()
  const failure = expect(opening).rejects.toMatchObject({ name: 'TimeoutError' })
  await vi.advanceTimersByTimeAsync(8_000)
  await failure
  request.onsuccess()
  expect(late.close).toHaveBeenCalledOnce()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
