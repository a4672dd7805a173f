/*
 * Pins down how the cast and the picked kid decide the ages that stories are chosen by, and how
 * marks are reordered and taken back. Ages are counted from a fixed day, so the results don't
 * shift with the calendar.
 */
import { expect, it, vi } from 'vitest'
import type { CastMember } from '../../../../shared/stories/records'

vi.stubGlobal('location', { search: '' })
/**
 * Static imports would be evaluated before the location stub above, so both modules are imported
 * dynamically after it.
 */
const { knownKid, viewKids } = await import('./kids')
const { changedMarks, undoneMarks } = await import('./marks')

/**
 * Months count from zero, so this is 9 March 2026: mira, born on 10 March 2020, is still 5.
 */
const TODAY = new Date(2026, 2, 9)
const kid = (id: string, born: string | null = null, likes = ['dino']): CastMember => ({
  id,
  kind: 'hero',
  role: 'girl',
  name: id,
  born,
  likes,
})
const view = (cast: CastMember[], chosen: string | null = null) => viewKids(cast, chosen, 4, TODAY)

// A pick counts only among several kids, so anna alone leaves chosen undefined. With no pick,
// youngest spans all kids: 3 is within the toy limit of 4.
it('chooses stories for the kid a parent picked, else for the first', () => {
  const family = [kid('mira', '2020-03-10'), kid('lev', '2023-01-01', [])]
  expect(view(family)).toMatchObject({ years: 5, ages: [5, 3], youngest: 3, isToyAge: true })
  expect(view(family, 'lev')).toMatchObject({ years: 3, ages: [3], withoutLikes: { id: 'lev' } })
  expect(view([kid('anna', '2012-01-01')], 'anna')).toMatchObject({
    chosen: undefined,
    years: 7,
    isToyAge: false,
  })
  expect(view([])).toMatchObject({ child: undefined, years: 4, ages: [], youngest: 4 })
})

// Until the cast has loaded, an empty list proves nothing, so the pick is kept.
it('forgets a picked kid that this family does not have', () => {
  expect(knownKid([], false, 'mira')).toBe('mira')
  expect(knownKid([kid('lev')], true, 'mira')).toBeNull()
})

it('puts a new favourite first, and takes a refused change back without the ones after it', () => {
  const marks = [
    { storyId: 'a', fav: true },
    { storyId: 'b', fav: false },
  ]
  expect(changedMarks(marks, 'b', { fav: true }).map(({ storyId }) => storyId)).toEqual(['b', 'a'])
  expect(changedMarks(marks, 'a', { fav: false }).map(({ storyId }) => storyId)).toEqual(['a', 'b'])

  // The favourite set after the score survives the undo; the score returns to undefined, since the
  // mark had none before.
  const rated = changedMarks(changedMarks(marks, 'b', { score: 3 }), 'b', { fav: true })
  expect(undoneMarks(rated, { storyId: 'b', fav: false }, { score: 3 })[0]).toEqual({
    storyId: 'b',
    score: undefined,
    fav: true,
  })
})
