/*
 * Asks the calendar route for one UTC day and compares what comes back with rows laid on, just
 * inside and just outside its edges. Importing calendarDays registers the handler that
 * dispatchLocal then finds. The diary lives in memory, and one helper varies the end of the
 * stretch so that its permitted length can be tested on the same rows.
 */
import { beforeAll, expect, it } from 'vitest'
import { memoryDiary } from '../../../tests/diary/memoryDiary'
import { HOUR_MS } from '../../core/platform/spans'
import { loadCatalogue } from '../../core/text/catalogue'
import './calendarDays'
import { dispatchLocal } from './router'

beforeAll(() => loadCatalogue('ru'))

const id = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`
const meta = {
  user: { id: 'ann' },
  space: { id: 'home', features: { sleep: false } },
  babies: [{ id: id(0) }],
}
const from = Date.parse('2026-03-08T00:00:00Z')
const to = from + 24 * HOUR_MS
/**
 * Fixed offsets from a fixed day keep the outcome independent of the clock and zone of the
 * machine.
 */
const hours = (count: number) => new Date(from + count * HOUR_MS).toISOString()

it('shows what touches a stretch of days', async () => {
  const row = (name: string, fields: object) => ({ id: name, babyId: id(0), createdBy: 'ann', ...fields })
  // Noon is entered last and the finished sleep first, so the expected order cannot come from the
  // order of entry. The tummy mark has no duration and counts as running. The vaccination whose
  // time is the number 7 must be passed over without an error.
  const diary = memoryDiary({
    meta: {
      ...meta,
      [`teeth:${id(0)}`]: [
        { tooth: 81, date: '2026-03-07' },
        { tooth: 71, date: '2026-03-06' },
      ],
    },
    feedings: [
      row('first', { at: hours(0) }),
      row('next', { at: hours(24) }),
      row('noon', { at: hours(12) }),
    ],
    sleeps: [
      row('over', { startedAt: hours(-9), endedAt: hours(-1) }),
      row('night', { startedAt: hours(-3), endedAt: hours(5) }),
      row('now', { startedAt: hours(20) }),
    ],
    marks: [row('running', { at: hours(3), kind: 'tummy' }), row('bath', { at: hours(3), kind: 'bath' })],
    vaccinations: [row('eve', { at: '2026-03-07' }), row('old', { at: '2026-03-06' }), row('odd', { at: 7 })],
    health: [
      row('cold', { at: hours(-90), kind: 'symptom', illRef: 'arvi', untilAt: hours(-20) }),
      row('flu', { at: hours(-90), kind: 'symptom', illRef: 'flu', untilAt: hours(-48) }),
    ],
  })
  const ask = (until: number) =>
    dispatchLocal(
      `calendar?from=${new Date(from).toISOString()}&to=${new Date(until).toISOString()}`,
      {},
      diary,
    )
  const shown = await (await ask(to)).json()
  const ids = (kind: string) => shown[kind].map((one: { id: string }) => one.id)
  // The sleep from 21:00 to 05:00 belongs to the day it reaches into, and the one without an end
  // is shown too.
  expect(['feedings', 'sleeps', 'marks', 'vaccinations', 'illnesses'].map(ids)).toEqual([
    ['noon', 'first'],
    ['now', 'night'],
    ['bath'],
    ['eve'],
    ['cold'],
  ])
  // Of the two teeth, the one dated a day before the start is still inside and the one two days
  // before is not. The feeding has lost babyId and createdBy.
  expect([shown.teeth, shown.feedings[1]]).toEqual([
    [{ tooth: 81, date: '2026-03-07' }],
    { id: 'first', at: hours(0) },
  ])
  // Tries the limit itself, one millisecond beyond it, and an empty stretch.
  const longest = from + 62 * 24 * HOUR_MS
  expect([(await ask(longest)).status, (await ask(longest + 1)).status, (await ask(from)).status]).toEqual([
    200, 400, 400,
  ])
})
