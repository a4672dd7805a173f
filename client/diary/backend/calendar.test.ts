/*
 * Sends requests through dispatchLocal to the calendar and import routes, against a diary held in
 * memory. The modules of the two routes are imported for their side effects alone. The calendar
 * test works on a fixed UTC day with rows placed on and around its edges. The import test uses the
 * real clock instead, because some of its rows have to lie a few minutes ahead.
 */
import { beforeAll, expect, it } from 'vitest'
import { memoryDiary } from '../../../tests/diary/memoryDiary'
import { HOUR_MS } from '../../core/platform/spans'
import { loadCatalogue } from '../../core/text/catalogue'
import './calendar'
import './imports'
import { dispatchLocal } from './router'

beforeAll(() => loadCatalogue('ru'))

/**
 * Gives a well-formed UUID for a single digit; a two-digit number would make the last group too
 * long.
 */
const id = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`
/**
 * Sleep is switched off so that the import test can see that it stays off.
 */
const meta = {
  user: { id: 'ann' },
  space: { id: 'home', features: { sleep: false } },
  babies: [{ id: id(0) }],
}
const from = Date.parse('2026-03-08T00:00:00Z')
const to = from + 24 * HOUR_MS
/**
 * Counts from the start of the day and may be negative: hours(-3) is 21:00 on 7 March.
 */
const hours = (count: number) => new Date(from + count * HOUR_MS).toISOString()

it('shows what touches a stretch of days', async () => {
  // The owner fields are there so that the exact comparison of 'first' below proves they are
  // stripped.
  const row = (name: string, fields: object) => ({ id: name, babyId: id(0), createdBy: 'ann', ...fields })
  // Rows stand on both sides of each edge. 'first' lies on the start and counts, 'next' lies on
  // the end and does not; 'night' reaches into the day, 'over' ends an hour too early, and 'now'
  // has no end.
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
  // Newest comes first, whatever the order of entry. 'eve' is a day early and still shown, as days
  // get one to spare; 'cold' ended 20 hours before the start and stays, 'flu' ended 48 hours
  // before and goes.
  expect(['feedings', 'sleeps', 'marks', 'vaccinations', 'illnesses'].map(ids)).toEqual([
    ['noon', 'first'],
    ['now', 'night'],
    ['bath'],
    ['eve'],
    ['cold'],
  ])
  expect([shown.teeth, shown.feedings[1]]).toEqual([
    [{ tooth: 81, date: '2026-03-07' }],
    { id: 'first', at: hours(0) },
  ])
  // Exactly 62 days pass, one millisecond more is refused, and so is a stretch that ends where it
  // starts.
  const longest = from + 62 * 24 * HOUR_MS
  expect([(await ask(longest)).status, (await ask(longest + 1)).status, (await ask(from)).status]).toEqual([
    200, 400, 400,
  ])
})

it('brings in what can be right, once', async () => {
  const diary = memoryDiary({ meta })
  const at = new Date().toISOString()
  // The rows name child 9, who is not in the diary; the import is expected to put them under the
  // child named in the request.
  const row = (digit: number, fields: object) => ({ id: id(digit), babyId: id(9), at, ...fields })
  const bring = async (rows: object, babyId = id(0)) => {
    const answer = await dispatchLocal(
      'import/rows',
      { method: 'POST', body: JSON.stringify({ babyId, rows }) },
      diary,
    )
    return [answer.status, (await answer.json()).rows]
  }
  // Four rows can come in: one feeding, the mark, the planned visit and the medicine. The second
  // feeding with id 1 is a duplicate, and the feeding and the unplanned visit three minutes ahead
  // are left out.
  const rows = {
    feedings: [
      row(1, { amountMl: 5_000 }),
      row(1, { amountMl: 90 }),
      row(2, { at: new Date(Date.now() + 180_000) }),
    ],
    marks: [row(1, { kind: 'tummy' })],
    visits: [false, true].map((planned, index) =>
      row(index, { at: new Date(Date.now() + 180_000), planned }),
    ),
    health: [row(1, { kind: 'med', medRef: 'new-brand', symptomRef: 'sym.love' })],
  }
  expect(await bring(rows)).toEqual([201, 4])
  // The same rows again add nothing, since their ids are known.
  expect(await bring(rows)).toEqual([201, 0])
  // The first of the two rows with id 1 wins: its 5,000 ml is dropped to null, and the 90 of the
  // second is not taken over.
  expect(await diary.get('feedings', id(1))).toMatchObject({
    kind: 'bottle',
    amountMl: null,
    babyId: id(0),
    at,
  })
  expect(await diary.get('marks', id(1))).toMatchObject({ durationMs: 0 })
  // An unknown medRef is kept as it came, an unknown symptomRef becomes null.
  expect(await diary.get('health', id(1))).toMatchObject({ medRef: 'new-brand', symptomRef: null })
  // Bringing in health rows and a tummy mark switches those features on; sleep, of which no rows
  // came, stays off.
  expect(await diary.meta('space')).toMatchObject({ features: { sleep: false, health: true, tummy: true } })

  // Unlike the odd amount above, each of these makes the whole request fail with 400. The note is
  // one character over 2,000.
  const refused = [
    { feedings: [row(3, { side: 'x' })] },
    { feedings: [row(3, { at: null })] },
    { diapers: [row(3, {})] },
    { visits: [row(3, { note: 'a'.repeat(2_001) })] },
  ]
  // The rows stand beside the answer so that a failure names its case.
  for (const wrong of refused) expect([wrong, await bring(wrong)]).toEqual([wrong, [400, undefined]])
  // A child that the diary does not have is refused even when there are no rows to bring.
  expect(await bring({}, id(5))).toEqual([400, undefined])
})
