/*
 * Checks the answers of the dashboard and the statistics from the outside: each test fills a diary
 * in memory, sends a request through the local router and compares the JSON that comes back.
 * Importing the dashboard and the statistics registers their handlers, so the router can find
 * them. The clock stands still at one moment, and entries are placed by how many hours before it
 * they happened, which makes the expected times exact. Some tests move the clock or write to the
 * diary between two reads, so the order of their steps matters.
 */
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { memoryDiary } from '../../../../tests/diary/memoryDiary'
import { HOUR_MS } from '../../../core/platform/spans'
import type { DiaryRow, Kind } from '../../../core/storage/diary'
import { loadCatalogue } from '../../../core/text/catalogue'
import type { DiaryStore } from '../draft'
import { dispatchLocal } from '../router'
import './dashboard'
import './statistics'

/**
 * A Sunday at 15:00 UTC. Tests that depend on the time of day, such as noon for a vaccination or
 * 14:00 for a planned bottle, count on this hour.
 */
const NOW = Date.parse('2026-03-08T15:00:00Z')
/**
 * Negative hours lie ahead: at(-1) is 16:00. It counts from NOW and not from the clock, so its
 * results stay the same when a test moves the system time.
 */
const at = (hoursAgo: number) => new Date(NOW - hoursAgo * HOUR_MS).toISOString()
/**
 * Gives hours, since that is what at() takes.
 */
const days = (count: number) => 24 * count

beforeAll(() => loadCatalogue('ru'))
beforeEach(() => {
  // Days and times of day would otherwise shift with the time zone of the machine that runs the
  // tests.
  vi.stubEnv('TZ', 'UTC')
  // Only Date is faked. Timers stay real, so that asynchronous code which waits for one still goes
  // on.
  vi.useFakeTimers({ now: NOW, toFake: ['Date'] })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllEnvs()
})

type Entries = { [Name in Kind]?: object[] }

/** A diary with these entries of a child, and some of its sister. */
function diaryOf(entries: Entries, baby = {}, space = {}) {
  const rows: { [Name in Kind]?: DiaryRow[] } = {}
  for (const [kind, some] of Object.entries(entries)) {
    // Ids come from the kind and the position, as in feedings0 or sleeps6, and the tests below
    // expect them by these names; a new entry in the middle of a list renames those after it. The
    // row is spread last, so an entry can name the sister as its child.
    const own = some.map((row, index) => ({ id: `${kind}${index}`, babyId: 'mira', ...row }))
    Object.assign(rows, { [kind]: own })
  }
  // The sister is always there, so entries or states that leak from one child to the other would
  // show up.
  const babies = [{ id: 'mira', birthDate: '2025-09-08', book: {}, ...baby }, { id: 'otto' }]
  return memoryDiary({ meta: { user: { id: 'ann' }, space: { id: 'home', ...space }, babies }, ...rows })
}

async function read(diary: DiaryStore, path = 'dashboard', query = {}) {
  // Takes the same way as a request of the app, with the query as text, so parsing and the search
  // for the child are tested too.
  const answer = await dispatchLocal(`${path}?${new URLSearchParams(query)}`, {}, diary)
  return answer.json()
}

const bottle = (hoursAgo: number, more = {}) => ({ kind: 'bottle', amountMl: 100, at: at(hoursAgo), ...more })
/**
 * Without an end the sleep still goes on, which is stored as null.
 */
const sleep = (from: number, to?: number, more = {}) => ({
  startedAt: at(from),
  endedAt: to === undefined ? null : at(to),
  ...more,
})

