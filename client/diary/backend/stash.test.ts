/*
 * Runs the stash requests through the local router against a diary held in memory, and compares
 * both the answers and the rows left behind. The handlers get registered by the bare imports of
 * the entries and stash modules, so those imports must stay although no name is taken from them.
 * Each test starts from the same four portions and sends its requests in order, each building on
 * the rows that the earlier ones left.
 */
import { beforeAll, beforeEach, expect, it } from 'vitest'
import { memoryDiary } from '../../../tests/diary/memoryDiary'
import { loadCatalogue } from '../../core/text/catalogue'
import './entries'
import { dispatchLocal } from './router'
import './stash'

/**
 * Only one digit fits, as the last group of a UUID has twelve places; stored() reads that digit
 * back from the end of the id.
 */
const id = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`
/**
 * What is in more comes last and so overrides the defaults, as the freezer portion does with its
 * place.
 */
const portion = (digit: number, amountMl: number, pumpedAt: string, more = {}) => ({
  ...{ id: id(digit), babyId: 'mira', place: 'fridge', status: 'stored' },
  ...{ amountMl, pumpedAt, closedAt: null, thawedAt: null, ...more },
})

let diary: ReturnType<typeof memoryDiary>

beforeAll(() => loadCatalogue('ru'))
beforeEach(() => {
  diary = memoryDiary({
    meta: { user: { id: 'ann' }, space: { id: 'home' }, babies: [{ id: 'mira' }] },
    feedings: [{ id: 'evening', babyId: 'mira' }],
    stash: [
      portion(1, 100, '2026-03-08T08:00:00Z'),
      portion(2, 60, '2026-03-08T06:00:00Z'),
      portion(3, 80, '2026-03-08T07:00:00Z', { place: 'freezer' }),
      portion(4, 950, '2026-03-08T07:00:00Z'),
    ],
  })
})

/**
 * Gives the status with the error code if there is one, otherwise with the amount; an answer that
 * has neither gives undefined.
 */
async function send(method: string, path: string, body?: object) {
  const answer = await dispatchLocal(path, { method, body: body && JSON.stringify(body) }, diary)
  const { code, amountMl } = await answer.json()
  return [answer.status, code ?? amountMl]
}
/** What is in the stash, and how much milk there is in all. */
async function stored() {
  const portions = (await diary.all('stash')).filter(({ status }) => status === 'stored')
  return portions.map(({ id, amountMl }) => [Number(id.slice(-1)), amountMl])
}

it('pours milk together and apart again, without losing a millilitre', async () => {
  const merge = { id: id(9), ids: [id(1), id(2)] }
  // Refused in turn: fridge milk with frozen milk, a sum of 1050 ml, and a portion that doesn't
  // exist. None of them may remove a source, or the good merge below would fail.
  expect(await send('POST', 'stash/merge', { ...merge, ids: [id(1), id(3)] })).toEqual([400, 'err.invalid'])
  expect(await send('POST', 'stash/merge', { ...merge, ids: [id(1), id(4)] })).toEqual([400, 'err.invalid'])
  expect(await send('POST', 'stash/merge', { ...merge, ids: [id(1), id(8)] })).toEqual([
    404,
    'err.entryMissing',
  ])
  expect(await send('POST', 'stash/merge', merge)).toEqual([201, 160])
  // The sources are gone by now; the repeat is answered from the merged portion that already
  // exists.
  expect(await send('POST', 'stash/merge', merge)).toEqual([201, 160])
  expect(await stored()).toEqual([
    [3, 80],
    [4, 950],
    [9, 160],
  ])
  // The mixture takes the age of its older part.
  expect(await diary.get('stash', id(9))).toMatchObject({ pumpedAt: '2026-03-08T06:00:00Z' })

  const part = (digit: number, amountMl: number) => ({
    ...{ id: id(digit), amountMl, place: 'fridge', pumpedAt: '2026-03-08T06:00:00Z' },
  })
  const restore = [part(1, 100), part(2, 60)]
  // These parts make 150 ml, but the merged portion holds 160.
  const wrong = { id: id(9), restore: [part(1, 100), part(2, 50)] }
  expect(await send('POST', 'stash/unmerge', wrong)).toEqual([409, 'err.saveFailed'])
  // The second round finds the merged portion gone and both parts present, which counts as done.
  for (const _ of ['once', 'again']) {
    expect(await send('POST', 'stash/unmerge', { id: id(9), restore })).toEqual([200, undefined])
  }
  expect(await stored()).toEqual([
    [1, 100],
    [2, 60],
    [3, 80],
    [4, 950],
  ])
})

it('gives a part for a feeding, and takes it back with the feeding', async () => {
  const use = { status: 'used', closeId: id(8), feedingId: 'evening' }
  expect(await send('PATCH', `stash/${id(1)}`, { ...use, amountMl: 'much' })).toEqual([400, 'err.invalid'])
  expect(await send('PATCH', `stash/${id(1)}`, { ...use, amountMl: 60 })).toEqual([200, 40])
  // The same closeId marks a repeat, so the 60 ml are not taken a second time.
  expect(await send('PATCH', `stash/${id(1)}`, { ...use, amountMl: 60 })).toEqual([200, 40])
  // What is left would be too little to keep.
  expect(await send('PATCH', `stash/${id(2)}`, { ...use, closeId: id(7), amountMl: 58 })).toEqual([200, 60])
  // Portion 2 went as a whole under its own id, so all 60 ml come back below, not 58.
  expect(await stored()).toEqual([
    [1, 40],
    [3, 80],
    [4, 950],
  ])
  await send('DELETE', 'feedings/evening')
  expect(await stored()).toEqual([
    [1, 100],
    [2, 60],
    [3, 80],
    [4, 950],
  ])
})

it('doesn’t mix what comes back with a rest that was frozen since, and keeps longer', async () => {
  const use = (digit: number) => ({ status: 'used', closeId: id(digit), feedingId: 'evening', amountMl: 30 })
  await send('PATCH', `stash/${id(1)}`, use(8))
  await send('PATCH', `stash/${id(1)}`, use(7))
  await send('PATCH', `stash/${id(1)}`, { place: 'freezer', thawedAt: null, label: null })
  // The rest is frozen now, so this part of 30 ml becomes a fridge portion of its own. Deleting
  // the feeding then adds the other 30 ml to it, while the frozen rest stays at 100 - 30 - 30 =
  // 40.
  await send('PATCH', `stash/${id(1)}`, { status: 'stored', closeId: id(8) })
  await send('DELETE', 'feedings/evening')
  const portions = (await diary.all('stash')).map(({ id, amountMl, place }) => [
    Number(id.slice(-1)),
    amountMl,
    place,
  ])
  expect(portions.filter(([digit]) => digit === 1 || Number(digit) > 4)).toEqual([
    [1, 40, 'freezer'],
    [8, 60, 'fridge'],
  ])
})

it('undoes a use, and moves milk between fridge and freezer', async () => {
  await send('PATCH', `stash/${id(1)}`, { status: 'used', closeId: id(8), amountMl: 60 })
  // Without a closeId nothing says which use is to be undone.
  expect(await send('PATCH', `stash/${id(1)}`, { status: 'stored' })).toEqual([400, 'err.invalid'])
  await send('PATCH', `stash/${id(1)}`, { status: 'stored', closeId: id(8) })
  expect((await stored())[0]).toEqual([1, 100])
  const frozen = { place: 'freezer', thawedAt: null, label: '' }
  // Milk in the freezer can't have a thawing time.
  const thawed = { ...frozen, thawedAt: '2026-03-08T07:00:00Z' }
  expect(await send('PATCH', `stash/${id(1)}`, thawed)).toEqual([400, 'err.invalid'])
  expect(await send('PATCH', `stash/${id(1)}`, frozen)).toEqual([200, 100])
  expect(await diary.get('stash', id(1))).toMatchObject({ place: 'freezer', label: null })
})
