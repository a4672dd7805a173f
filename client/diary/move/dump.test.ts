import { expect, test, vi } from 'vitest'
import { memoryDiary } from '../../../tests/diary/memoryDiary'
import { TestStorage } from '../../../tests/phone/nodeShell'
import { DAY_MS } from '../../core/platform/spans'
import { noteServerDate } from '../../core/request/serverClock'
import { KINDS } from '../../core/storage/diary'
import type { Baby } from '../backend/baby'
import { matchBabies } from './babies'

vi.stubGlobal('localStorage', new TestStorage())
vi.stubGlobal('addEventListener', () => {})
const { dumpDiary, photosOfDump } = await import('./dump')
const { dumpFor } = await import('./merge')

const born = '2025-01-01'
const anna = { id: 'a', name: 'Anna', birthDate: born }
const boris = { id: 'b', name: 'Boris', birthDate: born }

test.for<[what: string, moved: Baby[], targets: Baby[], found: (string | undefined)[]]>([
  ['by their ids first', [anna, boris], [{ id: 'x', name: 'Anna' }, { id: 'a' }], ['a', undefined]],
  [
    'by their names',
    [anna],
    [
      { id: 'x', birthDate: born },
      { id: 'y', name: ' anna ' },
    ],
    ['y'],
  ],
  ['by their birthdays', [boris], [{ id: 'x', name: 'Vera', birthDate: born }], ['x']],
  ['not by what nobody knows', [{ id: 'c', name: '' }], [{ id: 'x', name: '' }], [undefined]],
  ['and twins never as each other', [boris, anna], [{ ...anna, id: 'x' }], [undefined, 'x']],
])('finds the same children in two diaries: %s', ([, moved, targets, found]) => {
  expect(matchBabies(moved, targets).map(([, target]) => target?.id)).toEqual(found)
})

test('takes along what the diary holds, for the children as the other diary knows them', async () => {
  const note = (id: string, ageMs: number) => ({
    id,
    createdAt: new Date(Date.now() - ageMs).toISOString(),
  })
  const dump = await dumpDiary(
    memoryDiary({
      meta: {
        babies: [anna, { ...boris, book: { first: { cover: 'p-book' } } }],
        space: { id: 's', features: { bath: true }, tare: [] },
        user: {
          id: 'u',
          homeAuto: ['a'],
          home: ['b'],
          scene: { a: { photo: 'p-scene' } },
          photoId: 'p-user',
        },
        'teeth:a': [{ tooth: 51 }],
        'milestones:b': [{ skill: 'claps', photoId: 'p-claps' }],
        medPlans: [{ babyId: 'a', items: [] }, { babyId: 'gone' }],
      },
      feedings: [{ id: 'f', babyId: 'a', photoId: 'p-food' }],
      todos: [
        { id: 't', babyId: 'a' },
        { id: 'deleted', deletedAt: 'now' },
      ],
      notes: [note('fresh', DAY_MS), note('old', 4 * DAY_MS)],
      cheatsheets: [
        { id: 'c', photoIds: ['p-sheet'] },
        { id: 'd', catalogId: 'x', photoIds: ['theirs'] },
      ],
    }),
  )
  expect(dump).toMatchObject({
    user: { home: ['b'], photoId: 'p-user' },
    rows: { feedings: [{ id: 'f' }] },
    notes: [{ id: 'fresh' }],
  })
  expect(dump).not.toHaveProperty('tare')
  expect(dump.user).not.toHaveProperty('homeAuto')
  expect([...photosOfDump(dump)].sort()).toEqual([
    'p-book',
    'p-claps',
    'p-food',
    'p-scene',
    'p-sheet',
    'p-user',
  ])

  const sent = dumpFor(matchBabies([anna, boris], [{ ...anna, id: 'x' }]), dump)
  expect(sent).toMatchObject({
    babies: [{ id: 'b' }],
    rows: { feedings: [{ id: 'f', babyId: 'x' }] },
    teeth: [{ tooth: 51, babyId: 'x' }],
    milestones: [{ skill: 'claps', babyId: 'b' }],
    medPlans: [{ babyId: 'x' }],
    todos: [{ id: 't', babyId: 'x' }],
  })
})

test('takes the latest notes along also from a phone whose clock runs ahead', async () => {
  const notes = [{ id: 'fresh', createdAt: new Date().toISOString() }]
  const ahead = Date.now() + 365 * DAY_MS
  vi.spyOn(Date, 'now').mockReturnValue(ahead)
  noteServerDate(notes[0]?.createdAt ?? null, ahead)
  expect((await dumpDiary(memoryDiary({ meta: {}, notes }))).notes).toEqual(notes)
})

test('leaves no kind of record behind', async () => {
  const createdAt = new Date().toISOString()
  const rows = Object.fromEntries(KINDS.map((kind) => [kind, [{ id: `one of ${kind}`, createdAt }]]))
  const taken = JSON.stringify(await dumpDiary(memoryDiary({ meta: {}, ...rows })))
  expect(KINDS.filter((kind) => !taken.includes(`one of ${kind}"`))).toEqual([])
})
