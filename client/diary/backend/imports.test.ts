/*
 * Sends imports through `dispatchLocal` and then looks at what the in-memory diary holds. The
 * first test is about which rows and fields get in, and about sending the same rows twice. The
 * second follows timers that nobody ended, and uses the routes of './breast' and './sleeps' to see
 * whether something still counts as running. The clock stands still at `NOW`, so ages given in
 * hours are exact.
 */
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { memoryDiary } from '../../../tests/diary/memoryDiary'
import { loadCatalogue } from '../../core/text/catalogue'
import './breast'
import './imports'
import { dispatchLocal } from './router'
import './sleeps'

const NOW = Date.parse('2026-06-08T10:00Z')
const ago = (hours: number) => new Date(NOW - hours * 3_600_000).toISOString()
/**
 * Takes a single digit; two would make the id too long.
 */
const id = (digit: number) => `00000000-0000-4000-8000-00000000000${digit}`
const meta = {
  user: { id: 'ann' },
  space: { id: 'home', features: { sleep: false } },
  babies: [{ id: id(0) }],
}

beforeAll(() => loadCatalogue('ru'))
// Only `Date` is faked, so real timers keep working while requests are awaited.
beforeEach(() => void vi.useFakeTimers({ now: NOW, toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

it('brings in what can be right, once', async () => {
  const diary = memoryDiary({ meta })
  const at = new Date().toISOString()
  // The rows name a child that the diary doesn't have; they must end up with the one the import is
  // for.
  const row = (digit: number, fields: object) => ({ id: id(digit), babyId: id(9), at, ...fields })
  const bring = async (rows: object, babyId = id(0)) => {
    const answer = await dispatchLocal(
      'import/rows',
      { method: 'POST', body: JSON.stringify({ babyId, rows }) },
      diary,
    )
    return [answer.status, (await answer.json()).rows]
  }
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
  // Four come in: one feeding, one mark, the planned visit and the health entry. The second
  // feeding repeats an id; the third, and the visit that isn't planned, lie three minutes ahead,
  // where two are allowed.
  expect(await bring(rows)).toEqual([201, 4])
  expect(await bring(rows)).toEqual([201, 0])
  // The first row with an id wins. Its 5,000 ml is beyond the limit of 1,000 and becomes null, but
  // the feeding itself stays.
  expect(await diary.get('feedings', id(1))).toMatchObject({
    kind: 'bottle',
    amountMl: null,
    babyId: id(0),
    at,
  })
  expect(await diary.get('marks', id(1))).toMatchObject({ durationMs: 0 })
  expect(await diary.get('health', id(1))).toMatchObject({ medRef: 'new-brand', symptomRef: null })
  // A feature that was switched off stays off, as the import has no flag for sleep.
  expect(await diary.meta('space')).toMatchObject({ features: { sleep: false, health: true, tummy: true } })

  const refused = [
    { feedings: [row(3, { side: 'x' })] },
    { feedings: [row(3, { at: null })] },
    { diapers: [row(3, {})] },
    { visits: [row(3, { note: 'a'.repeat(2_001) })] },
  ]
  // The wrong rows are part of the comparison so that a failure shows which of them got through.
  for (const wrong of refused) expect([wrong, await bring(wrong)]).toEqual([wrong, [400, undefined]])
  expect(await bring({}, id(5))).toEqual([400, undefined])
})

it('lets nothing go on that was brought in, but for a child that may still be asleep', async () => {
  const diary = memoryDiary({ meta })
  const send = async (path: string, body: object) => {
    const answer = await dispatchLocal(path, { method: 'POST', body: JSON.stringify(body) }, diary)
    return answer.status
  }
  const row = (digit: number, fields: object) => ({ id: id(digit), babyId: id(0), ...fields })
  const bring = (rows: object) => send('import/rows', { babyId: id(0), rows })
  // Both sleeps are open, and even the later one began 20 hours ago, beyond the 14 hours a child
  // may still be asleep. The breast feeding is closed at its own start.
  await bring({
    sleeps: [row(1, { startedAt: ago(2_000) }), row(2, { startedAt: ago(20), endedAt: null })],
    feedings: [row(1, { kind: 'breast', at: ago(50), startedAt: ago(50), resumedAt: ago(50) })],
    marks: [row(1, { kind: 'walk', at: ago(50) }), row(2, { kind: 'bath', at: ago(50) })],
    // Nobody was vaccinated in the future.
    vaccinations: [
      row(1, { name: 'MMR', at: '2026-06-09' }),
      row(2, { name: 'MMR', at: '2026-06-09', planned: true }),
      row(3, { name: 'MMR', at: '2026-06-08' }),
    ],
  })
  const idsOf = async (kind: 'sleeps' | 'vaccinations') => (await diary.all(kind)).map((one) => one.id)
  expect([await idsOf('sleeps'), await idsOf('vaccinations')]).toEqual([[], [id(2), id(3)]])
  expect(await diary.all('marks')).toMatchObject([{ durationMs: 0 }, { kind: 'bath' }])
  // This would meet a running feeding if the imported one had stayed open.
  expect(await send('breast', { id: id(5), side: 'l', startedAt: ago(0) })).toBe(201)

  // Of two open sleeps only the later can still go on, and it then stands in the way of a new one.
  await bring({ sleeps: [row(3, { startedAt: ago(3) }), row(4, { startedAt: ago(1) })] })
  expect(await idsOf('sleeps')).toEqual([id(4)])
  expect(await send('sleeps', { id: id(5), startedAt: ago(0) })).toBe(409)
})
