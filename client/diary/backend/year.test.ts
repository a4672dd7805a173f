/*
 * Plays a year of family life against one in-memory diary by sending requests through
 * dispatchLocal, and keeps its own sums of what it wrote. The first test compares those sums with
 * statistics, dashboard, search, export, calendar and stash. The second walks through the routes
 * and ends by deleting a child and the account, so it has to come last. Both share the diary, the
 * faked clock, the id counter and the set of routes asked so far. Routes such as the statistics
 * are asked in the first test alone, and the count at the very end relies on that.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { memoryDiary } from '../../../tests/diary/memoryDiary'
import { DAY_MS } from '../../core/platform/spans'
import { loadCatalogue } from '../../core/text/catalogue'
import { localRoutes } from './router'
import { dispatchLocal } from './routes'

/** Photos lie in the phone's folders, which this test does without. */
vi.mock('../../core/storage/photoFiles', async (load) => ({
  ...(await load<object>()),
  // The real module is spread in first, so these two replace their namesakes and its other exports
  // stay as they are.
  listLocalPhotos: async () => [],
  clearLocalPhotos: async () => {},
}))

/**
 * A family with three children writes its diary for a year, a day a week. The test counts along,
 * and the diary has to agree in everything it adds up.
 */

const FIRST_DAY = Date.parse('2026-01-05T00:00:00Z')
const WEEKS = 52

const diary = memoryDiary()
/**
 * Holds the method and the route's pattern, not the concrete path, so requests for different ids
 * count as one route.
 */
const asked = new Set<string>()

/** Choices that are the same in each run. */
let seed = 20_260_105
/**
 * Gives a whole number from 0 to limit - 1, since the seed stays below 2^31 and the fraction below
 * 1. An additional call shifts the values after it, which does no harm as long as the tallies take
 * their numbers from the same calls.
 */
function pick(limit: number): number {
  seed = (seed * 1_103_515_245 + 12_345) % 2_147_483_648
  return Math.floor((seed / 2_147_483_648) * limit)
}

let ids = 0
/**
 * Counts up inside the shape of a UUID: the first ends in 000000000001. Ids stay unique across
 * both tests because the counter is not reset.
 */
const newId = () => `00000000-0000-4000-8000-${String(++ids).padStart(12, '0')}`

let now = FIRST_DAY
/**
 * Sets the shared clock as well as returning the moment, so even a call whose result is dropped
 * matters. Minutes may pass 59: at(12, 119) is 13:59 UTC of the day in `now`.
 */
const at = (hour: number, minute = 0) => {
  const moment = now + (hour * 60 + minute) * 60_000
  vi.setSystemTime(moment)
  return new Date(moment).toISOString()
}

async function ask(method: string, path: string, body?: object): Promise<Response> {
  const answer = await dispatchLocal(`/api/${path}`, { method, body: body && JSON.stringify(body) }, diary)
  const parts = path.split('?')[0]?.split('/') ?? []
  // Compares piece by piece without the query: "feedings/<id>?baby=…" becomes two parts, and a
  // pattern piece with a colon takes whatever stands in its place. The first match in the order of
  // localRoutes wins.
  const route = localRoutes.find((one) => {
    const pattern = one.path.split('/')
    return (
      one.method === method &&
      pattern.length === parts.length &&
      pattern.every((piece, index) => piece.startsWith(':') || piece === parts[index])
    )
  })
  // A path without a route is noted as "GET undefined", which equals no real route, so that route
  // still counts as untried later.
  asked.add(`${method} ${route?.path}`)
  return answer
}

/**
 * Throws on a refused request, with the status and the answer's text, so a failure in the long
 * setup names the request that caused it.
 */
async function write(method: string, path: string, body?: object) {
  const answer = await ask(method, path, body)
  if (!answer.ok) throw new Error(`${method} ${path}: ${answer.status} ${await answer.text()}`)
  return answer.json()
}
const get = async (path: string) => (await ask('GET', path)).json()

/** What one child's year adds up to, by the test's own count. */
type Tally = {
  /**
   * Bottles and breast feeds together: three and one a day, so 208 for each child after 52 weeks.
   */
  feedings: number
  ml: number
  breastMs: number
  sleepMs: number
  diapers: number
  hedgehogs: number
}
const tallies = new Map<string, Tally>()
/**
 * One sum for the three children, because the stash is asked for without a child at the end.
 */
let storedMl = 0

