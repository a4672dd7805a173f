/*
 * Sends requests through the local router to an in-memory diary and checks both the answers and
 * the rows they leave behind. The handlers register themselves when their modules are imported, so
 * the bare imports must stay although no name is taken from them. Before each test the clock is
 * set to one fixed moment and the diary is rebuilt, which lets tests reuse the same ids. Writes go
 * through the handlers, except where a test puts in a row that they would not have made
 * themselves.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { memoryDiary } from '../../../tests/diary/memoryDiary'
import { HOUR_MS } from '../../core/platform/spans'
import type { DiaryRow, Kind } from '../../core/storage/diary'
import { loadCatalogue } from '../../core/text/catalogue'
import './breast'
import './entries'
import './families'
import { dispatchLocal } from './router'
import './sleeps'

/**
 * Times are counted from this moment, so inHours(-0.5) is 19:30 UTC on the same day and inHours(5)
 * is 01:00 on the next.
 */
const NOW = '2026-03-08T20:00:00.000Z'
const inHours = (hours: number) => new Date(Date.parse(NOW) + hours * HOUR_MS).toISOString()
/**
 * Takes one digit only: a second would make the last group of the UUID too long.
 */
const id = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`

let diary: ReturnType<typeof memoryDiary>

beforeAll(() => loadCatalogue('ru'))
beforeEach(() => {
  // Only Date is replaced. Real timers keep running, so awaited work can still finish.
  vi.useFakeTimers({ now: Date.parse(NOW), toFake: ['Date'] })
  // Mira comes first, so requests without a baby in the query are about her. Otto owns rows that
  // such requests must not find by mistake.
  diary = memoryDiary({
    meta: { user: { id: 'ann' }, space: { id: 'home' }, babies: [{ id: 'mira' }, { id: 'otto' }] },
    weights: [{ id: 'ottos', babyId: 'otto', grams: 4_000 }],
    visits: [{ id: 'ottos', babyId: 'otto' }],
  })
})
afterEach(() => void vi.useRealTimers())

/** Sends a request and tells its status with the code of a refusal. */
async function send(method: string, path: string, body?: object) {
  const answer = await dispatchLocal(path, { method, body: body && JSON.stringify(body) }, diary)
  const { code } = await answer.clone().json()
  // A refusal reads like '400 err.future', while a success is the bare number 201 or 200.
  return code ? `${answer.status} ${code}` : answer.status
}
/**
 * Reads the diary directly, so a check sees what was stored and not what a handler chooses to
 * show.
 */
const row = (kind: Kind, digit = 1): Promise<DiaryRow | null> => diary.get(kind, id(digit))
const listed = async (path: string) => (await (await dispatchLocal(path, {}, diary)).json()).length

describe('an entry', () => {
  it('is refused in words when it can’t be right', async () => {
    // Seven hours ahead is refused here, but the next test has five hours accepted and drawn back
    // to now. For breast feedings, 400 + 500 ms and even 4 seconds on one side are too little to
    // keep.
    const cases = [
      ['feedings', { at: inHours(7) }, '400 err.future'],
      ['feedings', { at: '1999-12-31T23:59:59Z' }, '400 err.invalid'],
      ['feedings', { at: NOW, startedAt: inHours(-25) }, '400 err.invalid'],
      ['weights', { at: NOW, grams: 499 }, '400 err.weightMin'],
      ['weights', { at: NOW, grams: 4000.5 }, '400 err.weightInt'],
      ['weights', { at: NOW, afterGrams: 4_000 }, '400 err.nothingToSave'],
      ['weights', { at: NOW, grams: 4_000, tare: [{ key: 'adult', grams: 5 }] }, '400 err.invalid'],
      ['pumpings', { at: NOW, leftMl: 0 }, '400 err.nothingToSave'],
      ['breast', { at: NOW, leftMs: 400, rightMs: 500 }, '400 err.nothingToSave'],
      ['breast', { at: NOW, leftMs: 4_000 }, '400 err.nothingToSave'],
      ['sleeps', { startedAt: NOW, endedAt: inHours(-1) }, '400 err.sleepOrder'],
      ['feedings?baby=lea', { at: NOW }, '404 err.babyMissing'],
    ] as const
    for (const [path, body, answer] of cases) {
      // The path and body are compared along with the answer, so that a failure shows which case
      // it was.
      expect([path, body, await send('POST', path, { id: id(1), ...body })]).toEqual([path, body, answer])
    }
    // Without a baby in the query the row is looked up among Mira's and isn't found. With Otto
    // named it is found, and only then is the empty edit refused.
    expect(await send('PATCH', 'weights/ottos', {})).toBe('404 err.entryMissing')
    expect(await send('PATCH', 'weights/ottos?baby=otto', {})).toBe('400 err.nothingToEdit')
  })

  it('is written once, never ahead of time, and read page by page', async () => {
    const bottle = { id: id(1), amountMl: 120, startedAt: inHours(-0.5), at: inHours(5) }
    expect(await send('POST', 'feedings', bottle)).toBe(201)
    // A phone may send the same entry twice. The repeat is answered like the first, but the row
    // keeps its 120 ml.
    expect(await send('POST', 'feedings', { ...bottle, amountMl: 90 })).toBe(201)
    // The end five hours ahead becomes now, and endedAt follows it because the bottle has a start.
    expect(await row('feedings')).toEqual({
      ...{ id: id(1), babyId: 'mira', kind: 'bottle', amountMl: 120, createdBy: 'ann', createdAt: NOW },
      ...{ startedAt: bottle.startedAt, at: NOW, endedAt: NOW },
    })
    // A color means nothing for a wet diaper and is dropped, the note loses its outer spaces, and
    // potty comes from the defaults of the kind.
    await send('POST', 'diapers', { id: id(1), kind: 'wet', color: 'green', at: NOW, note: '  well  ' })
    expect(await row('diapers')).toMatchObject({ potty: false, note: 'well' })
    expect(await row('diapers')).not.toHaveProperty('color')
    expect([await listed('feedings'), await listed('feedings?baby=otto')]).toEqual([1, 0])
  })
})

describe('a sleep', () => {
  const start = (digit: number, startedAt: string, endedAt?: string) =>
    send('POST', 'sleeps', { id: id(digit), startedAt, endedAt })

  it('goes on one at a time', async () => {
    expect(await start(1, inHours(-2))).toBe(201)
    // This start is only six minutes after the open one, so it counts as the same sleep: the
    // answer is 201, yet no second row appears. An hour's difference, further down, is a conflict.
    expect(await start(2, inHours(-1.9))).toBe(201)
    expect(await row('sleeps', 2)).toBeNull()
    // Goes past send(), which would drop the open sleep that the refusal carries.
    const refused = await dispatchLocal(
      'sleeps',
      { method: 'POST', body: JSON.stringify({ id: id(2), startedAt: inHours(-1) }) },
      diary,
    )
    expect(await refused.json()).toMatchObject({
      code: 'err.sleeping',
      open: { id: id(1), startedAt: inHours(-2) },
    })
    // A finished sleep may be added while another is open. Taking its end away would make two open
    // ones, and a start at -6 would lie after its end at -7.
    expect(await start(3, inHours(-8), inHours(-7))).toBe(201)
    expect(await send('PATCH', `sleeps/${id(3)}`, { endedAt: null })).toBe('409 err.sleeping')
    expect(await send('PATCH', `sleeps/${id(3)}`, { startedAt: inHours(-6) })).toBe('409 err.sleepOrder')
  })

  it('ends with a wake-up, also when another phone has begun it', async () => {
    await start(1, inHours(-2))
    const wake = { wake: true, endedAt: inHours(-1), cry: true }
    // No sleep has this id. A wake-up then closes the open sleep of the child, and repeating it
    // succeeds as well; a plain edit with the same id gets 404.
    expect(await send('PATCH', `sleeps/${id(9)}`, wake)).toBe(200)
    expect(await row('sleeps')).toMatchObject({ endedAt: inHours(-1), wokeBy: 'cry' })
    expect(await send('PATCH', `sleeps/${id(9)}`, wake)).toBe(200)
    expect(await send('PATCH', `sleeps/${id(9)}`, { endedAt: NOW })).toBe('404 err.sleepMissing')
    // An ordinary edit leaves wokeBy as the wake-up set it.
    await send('PATCH', `sleeps/${id(1)}`, { endedAt: inHours(-1), nightWakes: 2 })
    expect(await row('sleeps')).toMatchObject({ wokeBy: 'cry', nightWakes: 2 })
  })

  it('ends for the child that woke up, whichever one is open', async () => {
    await start(1, inHours(-2))
    await send('POST', 'sleeps?baby=otto', { id: id(2), startedAt: inHours(-2) })
    // The sleep belongs to Mira though the query names Otto. For a wake-up the id decides, so hers
    // ends and Otto's stays open; a plain edit stays bound to the child in the query.
    expect(await send('PATCH', `sleeps/${id(1)}?baby=otto`, { wake: true, endedAt: NOW })).toBe(200)
    expect([await row('sleeps', 1), await row('sleeps', 2)]).toMatchObject([
      { endedAt: NOW },
      { endedAt: null },
    ])
    expect(await send('PATCH', `sleeps/${id(1)}?baby=otto`, { nightWakes: 1 })).toBe('404 err.sleepMissing')
  })

  it('that was begun while the clock was ahead ends, and keeps no other from beginning', async () => {
    // Begins a sleep while the clock is a day ahead, then sets the clock back, which leaves an
    // open row that starts in the future.
    const beginAhead = async (digit: number) => {
      vi.setSystemTime(Date.parse(inHours(24)))
      await start(digit, inHours(24))
      vi.setSystemTime(Date.parse(NOW))
    }
    await beginAhead(1)
    expect(await send('PATCH', `sleeps/${id(1)}`, { wake: true, endedAt: NOW })).toBe(200)
    // The end would come before the start, so the start moves to one minute before the end.
    expect(await row('sleeps', 1)).toMatchObject({ startedAt: inHours(-1 / 60), endedAt: NOW })
    await beginAhead(2)
    expect(await start(3, inHours(-1))).toBe(201)
    // The open sleep takes over the start that was just sent, instead of refusing it as a
    // conflict.
    expect(await row('sleeps', 2)).toMatchObject({ startedAt: inHours(-1), endedAt: null })
  })

  it('moves back as a whole when it was entered ahead of time', async () => {
    await start(1, inHours(1), inHours(2))
    // Both ends move by the same two hours, so the sleep keeps its length of one hour.
    expect(await row('sleeps')).toMatchObject({ startedAt: inHours(-1), endedAt: NOW })
  })
})

it('times one breast feeding, and counts no more than three hours of a forgotten one', async () => {
  expect(await send('POST', 'breast', { id: id(1), side: 'l', startedAt: inHours(-4) })).toBe(201)
  expect(await send('POST', 'breast', { id: id(2), side: 'r', startedAt: NOW })).toBe('409 err.feedingOpen')
  expect(await send('POST', `breast/${id(1)}`, { action: 'finish' })).toBe(200)
  // Four hours have passed since the start, but only three count: 3 × 3,600,000 ms, which puts the
  // end at -4 + 3 = -1.
  expect(await row('feedings')).toMatchObject({
    endedAt: inHours(-1),
    at: inHours(-1),
    durationMs: 10_800_000,
  })
  expect(await send('PATCH', `feedings/${id(1)}`, { at: NOW })).toBe(200)
  // Moving the end takes the start along, so the three hours remain.
  expect(await row('feedings')).toMatchObject({ startedAt: inHours(-3), endedAt: NOW, auto: null })

  // Another member of the family may have written anything into it.
  const odd = { id: id(3), babyId: 'otto', kind: 'breast', startedAt: inHours(-1), durationMs: 'long' }
  // Writes straight into the diary, past the checks of the handlers, as a row from another device
  // could arrive.
  await diary.keep({
    rows: new Map([['feedings', new Map([[odd.id, { ...odd, resumedAt: odd.startedAt }]])]]),
    meta: new Map(),
  })
  await send('POST', `breast/${id(3)}?baby=otto`, { action: 'pause' })
  // The unreadable duration counts as nothing, which leaves the one hour since resumedAt.
  expect(await row('feedings', 3)).toMatchObject({ durationMs: 3_600_000, resumedAt: null })

  const ahead = { ...odd, startedAt: inHours(24), durationMs: 0, resumedAt: inHours(24) }
  await diary.keep({ rows: new Map([['feedings', new Map([[odd.id, ahead]])]]), meta: new Map() })
  await send('POST', `breast/${id(3)}?baby=otto`, { action: 'finish' })
  // A start in the future is pulled back to now, so that the feeding doesn't end before it begins.
  expect(await row('feedings', 3)).toMatchObject({ startedAt: NOW, endedAt: NOW })
})

it('brings records into shape as they are written', async () => {
  const walk = { kind: 'walk', at: NOW, durationMs: 50_000_000 }
  await send('POST', 'marks', { id: id(1), ...walk })
  await send('POST', 'marks', { id: id(2), ...walk, kind: 'tummy' })
  // A new walk is cut to twelve hours, 43,200,000 ms. A new tummy mark keeps its longer time, but
  // the edit below cuts it too.
  expect([await row('marks', 1), await row('marks', 2)]).toMatchObject([
    { durationMs: 43_200_000 },
    { durationMs: 50_000_000 },
  ])
  await send('PATCH', `marks/${id(2)}`, { durationMs: 50_000_000 })
  expect(await row('marks', 2)).toMatchObject({ durationMs: 43_200_000 })

  await send('POST', 'solids', { id: id(1), food: 'кабачок', reactionAt: NOW, reactionText: 'Нет.' })
  // A reaction text that only says "no" is taken as a food that went well.
  expect(await row('solids')).toMatchObject({ okAt: NOW, reactionAt: null })
  await send('POST', 'health/events', { id: id(1), kind: 'symptom', symptom: ' Husten', at: NOW })
  expect(await row('health')).toMatchObject({ symptomRef: 'sym.cough', spitAmount: null })
  // Edits the symptom and returns its reference. New text is matched again, a reference sent along
  // wins, unchanged text keeps the one it had, and unknown text clears it.
  const correct = async (fields: object) => {
    await send('PATCH', `health/events/${id(1)}`, fields)
    return (await row('health'))?.symptomRef
  }
  expect(await correct({ symptom: 'Rash' })).toBe('sym.rash')
  expect(await correct({ symptom: 'Red spots', symptomRef: 'sym.rash' })).toBe('sym.rash')
  expect(await correct({ symptom: 'Red spots', note: 'on the tummy' })).toBe('sym.rash')
  expect(await correct({ symptom: 'Sad' })).toBeNull()

  await send('POST', 'marks', { id: id(3), kind: 'tummy', at: NOW })
  // The third mark has no duration: the plain list leaves it out, and run=1 brings it in.
  expect([await listed('marks'), await listed('marks?run=1'), await listed('marks?kind=walk')]).toEqual([
    2, 3, 1,
  ])
  expect(await send('POST', 'me/mood', { id: id(1), at: NOW })).toBe(201)
  expect([await row('moods'), await listed('me/mood')]).toMatchObject([{ babyId: '' }, 1])
  expect(await send('PATCH', 'visits/ottos', { id: 'mine', whom: 'the doctor' })).toBe(200)
  // The id in the body doesn't rename the row.
  expect(await diary.get('visits', 'ottos')).toMatchObject({ id: 'ottos', whom: 'the doctor' })
  expect(await send('POST', 'visits', {})).toBe('400 err.invalid')
})
