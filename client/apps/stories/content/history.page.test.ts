/*
 * Runs the reading history, the order of series parts, the news of worlds and the upload of kid
 * drafts against localStorage, which is emptied before each test. For the uploads, makeHeroes
 * replaces fetch with a small service that keeps its own cast, so a test can compare what was made
 * there with what is still stored here. Modules keep their state between tests, so clearing the
 * storage doesn't reset what they hold in memory.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { makeRoom } from '../../../core/platform/room'
import { connectRoom, safeGet } from '../../../core/platform/storage'
import { firstSeriesInProgress, nextPartId } from './heard'
import { readReadingHistory, recordProgress, rekeyProgress } from './history'
import { type KidDraft, kidDrafts, saveKidDrafts } from './kidDrafts'
import { uploadKidDrafts } from './kidUpload'
import { isWorldFresh } from './worldsSeen'

beforeEach(() => localStorage.clear())
afterEach(() => vi.unstubAllGlobals())

test('the last 40 stories are remembered, whatever stood in the storage before', () => {
  // The second and third items fail the check for an entry and are dropped on reading. The first
  // is valid, and leaves only because 40 newer stories push it out.
  localStorage.setItem('stories.history', '[{"id":"ok","page":2},{"id":3},null]')
  for (let index = 1; index <= 40; index++) recordProgress(`s${index}`, 1, 5, false)
  const ids = readReadingHistory().map((entry) => entry.id)
  expect([ids.length, ids[0], ids.includes('ok')]).toEqual([40, 's40', false])
})

test('a full storage lets go of opened stories before it forgets where a family stopped reading', () => {
  connectRoom(makeRoom)
  const fill = (key: string) => {
    // Sizes halve from 4194304 characters to 1 and each piece that fits stays, so hardly any space
    // is left and the next write has to find room.
    for (let size = 2 ** 22; size >= 1; size /= 2) {
      try {
        localStorage.setItem(key + size, 'x'.repeat(size))
      } catch {
        // Full for this size; a smaller piece may still fit.
      }
    }
  }
  // Stored before the filling, because afterwards it would no longer fit.
  localStorage.setItem('stories.c.story.owl', 'x'.repeat(1000))
  fill('photos')
  recordProgress('cat', 2, 5, false)
  expect(safeGet('stories.history')).toContain('cat')
  expect(safeGet('stories.c.story.owl')).toBeNull()
})

test('a finished story stays finished, on that evening, until its second page is read again', () => {
  const isDone = () => readReadingHistory()[0]?.done
  recordProgress('owl', 5, 5, true, 100)
  // Page 1 without an end keeps the earlier end: doneAt stays 100 while the time of the entry
  // moves to 200.
  recordProgress('owl', 1, 5, false, 200)
  expect(readReadingHistory()[0]).toMatchObject({ done: true, doneAt: 100, at: 200 })
  recordProgress('owl', 2, 5, false)
  expect(isDone()).toBe(false)
})

test('reading goes on in another language from the newest place', () => {
  recordProgress('owl-de', 4, 5, false, 200)
  recordProgress('cat', 2, 5, false, 300)
  recordProgress('owl-en', 2, 5, false, 100)
  // Of the two owl entries the one from 200 is newer than the one from 100, so page 4 wins over
  // page 2. The entry of the cat is newer still, but isn't in the group.
  rekeyProgress(['owl-de', 'owl-en'], 'owl-fr', 400)
  expect(readReadingHistory().map(({ id, page }) => [id, page])).toEqual([
    ['owl-fr', 4],
    ['cat', 2],
  ])
})

test('a series goes on with the first part not heard, and begins again when all were', () => {
  const parts = ['one', 'two'].map((id) => ({ id, title: id, minutes: 3 }))
  const tram = { id: 'one', series: { title: 'Tram', parts } }
  expect(nextPartId(tram, ['one'])).toBe('two')
  expect(nextPartId(tram, ['two', 'one'])).toBe('one')
  // Hearing the last part alone doesn't finish a series: part one is still missing, so one of two
  // counts as in progress.
  expect(firstSeriesInProgress([tram], ['two'])).toBe(tram)
  expect(firstSeriesInProgress([tram], ['two', 'one'])).toBeNull()
})

test('a world has news until it is opened after them', () => {
  const world = { id: 'fen', fresh: '2026-03-09T18:00:00Z' }
  expect(isWorldFresh(world, {})).toBe(true)
  expect(isWorldFresh(world, { fen: '2026-03-09T19:00:00Z' })).toBe(false)
  expect(isWorldFresh({ id: 'fen' }, {})).toBe(false)
})

// ---- No child twice, none lost ----

const kid = (name: string): KidDraft => ({ name, role: 'girl', born: '2021-05-01', likes: ['animals'] })

/** A service that makes heroes; it refuses some, and the answer about others is lost on its way. */
function makeHeroes(fails = (_name: string) => false, isLost = (_name: string) => false) {
  const made: string[] = []
  const cast: object[] = []
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    // Any other address gets a token, which is enough for the device account that an upload asks
    // for first.
    if (!url.includes('/stories/cast')) return Response.json({ token: 'family' })
    if (init?.method !== 'POST') return Response.json(cast)
    const hero = JSON.parse(`${init.body}`)
    // A refusal comes before the hero is noted, so a refused kid is neither in the cast nor in the
    // list of those made.
    if (fails(hero.name)) return Response.json({ message: 'Busy' }, { status: 429 })
    made.push(hero.name)
    // The id must be new each time: the upload remembers the ids it has handled and passes over a
    // member that carries one of them.
    cast.push({ ...hero, id: crypto.randomUUID() })
    // Thrown after the hero joined the cast: the service has it, but the caller sees a failed
    // request.
    if (isLost(hero.name)) throw new TypeError('Failed to fetch')
    return Response.json(cast.at(-1))
  })
  return made
}

