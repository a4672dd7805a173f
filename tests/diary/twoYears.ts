/** A page without screens that holds the diary of a child's first two years, and tells how long it takes to ask it. */

import { diaryDayStartMs } from '../../client/core/platform/days'
import { DAY_MS, HOUR_MS } from '../../client/core/platform/spans'
import { all, type DiaryRow, type Kind, metaPutMany, putMany } from '../../client/core/storage/diary'
import { loadCatalogue } from '../../client/core/text/catalogue'
import { withDraft } from '../../client/diary/backend/draft'
import { dispatchLocal } from '../../client/diary/backend/routes'
import { nightSessions } from '../../client/diary/rules/nights'
import { calDays, upDays, wakeDays } from '../../client/diary/rules/sleepDays'
import { supplyLedger } from '../../client/diary/rules/supplies'
import { dayAverages, nightAverages } from '../../client/diary/rules/usualFigures'
import { memoryDiary } from './memoryDiary'

const ROUNDS = 12
const BABY = 'mira'

/**
 * Taken once when the page loads, so that the rows, the rules and the asked ranges all count from
 * the same moment.
 */
const now = Date.now()
const iso = (moment: number) => new Date(moment).toISOString()

const KINDS: Kind[] = [
  'feedings',
  'sleeps',
  'diapers',
  'marks',
  'portions',
  'health',
  'pumpings',
  'weights',
  'solids',
]

/** What parents write down in so many days. */
function rowsOf(days: number): Map<Kind, DiaryRow[]> {
  // Each kind needs its list from the start: put skips a kind without one and says nothing.
  const rows = new Map<Kind, DiaryRow[]>(KINDS.map((kind) => [kind, []]))
  let ids = 0
  // The fields come last and so win over the common ones. The counter serves as id and revision
  // alike, and one row in five, over all kinds, carries the note that the search for "one eye"
  // looks for.
  const put = (kind: Kind, at: number, fields: object) =>
    rows.get(kind)?.push({
      id: `00000000-0000-4000-8000-${String(++ids).padStart(12, '0')}`,
      ...{ babyId: BABY, at: iso(at), createdBy: 'ann', createdAt: iso(at), rev: ids, photoId: null },
      note: ids % 5 === 0 ? 'Ate with one eye on the cat, and wanted more of everything' : null,
      ...fields,
    })
  for (let day = 0; day < days; day += 1) {
    // Days are counted backwards from now, so day 0 is the latest and older rows get the higher
    // ids.
    const end = now - day * DAY_MS
    for (let meal = 0; meal < 7; meal += 1) {
      // Seven meals three hours apart reach from 0 to 18 hours before the end of the day, so days
      // never overlap.
      const at = end - meal * 3 * HOUR_MS
      // Meals 0, 2, 4 and 6 are bottles, the three between them are not.
      const isBottle = meal % 2 === 0
      const times = { startedAt: iso(at - HOUR_MS / 4), endedAt: iso(at), durationMs: HOUR_MS / 4 }
      put(
        'feedings',
        at,
        isBottle
          ? { kind: 'bottle', amountMl: 120, milk: 'formula' }
          : { kind: 'breast', side: 'l', ...times },
      )
      put('diapers', at, { kind: meal % 3 === 0 ? 'dirty' : 'wet', potty: false, bare: false })
    }
    // Each pair tells how many hours before the day's end a sleep begins and how many it lasts:
    // [22, 9] runs from 22 to 13 hours before. None of the four overlap, and together they make 13
    // hours.
    for (const [begins, lasts] of [
      [3, 1],
      [7, 2],
      [12, 1],
      [22, 9],
    ] as const) {
      put('sleeps', end, {
        startedAt: iso(end - begins * HOUR_MS),
        endedAt: iso(end - (begins - lasts) * HOUR_MS),
      })
    }
    for (const kind of ['walk', 'bath', 'tummy'])
      put('marks', end - 4 * HOUR_MS, { kind, durationMs: HOUR_MS })
    for (const food of ['Soup', 'Rice', 'Pear', 'Water'])
      put('portions', end - 5 * HOUR_MS, { food, halfSpoons: 4, spoon: 'tsp' })
    if (day % 2 === 0) put('health', end, { kind: 'temp', tempTenths: 366 })
    if (day % 3 === 0) put('pumpings', end, { leftMl: 50, rightMl: 50 })
    // Goes down by 10 g for each day further back: 12,000 g today, 11,930 g a week ago, 4,720 g on
    // day 728.
    if (day % 7 === 0) put('weights', end, { grams: 12_000 - day * 10 })
    if (day % 7 === 0) put('solids', end, { food: 'Pear' })
  }
  return rows
}