describe('the dashboard', () => {
  it('is empty without a child', async () => {
    // Covers a diary without any meta data as well as one whose list of children is empty.
    for (const meta of [{}, { user: { id: 'ann' }, space: { id: 'home' }, babies: [] }]) {
      expect(await read(memoryDiary({ meta }))).toMatchObject({ baby: null, since: { feedings: [] } })
    }
  })

  it('lists what was written down since a time, two days back at most', async () => {
    const diary = diaryOf({
      feedings: [
        bottle(1, { amountMl: 'a lot', waterMl: 5 }),
        bottle(47),
        bottle(49),
        bottle(2, { babyId: 'otto' }),
      ],
      sleeps: [sleep(50, 47, { nightWakes: 2 }), sleep(60, 50)],
      diapers: [{ kind: 'wet', at: at(3), potty: true }],
      marks: [
        { kind: 'mood', mood: 'calm', at: at(2) },
        { kind: 'bath', at: at(2) },
      ],
      portions: [{ food: 'Pear', halfSpoons: 3, spoon: 'tsp', at: at(4) }],
    })
    // Both times lie outside the allowed range. The start of three days ago is moved to 48 hours
    // ago, which keeps the bottle of 47 hours and drops that of 49; a today that lies an hour
    // ahead becomes now.
    const { since, baby, lastDiaper } = await read(diary, 'dashboard', { from: at(days(3)), today: at(-1) })
    // Feedings come oldest first, so feedings1 leads. The sleep that began 50 hours ago is listed
    // because it ended 47 hours ago, within the range; the one that ended 50 hours ago is not. An
    // amount that is no number becomes null, and the bath is not among the moods.
    expect(since).toMatchObject({
      feedings: [{ id: 'feedings1' }, { id: 'feedings0', amountMl: null, waterMl: 5, side: null }],
      sleeps: [{ id: 'sleeps0', nightWakes: 2 }],
      diapers: [{ potty: true }],
      moods: [{ id: 'marks0', mood: 'calm', at: at(2) }],
      portions: [{ food: 'Pear', grams: null }],
      bed: null,
    })
    expect(lastDiaper).toEqual({ id: 'diapers0', kind: 'wet', at: at(3), potty: true })
    // The book of the child must not be part of the answer.
    expect(baby).toEqual({ id: 'mira', birthDate: '2025-09-08' })
    // Without a start there are only empty lists, and not even a key for the bedtime, which
    // toEqual would notice.
    expect((await read(diary)).since).toEqual({
      ...{ feedings: [], sleeps: [], diapers: [], moods: [], portions: [] },
    })
  })

  it('tells when the next feeding is due, and what has just ended', async () => {
    const feedings = [
      bottle(3),
      { kind: 'breast', startedAt: at(2), endedAt: at(1.5), at: at(1.5), durationMs: 0.5 * HOUR_MS },
    ]
    // The child has its own interval of 180 minutes, so the earliest and the latest time are the
    // same as the expected one.
    const soon = (hours: number) => ({ at: at(-hours), lo: at(-hours), hi: at(-hours) })
    const own = { feedOwnMin: 180 }
    // Counted from the end, 1.5 hours ago, three hours lead to 1.5 hours ahead.
    const fromEnd = await read(diaryOf({ feedings }, own, { feedFrom: 'end' }))
    expect(fromEnd).toMatchObject({
      feedNext: { ...soon(1.5), own: true },
      lastFeeding: { startAt: at(1.5) },
    })
    // By default the start counts: two hours ago plus three hours is one hour ahead.
    expect(await read(diaryOf({ feedings }, own))).toMatchObject({ feedNext: soon(1) })
    // The pear of an hour ago moves the next feeding to two hours ahead. The water is newer but
    // doesn't count as a meal, or the result would be three hours. The last feeding remains the
    // breast, as solids are told apart as the last meal.
    const meal = { food: 'Pear', halfSpoons: 3, spoon: 'tsp', at: at(1) }
    const fed = await read(
      diaryOf({ feedings, portions: [meal, { ...meal, foodKey: 'water', at: at(0) }] }, own),
    )
    expect(fed).toMatchObject({
      feedNext: soon(2),
      lastMeal: { kind: 'solid' },
      lastFeeding: { kind: 'breast' },
    })

    // While a feeding goes on no next one is forecast, and the last feeding is still the one that
    // ended.
    const open = { kind: 'breast', startedAt: at(1), resumedAt: at(1), durationMs: 0, at: at(1) }
    expect(await read(diaryOf({ feedings: [...feedings, open] }, own))).toMatchObject({
      ...{ feedNext: null, feedingNow: { id: 'feedings2' }, lastFeeding: { id: 'feedings1' } },
      ask: { feeding: { at: at(-0.5), guess: at(0) } },
    })
  })

  it('enters planned bottles first, and can be read when the disk is full', async () => {
    // The plan is done until 10:00, so the bottle of 14:00 is due to be entered at 15:00.
    const plan = { slots: [{ t: '14:00', ml: 90 }], milk: null, tz: 'UTC', doneUntil: at(5) }
    const diary = diaryOf({}, {}, { features: { feedPlan: true } })
    await diary.keep({ rows: new Map(), meta: new Map([['feedPlans', [{ babyId: 'mira', ...plan }]]]) })
    // Shares everything with the diary but fails to write. It has to be read first: the normal
    // read after it enters the bottle for good, and the last feeding would no longer be null.
    const full = { ...diary, keep: () => Promise.reject(new Error('QuotaExceededError')) }
    expect(await read(full)).toMatchObject({ lastFeeding: null, feedPlan: { milk: null } })
    expect(await read(diary)).toMatchObject({
      lastFeeding: { amountMl: 90, at: at(1), auto: true },
      feedNext: { at: at(-23), plan: true },
    })
    // The service enters them itself.
    await diary.keep({ rows: new Map(), meta: new Map([['owner', 'cloud:home']]) })
    // The slot of the next day has passed as well, yet the last bottle is still that of the first
    // day, so nothing was entered here.
    vi.setSystemTime(NOW + 24 * HOUR_MS)
    expect(await read(diary)).toMatchObject({ lastFeeding: { at: at(1) } })
  })

  it('knows who sleeps, and compares a day with the days before it', async () => {
    // One, two and three days in hours: 24, 48 and 72.
    const lastDays = [1, 2, 3].map(days)
    // On each earlier day the bottles of 13:00 and 14:00 lie before the present time of day, and
    // the one of 16:00 after it. The naps last from 12:00 to 13:00, the nights from 20:00 to
    // 05:00.
    const diary = diaryOf({
      feedings: lastDays.flatMap((ago) => [
        bottle(ago + 1),
        bottle(ago + 2, { amountMl: 50 }),
        bottle(ago - 1),
      ]),
      diapers: lastDays.map((ago) => ({ kind: 'wet', at: at(ago + 1) })),
      sleeps: [
        ...lastDays.flatMap((ago) => [sleep(ago + 3, ago + 2), sleep(ago - 5, ago - 14, { kind: 'night' })]),
        sleep(0.5),
        sleep(1, undefined, { babyId: 'otto' }),
      ],
    })
    const { usual, asleep, sleep: now, wake, ask } = await read(diary, 'dashboard', { today: '2026-03-08' })
    // Only what came before 15:00 is compared, so each day has two bottles with 100 + 50 = 150 ml.
    expect(usual).toMatchObject({
      day: { days: 3, feedings: 2, ml: 150, diapers: 1 },
      nightUsual: { sleepMs: 9 * HOUR_MS },
      napMs: 5 * HOUR_MS,
    })
    // The list of sleepers names both children, but the sleep shown is that of the child itself:
    // six earlier sleeps come before it, hence sleeps6.
    expect([asleep, now.id]).toEqual([['mira', 'otto'], 'sleeps6'])
    expect(wake).toMatchObject({ bedWindow: null, sleepMs: HOUR_MS })
    // The sleep began half an hour ago; its end is guessed one hour after that, and the question
    // comes four hours after it.
    expect(ask.sleep).toEqual({ at: at(-3.5), guess: at(-0.5) })
  })

  it('asks about a walk that goes on, by the walks before it', async () => {
    const walk = (hoursAgo: number, hours?: number) => ({
      ...{ kind: 'walk', at: at(hoursAgo) },
      durationMs: hours === undefined ? null : hours * HOUR_MS,
    })
    // The walk that began an hour ago and has no length is the one asked about; the others are its
    // past.
    const askedAfter = async (...walks: object[]) => {
      const { ask } = await read(diaryOf({ marks: [walk(1), ...walks] }))
      return ask.walk && [ask.walk.at, ask.walk.guess]
    }
    const two = [walk(days(1), 1), walk(days(2), 2)]
    // The walk of 15 days ago is too old and the one of six hours too long, which leaves two,
    // fewer than the three needed. So the fixed values hold: ask three hours after the start,
    // guess one hour.
    expect(await askedAfter(...two, walk(days(15), 2), walk(days(3), 6))).toEqual([at(-2), at(0)])
    // With lengths of 1, 2 and 3 hours the question comes after 1.5 × 3 = 4.5 hours, and the guess
    // is the middle one, 2 hours.
    expect(await askedAfter(...two, walk(days(3), 3))).toEqual([at(-3.5), at(-1)])
    // A newer walk that has ended hides the older open one.
    expect(await askedAfter(walk(0.5, 0.2))).toBeNull()
  })

  it('tells what is worn and what runs', async () => {
    // The newer helmet mark has a length, so the older one no longer counts as open. The activity
    // began seven hours ago, beyond the six that a timer may run. The short tummy mark named air
    // is newer but doesn't count for the last tummy time.
    const marks = [
      { kind: 'wear', name: 'patch', at: at(2), durationMs: null },
      { kind: 'wear', name: 'helmet', at: at(5), durationMs: null },
      { kind: 'wear', name: 'helmet', at: at(4), durationMs: HOUR_MS },
      { kind: 'tummy', at: at(1) },
      { kind: 'activity', name: 'gym', at: at(7) },
      { kind: 'tummy', name: 'air', at: at(0.5), durationMs: 60_000 },
    ]
    const worn = (until: string | null) => ({ wear: [{ item: 'patch', until }] })
    expect(await read(diaryOf({ marks }, worn(null)))).toMatchObject({
      wear: [{ id: 'marks0', at: at(2), item: 'patch' }],
      runs: [{ id: 'marks3', kind: 'tummy', name: null }],
      lastAt: { tummy: at(1) },
    })
    // The patch came off an hour ago, so its open mark is not shown.
    expect(await read(diaryOf({ marks }, worn(at(1))))).toMatchObject({ wear: [] })
  })

  it('tells how the child grows, and who sees it next', async () => {
    const weight = (daysAgo: number, grams: number | null) => ({
      grams,
      heightMm: null,
      at: at(days(daysAgo)),
    })
    const grown = async (...weights: object[]) => (await read(diaryOf({ weights }))).weightGain
    // Six days are too short a time to tell a gain.
    expect(await grown(weight(0, 4_100), weight(6, 4_000))).toBeNull()
    // The weight of 1 g would give a wild gain if the oldest were taken instead of the closest
    // that is old enough.
    expect(await grown(weight(0, 4_100), weight(6, 4_000), weight(8, 3_900), weight(9, 1))).toEqual({
      ...{ grams: 200, days: 8 },
    })

    // At 15:00 the noon of this day has passed, so the shot is out. The second visit would come
    // sooner than the first, but it isn't planned.
    const shot = { name: 'MMR', at: '2026-03-08', planned: true }
    const visits = [
      { whom: 'Dr. Lee', at: at(-1), planned: true },
      { whom: 'Dr. May', at: at(-0.5) },
    ]
    const next = async () => (await read(diaryOf({ vaccinations: [shot], visits }))).nextCare
    expect(await next()).toEqual({ kind: 'visit', at: at(-1), label: 'Dr. Lee' })
    // One minute before noon the shot still counts, and it comes before the visit at 16:00.
    vi.setSystemTime(Date.parse('2026-03-08T11:59:00Z'))
    expect(await next()).toEqual({ kind: 'shot', at: '2026-03-08T12:00:00.000Z', label: 'MMR' })
  })

  it('celebrates what a child has reached', async () => {
    // The newest sleep took eight hours, yet the best is told as six, that of the sleep before.
    // For the first solid food the older pear among the portions wins over the entry in solids,
    // and the even older water is passed over.
    const diary = diaryOf({
      sleeps: [sleep(10, 2), sleep(40, 34), sleep(days(9), days(9) - 1)],
      solids: [{ food: 'Pear', at: at(days(3)) }],
      portions: [
        { food: 'Pear', at: at(days(4)) },
        { food: 'Water', foodKey: 'water', at: at(days(5)) },
      ],
    })
    const skills = ['rolls', 'sits-up', 'own:sings', 'waves', 'claps', 'coos', 'reaches', 'laughs']
    // Two skills share each day, from the 1st to the 4th of March.
    const milestones = skills.map((skill, index) => ({ skill, date: `2026-03-0${(index >> 1) + 1}` }))
    // The second tooth has no date of its own, so only one is counted.
    const teeth = [
      { tooth: 71, date: '2026-03-01' },
      { tooth: 81, date: null, since: '2026-03-02' },
    ]
    const meta = new Map<string, unknown>([
      ['teeth:mira', teeth],
      ['milestones:mira', [...milestones, { skill: 'shy', date: '2026-03-07', undated: true }]],
    ])
    await diary.keep({ rows: new Map(), meta })
    const { scene } = await read(diary)
    expect(scene).toMatchObject({
      ...{ teeth: 1, lastTooth: '2026-03-01', firstSolidAt: at(days(4)), lastBathAt: null },
      bestSleepMs: 6 * HOUR_MS,
    })
    // Five skills are told, those of the newest day first. The undated one is missing although its
    // date is the latest.
    expect(scene.skills.map(({ skill }: { skill: string }) => skill)).toEqual([
      ...['reaches', 'laughs', 'coos', 'claps', 'waves'],
    ])
  })
})