async function dayOf(baby: string, week: number, tally: Tally) {
  const q = `?baby=${baby}`

  // Woken at 7, a nap at noon, to bed at 20.
  const sleep = newId()
  await write('POST', `sleeps${q}`, { id: sleep, startedAt: at(12) })
  // Between 40 and 119 minutes, so the longest nap ends at 13:59.
  const minutes = 40 + pick(80)
  await write('PATCH', `sleeps/${sleep}${q}`, { wake: true, endedAt: at(12, minutes) })
  tally.sleepMs += minutes * 60_000

  for (const hour of [7, 15, 19]) {
    // Between 60 and 179 ml. The bottle is first written with 50 and then corrected, so a lost
    // correction would show in the yearly sum.
    const amountMl = 60 + pick(120)
    const note = pick(4) === 0 ? 'Насмешил ёжик' : null
    const id = newId()
    await write('POST', `feedings${q}`, { id, amountMl: 50, milk: 'formula', at: at(hour), note })
    await write('PATCH', `feedings/${id}${q}`, { amountMl })
    tally.feedings += 1
    tally.ml += amountMl
    if (note) tally.hedgehogs += 1
  }
  // Written after the 19:00 bottle but dated 9:00. The dashboard is still expected to name 19:00
  // as the last feeding, so it must go by time and not by order of writing.
  const breast = newId()
  await write('POST', `breast${q}`, { id: breast, side: 'l', startedAt: at(9) })
  // The finish request carries no time, so the clock has to stand at 9:12 for the feed to last the
  // 12 minutes that are tallied.
  at(9, 12)
  await write('POST', `breast/${breast}${q}`, { action: 'finish' })
  tally.feedings += 1
  tally.breastMs += 12 * 60_000

  await write('POST', `diapers${q}`, { id: newId(), kind: 'wet', at: at(10) })
  // Written and deleted again: the tally grows by the wet one alone, so a deleted entry must not
  // be counted.
  const mistake = newId()
  await write('POST', `diapers${q}`, { id: mistake, kind: 'dirty', at: at(10, 1) })
  await write('DELETE', `diapers/${mistake}${q}`)
  tally.diapers += 1

  await write('POST', `marks${q}`, { id: newId(), kind: 'walk', at: at(16), durationMs: 3_600_000 })
  // True in weeks 0, 4 and so on up to 48, which makes 13 weighings and 13 portions of milk for
  // each child.
  if (week % 4 === 0) {
    await write('POST', `weights${q}`, {
      id: newId(),
      grams: 4_000 + week * 120,
      heightMm: 520 + week * 5,
      at: at(11),
    })
    const milk = newId()
    const amountMl = 80 + pick(60)
    await write('POST', `stash${q}`, { id: milk, amountMl, place: 'fridge', pumpedAt: at(11) })
    storedMl += amountMl
    // A portion holds at least 80 ml, so using 40 leaves a rest in the stash: of 100 ml, 60 still
    // count.
    if (pick(2) === 0) {
      const used = { status: 'used', amountMl: 40, closeId: newId() }
      await write('PATCH', `stash/${milk}${q}`, used)
      storedMl -= 40
    }
  }
}

// Sends 14 requests for each child and day, over two thousand in the year, hence the limit of two
// minutes.
beforeAll(async () => {
  // Date alone is faked. Timers stay real, so code that waits for one still goes on.
  vi.useFakeTimers({ now: FIRST_DAY, toFake: ['Date'] })
  vi.stubGlobal('navigator', { languages: ['ru'], language: 'ru' })
  await loadCatalogue('ru')
  await write('POST', 'auth/device')
  for (const name of ['Мира', 'Лев', 'Тася']) {
    const { id } = await write('POST', 'babies', { name, sex: 'f', birthDate: '2026-01-01' })
    tallies.set(id, { feedings: 0, ml: 0, breastMs: 0, sleepMs: 0, diapers: 0, hedgehogs: 0 })
  }
  for (let week = 0; week < WEEKS; week += 1) {
    now = FIRST_DAY + week * 7 * DAY_MS
    // One child after the other, because `at` moves a clock that they share; side by side they
    // would take each other's times.
    for (const [baby, tally] of tallies) await dayOf(baby, week, tally)
  }
  at(21)
}, 120_000)