/** The shortest of several rounds: what else the machine does only adds to it. */
async function timeOf(job: () => unknown): Promise<number> {
  const times: number[] = []
  for (let round = 0; round < ROUNDS; round += 1) {
    const begun = performance.now()
    // Awaiting lets the same clock serve jobs that answer at once and jobs that return a promise.
    await job()
    times.push(performance.now() - begun)
  }
  return Math.min(...times)
}

/** How long the rules take over a diary of so many days, in ms. */
async function timeRules(days: number) {
  // The rows are read through the draft once and before any timing, so the figures below are for
  // the rules alone.
  const data = await withDraft(memoryDiary(Object.fromEntries(rowsOf(days))), async (diary) => ({
    feedings: await diary.all('feedings'),
    sleeps: await diary.all('sleeps'),
    diapers: await diary.all('diapers'),
  }))
  const today = diaryDayStartMs(now)
  // The supply is dated a full number of days back, six hours before the oldest diaper, so every
  // diaper falls after it. Seven a day for 730 days make 5,110, fewer than the 9,000 in stock.
  const items = [
    { id: 'a', at: iso(now - days * DAY_MS), key: 'diapers' as const, type: 'count' as const, amount: 9_000 },
  ]
  // Each await ends before the next entry begins, so no two measurements share the machine.
  return {
    nights: await timeOf(() => nightSessions(data.sleeps, now)),
    'today, from one waking to the next': await timeOf(() => wakeDays(data.sleeps, { now, days: 1 })),
    'today, from the morning on': await timeOf(() => upDays(data.sleeps, { now, days: 1 })),
    'today, by the calendar': await timeOf(() => calDays(data.sleeps, { now, days: 1 })),
    supplies: await timeOf(() => supplyLedger({ ...data, items, now })),
    'usual figures': await timeOf(() => [dayAverages(data, today, now), nightAverages(data, today, now)]),
  }
}

/** How long the diary takes to answer from the device's own database, in ms. */
async function timeAnswers(days: number) {
  await loadCatalogue('en')
  // The database must hold the family, the child and all rows before the first question, and none
  // of this filling is timed. The birth date is the first ten characters of the ISO moment, which
  // is the day in UTC.
  await metaPutMany({
    user: { id: 'ann', lang: 'en', units: 'metric' },
    space: { id: 'home' },
    babies: [{ id: BABY, birthDate: iso(now - days * DAY_MS).slice(0, 10) }],
    owner: 'local',
  })
  for (const [kind, rows] of rowsOf(days)) await putMany(kind, rows)
  const since = encodeURIComponent(iso(now - days * DAY_MS))
  const midnight = encodeURIComponent(iso(diaryDayStartMs(now)))
  const ask = (path: string) =>
    timeOf(async () => {
      const answer = await dispatchLocal(path)
      // A refusal may come quickly and would pass for a good time, so it ends the measurement
      // instead.
      if (!answer.ok) throw new Error(`${path}: ${answer.status}`)
      // Reading the body to its end counts the whole answer, not just its beginning.
      await answer.text()
    })
  return {
    'bare reads of the same stores': await timeOf(() => Promise.all(KINDS.map(all))),
    dashboard: await ask(`dashboard?from=${midnight}&today=${midnight}`),
    'a page of feedings': await ask('feedings?limit=50'),
    'a search': await ask('search?q=one%20eye'),
    'all feedings as a table': await ask(
      `export.csv?kind=feedings&from=${since}&to=${encodeURIComponent(iso(now))}`,
    ),
  }
}

declare global {
  interface Window {
    timeRules: typeof timeRules
    timeAnswers: typeof timeAnswers
  }
}

// A module keeps its functions to itself; on the window they can be called from outside it.
window.timeRules = timeRules
window.timeAnswers = timeAnswers
