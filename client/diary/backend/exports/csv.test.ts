/*
 * Asks for CSV exports through `dispatchLocal`, against one in-memory diary that the tests share
 * and only read. `table` gives the text of an answer, or its status if it was refused, so the same
 * helper serves both outcomes. `rowsOf` cuts that text into its data lines. Importing './csv'
 * matters for its side effect: it registers the route.
 */
import { beforeAll, expect, it } from 'vitest'
import { memoryDiary } from '../../../../tests/diary/memoryDiary'
import { loadCatalogue } from '../../../core/text/catalogue'
import { dispatchLocal } from '../router'
import { csvDocument, made } from './cells'
import './csv'

beforeAll(() => loadCatalogue('ru'))

const row = (id: string, fields: object) => ({ id, babyId: 'mira', ...fields })
const diary = memoryDiary({
  meta: {
    user: { id: 'ann', lang: 'en' },
    space: { id: 'home' },
    babies: [{ id: 'mira' }],
    'milestones:mira': [
      { skill: 'claps', date: '2026-03-08' },
      { skill: 'own:whistle', date: '2026-03-07', undated: true, name: 'Whistles' },
    ],
  },
  feedings: [
    row('late', { kind: 'bottle', at: '2026-03-08T18:00:00Z', amountMl: 120, milk: 'breast', note: '=1+1' }),
    row('early', { kind: 'breast', at: '2026-03-08T09:00:00+03:00', side: 'l', durationMs: 600_000 }),
    row('before', { kind: 'bottle', at: '2026-03-01T09:00:00Z' }),
  ],
  sleeps: [
    row('night', { startedAt: '2026-03-07T18:30:00Z', endedAt: '2026-03-08T20:10:00Z' }),
    row('odd', { startedAt: '2026-03-08T14:00:00Z', endedAt: 'soon' }),
    row('nap', { startedAt: '2026-03-08T10:00:00Z', endedAt: '2026-03-08T11:30:00Z' }),
  ],
  marks: [row('tummy', { at: '2026-03-08T10:00:00Z', kind: 'tummy', name: 'floor', durationMs: 90_000 })],
  vaccinations: [row('shot', { at: '2026-03-09T08:00:00Z', name: 'MMR' })],
  health: [row('fever', { at: '2026-03-08T10:00:00Z', kind: 'temp', tempTenths: 380, place: 'ear' })],
  portions: [
    row('soup', { at: '2026-03-08T10:00:00Z', food: 'Soup', halfSpoons: 3, spoon: 'tbsp', mealId: 'm' }),
    row('rice', { at: '2026-03-08T10:00:00Z', food: 'Rice', grams: 40, mealId: 'm' }),
  ],
})

/**
 * The offset counts minutes behind UTC, so -180 is three hours ahead: 18:00Z is told as 21:00.
 */
const PERIOD = 'from=2026-03-07T00:00:00Z&to=2026-03-09T00:00:00Z&tzo=-180'
async function table(kind: string, period = PERIOD) {
  const answer = await dispatchLocal(`export.csv?kind=${kind}&${period}`, {}, diary)
  // Reading it as text would drop the mark at its beginning.
  const text = new TextDecoder('utf-8', { ignoreBOM: true }).decode(await answer.arrayBuffer())
  return answer.ok ? text : answer.status
}
/**
 * Drops the heading, and the empty piece that follows the closing line break.
 */
const rowsOf = async (kind: string) =>
  String(await table(kind))
    .split('\r\n')
    .slice(1, -1)

it('writes a table that no program can take for formulas', () => {
  const cells = [made('-5'), '-5', 5, null, 'a;b', 'say "so"', 'two\nlines', '\u2068+1\u2069']
  // Only the text '-5' gets an apostrophe, not the one wrapped in `made`. The invisible marks
  // around '+1' go, and what they hid is still caught.
  expect(csvDocument([cells])).toBe('\uFEFF-5;\'-5;5;;"a;b";"say ""so""";"two\nlines";\'+1\r\n')
})

it('tells a child’s records in the reader’s words, units and zone', async () => {
  expect(await rowsOf('feedings')).toEqual([
    '2026-03-08;09:00;Breast;;;Left;10;;;;',
    "2026-03-08;21:00;Bottle;120;Expressed milk;;;;;;'=1+1",
  ])
  // From 18:30Z to 20:10Z on the next day is 25 h 40 min, or 1540 minutes. An end on another day
  // names that day; an end that can't be read leaves both cells empty.
  expect(await rowsOf('sleeps')).toEqual([
    '2026-03-07;21:30;2026-03-08 23:10;1540;Night;',
    '2026-03-08;13:00;14:30;90;Nap;',
    '2026-03-08;17:00;;;Nap;',
  ])
  expect(await rowsOf('marks')).toEqual(['2026-03-08;13:00;Tummy time · on the floor;2;'])
  expect(await rowsOf('health')).toEqual(['2026-03-08;13:00;Temperature;38.0;Ear;;;;'])
  // The day is told as stored. It counts as inside because its first ten characters equal the
  // period's last day, although 08:00Z is past the period's end.
  expect(await rowsOf('vaccinations')).toEqual(['2026-03-09T08:00:00Z;MMR;Outside the calendar;;;'])
  expect(await rowsOf('portions')).toEqual([
    '2026-03-08;13:00;Rice;40 g;40;;Rice + Soup',
    '2026-03-08;13:00;Soup;1½ tbsp;23;;Rice + Soup',
  ])
  expect(await rowsOf('milestones')).toEqual(['No date;Whistles;;', '2026-03-08;Claps when excited;15;'])
  // A kind without rows still gives the mark and the heading.
  expect(await table('weights')).toMatch(/^\uFEFFDate;Time;Weight, kg;[^\r]*\r\n$/)
})

it('refuses a kind or a period that makes no sense', async () => {
  expect(await table('notes')).toBe(400)
  // Objects inherit this name, so a plain lookup in the table of kinds would find something.
  expect(await table('constructor')).toBe(400)
  expect(await table('feedings', 'from=2026-03-09T00:00:00Z&to=2026-03-08T00:00:00Z')).toBe(400)
})