test('an upload that breaks off goes on with the kids that are still missing', async () => {
  let isBusy = true
  const made = makeHeroes((name) => name === 'Lea' && isBusy)
  saveKidDrafts([kid('Mira'), kid('Lea'), kid('Ada')])
  await expect(uploadKidDrafts()).rejects.toMatchObject({ status: 429 })
  // Mira was dropped as soon as she was made, before Lea was refused; Ada's turn never came.
  expect(kidDrafts().map(({ name }) => name)).toEqual(['Lea', 'Ada'])
  isBusy = false
  await uploadKidDrafts()
  expect(made).toEqual(['Mira', 'Lea', 'Ada'])
  expect(safeGet('stories.kids')).toBeNull()
})

test('a kid whose answer got lost is not made again, and its twin is not forgotten', async () => {
  let isCutOff = true
  const made = makeHeroes(undefined, (name) => name === 'Mira' && isCutOff)
  // The second upload finds one Mira in the cast and takes her for the first draft. Her id is then
  // used up, so the twin is made anew: two in all.
  saveKidDrafts([kid('Mira'), kid('Mira')])
  await expect(uploadKidDrafts()).rejects.toThrow()
  isCutOff = false
  await uploadKidDrafts()
  expect(made).toEqual(['Mira', 'Mira'])
  expect(kidDrafts()).toEqual([])
})

test('a kid that is added while others are uploaded is made as well', async () => {
  const made = makeHeroes()
  saveKidDrafts([kid('Mira')])
  const first = uploadKidDrafts()
  // Saved while the first upload is still under way. Its loop reads the store again for each kid,
  // so it comes to Lea too.
  saveKidDrafts([kid('Mira'), kid('Lea')])
  await Promise.all([first, uploadKidDrafts()])
  expect(made).toEqual(['Mira', 'Lea'])
})

test('a storage that refuses to forget a kid doesn’t make it twice', async () => {
  const made = makeHeroes()
  saveKidDrafts([kid('Mira'), kid('Lea')])
  const refuse = () => {
    throw new DOMException('Full', 'QuotaExceededError')
  }
  // Both methods must fail: dropping Mira writes the shorter list, while dropping Lea, the last
  // one, removes the key.
  const spies = [
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(refuse),
    vi.spyOn(Storage.prototype, 'removeItem').mockImplementation(refuse),
  ]
  await uploadKidDrafts()
  await uploadKidDrafts()
  // The afterEach above undoes only stubbed globals, so these spies have to be taken back here.
  for (const spy of spies) spy.mockRestore()
  expect(made).toEqual(['Mira', 'Lea'])
})
