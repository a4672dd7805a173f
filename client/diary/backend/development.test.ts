/*
 * Sends requests through the local router to a diary in memory and checks what the handlers answer
 * and keep. The imports without names are there for their effect: they register the handlers that
 * the router finds. Before each test the clock is set to one instant and the diary starts anew
 * with one child, so no test sees the rows of another. Within a test the order of calls matters,
 * since each request works on what the earlier ones have left.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { memoryDiary } from '../../../tests/diary/memoryDiary'
import { loadCatalogue } from '../../core/text/catalogue'
import './babies'
import './development'
import './doctor'
import './notes'
import { dispatchLocal } from './router'
import './todoList'

/**
 * The intervals and ages expected below are counted from this instant.
 */
const NOW = Date.parse('2026-03-08T20:00:00Z')
/**
 * Takes a single digit; two would make the id longer than a UUID.
 */
const id = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`
/**
 * The child is born on the 31st, a day that many months lack, which the album's count of months
 * has to cope with.
 */
const home = {
  meta: {
    user: { id: 'ann' },
    space: { id: 'home' },
    babies: [{ id: 'mira', birthDate: '2025-01-31' }],
  },
}

/**
 * Replaced within a test that needs rows from the start; ask reads it at each call.
 */
let diary: ReturnType<typeof memoryDiary>

beforeAll(() => loadCatalogue('ru'))
beforeEach(() => {
  // Only Date is faked, so timers run on as usual, and a test moves the time with setSystemTime.
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] })
  diary = memoryDiary(home)
})
afterEach(() => void vi.useRealTimers())

/**
 * Gives the data of an answer, or a text such as '400 err.invalid' for a refusal. A refusal
 * doesn't throw, so a call without an expectation shows its failure only in what is read later.
 */
async function ask(method: string, path: string, body?: object) {
  const answer = await dispatchLocal(path, { method, body: body && JSON.stringify(body) }, diary)
  const data = await answer.json()
  return answer.ok ? data : `${answer.status} ${data.code}`
}
const get = (path: string) => ask('GET', path)

// Tooth 56 is no milk tooth, and 55 is refused because it would have come through on 1 January,
// before it began to show on the 5th.
it('knows which teeth came through, and which are coming', async () => {
  const tell = (tooth: number, days: object) => ask('PUT', 'teeth', { tooth, ...days })
  expect(await tell(56, { date: '2026-01-01' })).toBe('400 err.invalid')
  expect(await tell(55, { date: '2026-01-01', since: '2026-01-05' })).toBe('400 err.invalid')
  // Tooth 81 begins, then comes through and keeps its beginning of 20 December, as the second
  // request doesn't mention it. The third would set it back to coming and changes nothing. Tooth
  // 71 is only coming, so the plain list leaves it out.
  await tell(81, { date: null, since: '2025-12-20' })
  await tell(81, { date: '2026-01-01' })
  await tell(81, { date: null, since: '2026-02-02' })
  await tell(71, { date: null, since: '2026-02-02' })
  expect(await get('teeth')).toEqual([{ tooth: 81, date: '2026-01-01' }])
  expect(await get('teeth?coming=1')).toEqual([
    { tooth: 81, date: '2026-01-01', since: '2025-12-20' },
    { tooth: 71, date: null, since: '2026-02-02' },
  ])
  // Neither a date nor a beginning: the tooth is taken out of the list.
  await tell(81, { date: null })
  expect(await get('teeth')).toEqual([])
})

// The older list names no child. It belongs to mira here, the first of the two.
it('keeps the teeth of an older diary with the child that has them', async () => {
  const older = {
    meta: {
      ...home.meta,
      babies: [{ id: 'mira' }, { id: 'otto' }],
      teeth: [{ tooth: 81, date: '2025-08-01' }],
    },
  }
  diary = memoryDiary(older)
  // Leaves mira with an empty list of her own, which must count as an answer and not bring the
  // older teeth back.
  await ask('PUT', 'teeth', { tooth: 81, date: null })
  expect(await get('teeth')).toEqual([])

  // A new diary, because the one above no longer has the tooth. Once mira is deleted, otto must
  // not inherit her teeth.
  diary = memoryDiary(older)
  await ask('DELETE', 'babies/mira')
  expect(await get('teeth?baby=otto')).toEqual([])
})

it('knows what a child has learned, and what the family calls it', async () => {
  const tell = (skill: string, more: object) => ask('PUT', 'milestones', { skill, ...more })
  // A skill that the family has thought of needs a name.
  expect(await tell('own:whistle', { date: '2026-01-01' })).toBe('400 err.invalid')
  await tell('own:whistle', { date: '2026-01-01', name: 'Whistles '.repeat(9) })
  await tell('runs', { since: '2026-01-01' })
  await tell('waves', { date: '2026-01-01', undated: true })
  // The child waves already, so a new beginning is accepted but not stored: since stays null and
  // undated stays true below.
  await tell('waves', { since: '2026-02-01' })
  // The family's own skill is left out unless asked for, and running has no date yet.
  expect(await get('milestones')).toEqual([{ skill: 'waves', date: '2026-01-01', note: null, photoId: null }])
  const trying = await get('milestones?trying=1&own=1')
  expect(trying).toMatchObject([
    { skill: 'own:whistle' },
    { skill: 'runs', date: null },
    { undated: true, since: null },
  ])
  // Nine times nine characters are 81, trimmed to 80 and then cut to 60.
  expect(trying[0].name).toHaveLength(60)
})

it('counts time on the tummy, renames what a family does, and shows the months of an album', async () => {
  const mark = (digit: number, at: string, more: object) => ({ id: id(digit), babyId: 'mira', at, ...more })
  diary = memoryDiary({
    ...home,
    marks: [
      mark(1, '2026-03-08T10:00:00Z', { kind: 'tummy', durationMs: 60_000 }),
      mark(2, '2026-03-08T11:00:00Z', { kind: 'tummy', name: 'air', durationMs: 60_000 }),
      mark(3, '2026-03-08T12:00:00Z', { kind: 'tummy' }),
      mark(4, '2025-03-03T12:00:00Z', { kind: 'activity', name: 'own:Songs' }),
      mark(5, '2025-02-28T12:00:00Z', { kind: 'bath' }),
    ],
  })
  // Only the first mark counts: the second is time in the air, and the third has no duration and
  // is taken as still running.
  expect(await get('marks/tummy/today')).toEqual({ totalMs: 60_000, count: 1 })
  const rename = (from: string, to: string) => ask('POST', 'marks/activity/rename', { from, to })
  // A new name must be the family's own. One that differs by a space ends up the same and renames
  // nothing, and 50 letters are cut to 40.
  expect(await rename('own:Songs', 'gym')).toBe('400 err.invalid')
  expect(await rename('own:Songs', 'own: Songs')).toEqual({ ok: true, count: 0 })
  expect(await rename('own:Songs', `own: ${'la'.repeat(25)}`)).toEqual({ ok: true, count: 1 })
  expect(await diary.get('marks', id(4))).toMatchObject({ name: `own:${'la'.repeat(20)}` })
  // From a birth on 31 January 2025, 28 February is still in month 1, 3 March in month 2, and 8
  // March 2026 in month 14.
  expect(await get('album')).toEqual([1, 2, 14])
})

it('tells the next visit and the medicines of the last weeks', async () => {
  const given = (digit: number, medName: string, at: string) => ({
    ...{ id: id(digit), babyId: 'mira', kind: 'med', medName, at },
  })
  diary = memoryDiary({
    ...home,
    visits: [
      { id: 'late', babyId: 'mira', planned: true, at: '2026-03-20T10:00:00Z' },
      { id: 'next', babyId: 'mira', planned: true, at: '2026-03-10T10:00:00Z', whom: 'dentist' },
    ],
    health: [
      given(1, 'Iron', '2026-03-01T10:00:00Z'),
      given(2, ' iron', '2026-03-02T10:00:00Z'),
      given(3, 'Zinc', '2026-01-02T10:00:00Z'),
    ],
  })
  // The nearer visit is told, though the later one comes first in the rows.
  expect(await get('visits/next')).toEqual({ nextAt: '2026-03-10T10:00:00Z', whom: 'dentist' })
  // Two spellings make one medicine, told as it was last written. Zinc was given 65 days ago and
  // stays out, even when 400 days are asked for.
  expect(await get('health/meds')).toMatchObject([{ medName: ' iron', n: 2, medRef: null }])
  expect(await get('health/meds?days=400')).toHaveLength(1)
})

// A child that the diary doesn't know is refused.
it('lets a to-do come back once, however often it is ticked', async () => {
  const todo = { id: id(1), text: ' Vitamins ', repeat: 'month', due: '2026-01-31' }
  expect(await ask('POST', 'todos', { ...todo, babyId: id(9) })).toBe('400 err.invalid')
  await ask('POST', 'todos', todo)
  const tick = (done: boolean, doneOn?: string) => ask('PATCH', `todos/${id(1)}`, { done, doneOn })
  // The tick creates the next to-do and taking it back removes that again, so one entry is left.
  await tick(true, '2026-01-31')
  await tick(false)
  expect(await get('todos')).toMatchObject([{ text: 'Vitamins', kind: 'do', doneAt: null }])
  // The next one is due a month after the day it was done, 5 March, and not after the due day of
  // 31 January.
  await tick(true, '2026-03-05')
  expect(await get('todos')).toMatchObject([
    { due: '2026-04-05', doneAt: null },
    { id: id(1), doneBy: 'ann' },
  ])

  // Deleting the done one leaves its successor. A deleted entry can't be ticked, and restoring it
  // ignores the text sent along.
  await ask('DELETE', `todos/${id(1)}`)
  expect(await get('todos')).toHaveLength(1)
  expect(await tick(false)).toBe('404 err.entryMissing')
  await ask('PATCH', `todos/${id(1)}`, { restore: true, text: 'Other' })
  expect(await get('todos')).toMatchObject([{}, { text: 'Vitamins' }])
  // A week and a millisecond later the done entry has left the list, and the open one remains.
  vi.setSystemTime(NOW + 604_800_001)
  expect(await get('todos')).toHaveLength(1)
})

// A note of 301 characters is too long. Ann's second note takes the place of her first.
it('shows a note to the others until they have read it', async () => {
  const write = (digit: number, text: string) => ask('POST', 'notes', { id: id(digit), text })
  expect(await write(1, 'a'.repeat(301))).toBe('400 err.invalid')
  await write(1, 'The milk is in the door')
  await write(2, 'She is asleep')
  expect(await get('notes')).toMatchObject([{ id: id(2), createdBy: 'ann', seen: {} }])
  const fromBen = { id: id(3), text: 'Back at six', createdBy: 'ben', createdAt: new Date(NOW).toISOString() }
  // Written straight into the store, because a note sent through ask would be ann's.
  await diary.keep({ rows: new Map([['notes', new Map([[id(3), fromBen]])]]), meta: new Map() })
  expect(await get('notes')).toHaveLength(2)
  // Ann can't delete what ben wrote; she can only mark it as seen, which hides it from her list.
  expect(await ask('DELETE', `notes/${id(3)}`)).toBe('404 err.entryMissing')
  await ask('POST', `notes/${id(3)}/seen`)
  expect(await get('notes')).toHaveLength(1)
  // Three days and a millisecond later her own note is gone too.
  vi.setSystemTime(NOW + 259_200_001)
  expect(await get('notes')).toEqual([])
})