describe('statistics', () => {
  it('add up a time, which begins with the first entry', async () => {
    // Without entries the time counts as one day rather than 3000 or zero.
    expect(await read(diaryOf({}), 'stats', { from: at(days(3_000)) })).toMatchObject({
      ...{ days: 1, logged: 0, sleepMs: 0, weight: null },
      feedings: { count: 0, ml: 0 },
    })
    // The portions of 5 and 5.2 hours ago count as one meal, the one of 9 hours ago as another,
    // and the water as none. With the three newer milk feedings that makes five.
    const portion = (hoursAgo: number, more = {}) => ({ food: 'Pear', grams: 10, at: at(hoursAgo), ...more })
    const diary = diaryOf({
      feedings: [
        bottle(0, { auto: true, waterMl: 20 }),
        bottle(days(4), { amountMl: '50' }),
        { kind: 'breast', at: at(days(2)), durationMs: HOUR_MS },
        bottle(days(2_300)),
      ],
      portions: [portion(5), portion(5.2), portion(9), portion(3, { foodKey: 'water' })],
      diapers: [
        { kind: 'dirty', color: 'green', at: at(1) },
        { kind: 'wet', color: 'green', at: at(1), bare: true, potty: true },
      ],
      sleeps: [sleep(2), sleep(days(4) + 1, days(4) - 1)],
      weights: [
        { grams: 4_000, at: at(days(3)) },
        { grams: 4_200, at: at(0) },
      ],
    })
    // The first entry within reach is the sleep that began four days and one hour ago; the bottle
    // of 2300 days ago does not stretch the time.
    expect(await read(diary, 'stats')).toMatchObject({ days: 4 + 1 / 24, feedings: { count: 5 } })
    // The long sleep is cut at the start of the time to one hour, and the running one adds two.
    // The amount written as text adds no millilitres, though its bottle is counted. The bare potty
    // visit is no diaper, and only the dirty one gives a stool colour.
    expect(await read(diary, 'stats', { from: at(days(4)) })).toEqual({
      ...{ days: 4, logged: 2, sleepMs: 3 * HOUR_MS, weight: { deltaGrams: 200, days: 3 } },
      feedings: { count: 5, ml: 100, breastMs: HOUR_MS, auto: 1, autoMl: 100, waterMl: 20 },
      diapers: { count: 1, potty: 1, stool: { green: 1 } },
    })
  })
})
