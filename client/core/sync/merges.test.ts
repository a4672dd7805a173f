/*
 * Hands small literal values to three functions that merge or collect data and compares each whole
 * result, so a surplus entry fails a test just as a missing one does.
 */
import { expect, test } from 'vitest'
import { withScenePick } from '../session/scene'
import { bookPhotoIds } from './bookPhotos'
import { mergeSupplyPlans } from './supplyPlans'

const plan = (babyId: string, ...ids: string[]) => ({ babyId, items: ids.map((id) => ({ id })) })

test('only a purchase or formula switch that still waits to be sent stays in the stock', () => {
  const formula = { id: 'f', type: 'tracking' }
  const current = [plan('ann', 'a1'), plan('ben', 'b1')]
  const incoming = [
    plan('ann', 'a1', 'a2', 'refused'),
    { babyId: 'cat', items: [formula, { id: 'refused' }] },
  ]
  // No incoming id is in the set, so nothing is added, not even an empty plan for cat.
  expect(mergeSupplyPlans(current, incoming, new Set(['x']))).toEqual(current)
  expect(mergeSupplyPlans(current, incoming, new Set(['a2']))).toEqual([plan('ann', 'a1', 'a2'), current[1]])
  // The formula comes in through 'features', not its own id 'f'; a2 stays out this time.
  expect(mergeSupplyPlans(current, incoming, new Set(['features']))).toEqual([
    ...current,
    { babyId: 'cat', items: [formula] },
  ])
})

test('a photo book names each of its photos once', () => {
  const book = {
    cover: 'A',
    backPhoto: '',
    months: { 1: { photos: ['A', 'B', 3] }, 2: null },
    cutout: { B: 'M' },
  }
  // Integer keys are listed in ascending order, so book 1 gives A and B before C.
  expect(bookPhotoIds({ 2: { cover: 'C' }, 1: book, 3: 'none' })).toEqual({
    photos: ['A', 'B', 'C'],
    masks: ['M'],
  })
  expect(bookPhotoIds(undefined)).toEqual({ photos: [], masks: [] })
})

test('only a child whose scene is not the usual one has a pick', () => {
  const scene = { ann: { use: 'look', look: 'sea' } }
  const photo = { use: 'auto', photo: 'p1' }
  expect(withScenePick(scene, 'ben', photo)).toEqual({ ...scene, ben: photo })
  // A bare 'auto' removes ann's entry as null does; with a photo, as above, it is kept.
  expect([withScenePick(scene, 'ann', null), withScenePick(scene, 'ann', { use: 'auto' })]).toEqual([{}, {}])
})
