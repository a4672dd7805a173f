import { expect, it } from 'vitest'
import type { LibraryStory, Story } from '../../../../shared/stories/records'
import { DAY_MS, HOUR_MS } from '../../../core/platform/spans'
import { type EveningInputs, nextOf, planEvening } from './evening'

const NOW = 100 * HOUR_MS

const tale = (id: string): LibraryStory => ({ id, title: id, minutes: 4, age: 4 })
const story: Story = { id: 'owl', title: 'owl', minutes: 4, age: 4, lang: 'en', segments: [] }
const heard = (id: string, hoursAgo: number) => ({
  id,
  at: NOW - hoursAgo * HOUR_MS,
  page: 9,
  pages: 9,
  done: true,
})

const plan = (inputs: Partial<EveningInputs>) =>
  planEvening({
    story,
    history: [],
    openedAt: NOW,
    limit: '',
    tales: ['owl', 'fox', 'bear', 'hare'].map(tale),
    isAtEnd: false,
    goesOn: true,
    ...inputs,
  })

it.each<[string, Partial<EveningInputs>, object]>([
  [
    'the second of three goes on',
    { limit: '3', history: [heard('fox', 2)] },
    { isNextPlanned: true, next: { id: 'bear' } },
  ],
  [
    'after the second of three there is one more',
    { limit: '3', history: [heard('fox', 2), heard('owl', 0)], isAtEnd: true },
    { finished: 2, enough: undefined, isNextPlanned: true },
  ],
  ['the second of two is the last', { limit: '2', history: [heard('fox', 2)] }, { isNextPlanned: false }],
  [
    'enough is enough',
    { limit: '2', history: [heard('fox', 2), heard('owl', 0)], isAtEnd: true },
    { enough: 2, next: undefined, isNextPlanned: false },
  ],
  [
    'the last story counts as soon as it is over',
    { limit: '1', isAtEnd: true },
    { enough: 1, next: undefined, isNextPlanned: false },
  ],
  [
    'the story of the afternoon does not count, but was heard',
    { limit: '1', history: [heard('fox', 7)] },
    { finished: 0, enough: undefined, next: { id: 'bear' } },
  ],
  [
    'the cover of an old story was only looked at',
    { limit: '1', history: [{ ...heard('fox', 0), doneAt: NOW - 30 * HOUR_MS }] },
    { finished: 0, enough: undefined },
  ],
  [
    'a story that was finished while the clock ran ahead counts on no evening',
    { limit: '1', history: [{ ...heard('fox', 0), doneAt: Date.now() + 30 * DAY_MS }] },
    { finished: 0, enough: undefined },
  ],
  [
    'a story that was heard under an earlier id was heard',
    { history: [heard('old-fox', 30)], aliases: { 'old-fox': 'fox' } },
    { next: { id: 'bear' } },
  ],
  [
    'a series goes on even when every other story was heard',
    {
      tales: [],
      story: { ...story, series: { title: 'Owls', part: 1, parts: [tale('owl'), tale('owl-2')] } },
    },
    { nextPart: { id: 'owl-2' }, next: undefined, isNextPlanned: true },
  ],
  [
    'without going on by itself a next story is only suggested',
    { goesOn: false },
    { next: { id: 'fox' }, isNextPlanned: false },
  ],
])('%s', (_evening, inputs, expected) => {
  expect(plan(inputs)).toMatchObject(expected)
})

it('goes on with the first unheard story outside the open series', () => {
  const series = { id: 'fox', series: { parts: [{ id: 'fox-1' }, { id: 'fox-2' }] } }
  const tales = [{ id: 'owl' }, series, { id: 'bear' }, { id: 'hare' }]
  expect(nextOf(tales, 'fox-2', new Set(['owl']))?.id).toBe('bear')
  expect(nextOf(tales, 'owl', new Set(['bear', 'hare']))).toBe(series)
  expect(nextOf(tales, 'owl', new Set(['fox', 'bear', 'hare']))).toBeUndefined()
})