afterAll(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// After the setup `now` stays at the last day written, 2026-12-28, and the expected times are
// worked out from it.
it('adds up a year as the family lived it', async () => {
  for (const [baby, tally] of tallies) {
    const stats = await get(`stats?baby=${baby}`)
    expect(stats).toMatchObject({
      logged: WEEKS,
      feedings: { count: tally.feedings, ml: tally.ml, breastMs: tally.breastMs },
      diapers: { count: tally.diapers },
      sleepMs: tally.sleepMs,
    })
    // The request runs before at(19) in the expected object turns the clock back. The last weight
    // is from week 48: 4000 + 48 * 120 = 9760 grams.
    expect(await get(`dashboard?baby=${baby}`)).toMatchObject({
      baby: { id: baby },
      feedingNow: null,
      lastFeeding: { at: at(19) },
      lastWeight: { grams: 4_000 + 48 * 120 },
    })
    // Back to the evening, since the expectation above left the clock at 19:00.
    at(21)
    // The notes spell the word with ё and the query with е, so the search has to treat the two
    // letters alike.
    expect((await get(`search?baby=${baby}&q=ежик`)).total).toBe(tally.hedgehogs)

    const year = `from=${new Date(FIRST_DAY).toISOString()}&to=${at(21)}`
    const table = await (await ask('GET', `export.csv?baby=${baby}&kind=feedings&${year}`)).text()
    // One line more than there are feedings, for the header: 209. Trimming drops a line break at
    // the end, which would add an empty line.
    expect(table.trim().split('\r\n')).toHaveLength(tally.feedings + 1)

    let shown = 0
    // Thirteen windows of 28 days, each with four written days and so 16 feedings. Neighbours
    // share a midnight, when nobody was fed, so no feeding is counted twice.
    for (let from = FIRST_DAY; from < now + DAY_MS; from += 28 * DAY_MS) {
      const month = [from, from + 28 * DAY_MS].map((moment) => new Date(moment).toISOString())
      shown += (await get(`calendar?baby=${baby}&from=${month[0]}&to=${month[1]}`)).feedings.length
    }
    expect(shown).toBe(tally.feedings)
  }
  const stash: { amountMl: number }[] = await get('stash')
  expect(stash.reduce((sum, { amountMl }) => sum + amountMl, 0)).toBe(storedMl)
})

it('answers every path that the service has', async () => {
  const [baby = ''] = tallies.keys()
  const moment = at(21)
  const dose = { id: newId(), name: 'Soup' }
  const row = (fields: object) => ({ id: newId(), at: moment, ...fields })

  /** Creates, reads, changes and deletes one entry of a list. */
  async function tryList(path: string, fields: object, edit?: object) {
    // The entry's id is kept because the list may hold a year of other entries, and because the
    // change and the deletion need it.
    const entry = row(fields)
    await write('POST', path, entry)
    // The path stands on both sides so that a failed comparison says which list it was.
    expect([path, await get(path)]).toEqual([
      path,
      expect.arrayContaining([expect.objectContaining({ id: entry.id })]),
    ])
    if (edit) await write('PATCH', `${path}/${entry.id}`, edit)
    await write('DELETE', `${path}/${entry.id}`)
  }
  await tryList('feedings', { amountMl: 90 }, { amountMl: 100 })
  await tryList('weights', { grams: 9_000 }, { grams: 9_100 })
  await tryList('diapers', { kind: 'wet' }, { kind: 'both' })
  await tryList('pumpings', { leftMl: 40 }, { leftMl: 50 })
  await tryList('portions', { food: 'Soup', halfSpoons: 2, spoon: 'tsp' }, { halfSpoons: 3 })
  await tryList('sleeps', { startedAt: moment }, { note: 'Deep' })
  await tryList('marks', { kind: 'bath' }, { durationMs: 60_000 })
  for (const path of [
    'solids',
    'vaccinations',
    'visits',
    'moments',
    'cheatsheets',
    'clothes',
    'health/events',
    'labs',
  ]) {
    await tryList(path, {}, { note: 'Changed' })
  }
  for (const path of ['walk-feels', 'me/mood', 'me/log']) await tryList(path, { verdict: 'ok' })
  await tryList('todos', { text: 'Vitamins' }, { done: true })
  await tryList('notes', { text: 'Back at six' })
  const [first, second] = [
    row({ amountMl: 50, place: 'fridge', pumpedAt: moment }),
    row({ amountMl: 60, place: 'fridge', pumpedAt: moment }),
  ]
  await tryList(
    'stash',
    { amountMl: 50, place: 'fridge', pumpedAt: moment },
    { place: 'freezer', thawedAt: null, label: null },
  )
  for (const portion of [first, second]) await write('POST', 'stash', portion)
  // These two portions are created outside tryList, which would have deleted them before they
  // could be merged. Unmerging sends the full rows along, not just their ids.
  const merged = newId()
  await write('POST', 'stash/merge', { id: merged, ids: [first.id, second.id] })
  await write('POST', 'stash/unmerge', { id: merged, restore: [first, second] })

  const note = row({ text: 'Asleep at last' })
  await write('POST', 'notes', note)
  // Sent from top to bottom, and the order counts: plans are put before they are read and deleted,
  // and the note must exist before it is marked as seen.
  const rest: [method: string, path: string, body?: object][] = [
    ['GET', 'stash/history'],
    ['POST', `notes/${note.id}/seen`],
    ['PATCH', 'me/lang', { lang: 'en' }],
    ['PATCH', 'me/units', { units: 'us' }],
    ['PATCH', 'me/profile', { name: 'Ann' }],
    ['PATCH', 'me/home', { home: null }],
    ['PATCH', 'me/home-wide', { home: null }],
    ['PATCH', 'me/home-auto', { home: null }],
    ['PATCH', 'me/scene', { babyId: baby, pick: null }],
    ['PATCH', 'me/shelf', { shelf: null }],
    ['PATCH', 'me/menu-off', { menuOff: [] }],
    ['PATCH', 'me/prefs', { prefs: {} }],
    ['GET', 'me'],
    ['PATCH', 'space/features', { key: 'formulaStock', on: true }],
    ['PATCH', 'space/tare', { key: 'socks', grams: 9 }],
    ['PATCH', 'space/feed-from', { from: 'start' }],
    ['PATCH', 'space/bottle-milk', { mode: 'both' }],
    ['PATCH', 'space/pause', { on: true }],
    ['PATCH', 'space/day-way', { way: 'up' }],
    ['PATCH', `babies/${baby}`, { name: 'Mira' }],
    ['PUT', `feed-plans/${baby}`, { slots: [{ t: '08:00', ml: 90 }], milk: null, tz: 'Europe/Berlin' }],
    ['PUT', `med-plans/${baby}`, { items: [{ name: 'Vitamin D', times: ['09:00'] }] }],
    ['PUT', `meal-plans/${baby}`, { items: [{ name: 'Lunch', time: '12:00' }] }],
    [
      'PUT',
      `formula-plans/${baby}`,
      {
        items: [
          { ...dose, from: '2026-12-01', to: null, sw: null, days: 0, verdict: null, reasons: [], ok: [] },
        ],
      },
    ],
    [
      'POST',
      `supply-plans/${baby}?baby=${baby}`,
      { id: newId(), at: moment, key: 'diapers', type: 'count', amount: 3 },
    ],
    ['GET', `supply-state?baby=${baby}`],
    ...['feed-plans', 'med-plans', 'meal-plans', 'formula-plans'].flatMap((path): [string, string][] => [
      ['GET', path],
      ['DELETE', `${path}/${baby}`],
    ]),
    ['GET', 'supply-plans'],
    ['PUT', 'teeth', { tooth: 81, date: '2026-06-01' }],
    ['GET', 'teeth'],
    ['PUT', 'milestones', { skill: 'runs', date: '2026-12-01' }],
    ['GET', 'milestones'],
    ['GET', 'marks/tummy/today'],
    ['POST', 'marks/activity/rename', { from: 'own:Songs', to: 'own:Singing' }],
    ['GET', 'album'],
    ['GET', 'visits/next'],
    ['GET', 'health/meds'],
    ['POST', 'import/rows', { babyId: baby, rows: {} }],
  ]
  for (const [method, path, body] of rest) await write(method, path, body)
  // Goes through `ask`, since `write` would throw on the expected 404.
  expect((await ask('GET', 'export/photos.zip')).status).toBe(404)
  // The child goes before the account: once the account is deleted, `me` answers 401 and nothing
  // above would work any more.
  await write('DELETE', `babies/${baby}`)
  await write('DELETE', 'me')
  expect((await ask('GET', 'me')).status).toBe(401)

  const untried = localRoutes.filter(({ method, path }) => !asked.has(`${method} ${path}`))
  for (const { method, path } of untried) {
    // The pattern itself serves as the path, colons included, because the refusal is expected
    // whatever the id.
    const answer = await dispatchLocal(path, { method, body: '{}' }, diary)
    expect([method, path, (await answer.json()).code]).toEqual([method, path, 'err.needAccount'])
  }
  // A new route that needs an account raises this number. One that works without an account
  // belongs in the requests above, or the loop fails on it.
  expect(untried).toHaveLength(36)
})
