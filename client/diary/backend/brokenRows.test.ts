/*
 * Checks that one odd value in one field of a stored row does not bring down the routes that read
 * the diary. Well-formed sample rows are multiplied into broken copies, one field spoilt at a
 * time, and all of them go into one in-memory diary under one child. The CSV exports, search,
 * calendar, statistics, dashboard and a few other routes are then asked in turn. Each has to
 * answer 200 and leave console.error uncalled.
 */
import { beforeAll, expect, it, vi } from 'vitest'
import { memoryDiary } from '../../../tests/diary/memoryDiary'
import type { DiaryRow } from '../../core/storage/diary'
import { loadCatalogue } from '../../core/text/catalogue'
import type { KnownRows } from '../rules/records'
import { CSV_KINDS } from './exports/columns'
import { dispatchLocal } from './routes'

beforeAll(() => loadCatalogue('en'))

const at = '2026-03-08T10:00:00Z'
/**
 * Spread into both feedings, so that each of these times is spoilt in turn for breast and bottle
 * alike.
 */
const times = { at, startedAt: at, endedAt: at, resumedAt: at }
const spitUp = { symptomRef: 'sym.spitUp', spitAmount: 'small', spitTexture: 'milky' }

/**
 * The type ties kinds and fields to KnownRows, so a misspelt one does not compile. Only fields
 * written here get spoilt: a new field of a row is covered once it is added to a sample.
 */
const ROWS: { [Kind in keyof KnownRows]?: KnownRows[Kind][] } = {
  feedings: [
    { kind: 'breast', ...times, side: 'l', durationMs: 9, leftMs: 4, rightMs: 5 },
    { kind: 'bottle', ...times, amountMl: 90, milk: 'formula', via: 'tube', waterMl: 5 },
  ],
  sleeps: [{ startedAt: at, endedAt: '2026-03-08T11:00:00Z', kind: 'day', nightWakes: 1 }],
  diapers: [{ kind: 'dirty', at, potty: true, bare: true, color: 'green', texture: 'hard' }],
  weights: [{ at, grams: 4_000, heightMm: 500, headMm: 400 }],
  pumpings: [{ at, leftMl: 9, rightMl: 9, totalMl: 18, durationMs: 9 }],
  marks: (['mood', 'exercise', 'wear', 'activity', 'meal', 'tummy', 'walk'] as const).map((kind) => ({
    ...{ kind, at, durationMs: 9, name: 'own:Songs', mood: 'calm', cause: 'teeth' },
  })),
  solids: [{ at, food: 'Pear', foodKey: 'pear', reactionAt: at, reactionText: 'Rash', okAt: at }],
  portions: [
    { at, food: 'Pear', foodKey: 'pear', halfSpoons: 3, spoon: 'tsp', grams: 9, mealId: 'm' },
    { at, food: 'Water', foodKey: 'water', halfSpoons: 3, spoon: 'tbsp', mealId: 'm' },
  ],
  vaccinations: [{ at: '2026-03-08', name: 'MMR', planKey: 'mmr-1', series: 'A', reaction: 'None' }],
  health: [
    { kind: 'temp', at, tempTenths: 380, place: 'ear' },
    { kind: 'med', at, medName: 'Syrup', medRef: 'algifor', doseText: '5 ml', everyHours: 8, untilAt: at },
    { kind: 'symptom', at, symptom: 'Cough', illRef: null, ...spitUp },
    { kind: 'symptom', at, symptom: 'Sad' },
  ],
}

it('tells the rest of a diary, whatever another phone has written into one of its fields', async () => {
  // Only Date is faked, so promises and timers run as usual. The clock stands at 20:00 on the day
  // of the samples, which puts their times in the past and within the days asked for.
  vi.useFakeTimers({ now: Date.parse('2026-03-08T20:00Z'), toFake: ['Date'] })
  // Keeps the errors out of the output and records them for the check in the loop.
  const failed = vi.spyOn(console, 'error').mockReturnValue()
  // Every field yields three rows, holding 5, an empty object and 'odd'. The diaper has six fields
  // and so becomes 18 rows; its '0 at 1' is the one whose time is an object. The id and babyId are
  // spread last, so a broken row still belongs to the child and stays distinct.
  const broken = Object.entries(ROWS).map(([kind, rows]): [string, DiaryRow[]] => [
    kind,
    rows.flatMap((row, index) =>
      Object.keys(row).flatMap((field) =>
        [5, {}, 'odd'].map((odd, which) => ({
          ...{ ...row, [field]: odd },
          ...{ id: `${index} ${field} ${which}`, babyId: 'mira' },
        })),
      ),
    ),
  ])
  const babies = [{ id: 'mira', birthDate: '2025-09-01' }]
  const diary = memoryDiary({
    meta: { user: { id: 'ann', lang: 'en' }, space: { id: 'home' }, babies },
    ...Object.fromEntries(broken),
  })
  const days = 'from=2026-03-01T00:00:00Z&to=2026-03-09T00:00:00Z'
  // The export paths come from the table of CSV kinds, so a kind added there is tested without a
  // change here.
  const paths = [
    ...Object.keys(CSV_KINDS).map((kind) => `export.csv?kind=${kind}&${days}`),
    ...['search?q=pear', `calendar?${days}`, `stats?${days}`, 'album', 'health/meds', 'supply-state'],
    'dashboard?from=2026-03-08T00:00:00Z&today=2026-03-08T00:00:00Z',
  ]
  for (const path of paths) {
    // The path and the second argument of the last console.error stand in the compared list so
    // that a failure shows which route broke and why.
    expect([path, (await dispatchLocal(path, {}, diary)).status, failed.mock.lastCall?.[1]]).toEqual([
      path,
      200,
      undefined,
    ])
  }
  // The faked clock would otherwise outlast this test.
  vi.useRealTimers()
})
