/** Rows that a family brings from elsewhere: what can't be right is left out, and the rest comes in. */

import * as z from 'zod/mini'
import { diaryDayKey } from '../../core/platform/days'
import { isRecord, recordOf } from '../../core/platform/outside'
import { HOUR_MS, WEEK_MS } from '../../core/platform/spans'
import type { DiaryRow } from '../../core/storage/diary'
import { isTimeOfDay } from '../rules/calendar'
import { STOOL_COLORS, STOOL_TEXTURES } from '../rules/diapers'
import type { Feature } from '../rules/features'
import { MILK_KINDS } from '../rules/feedings'
import { TEMPERATURE_PLACES } from '../rules/health'
import { isIllnessRef } from '../rules/illnesses'
import { MOOD_CAUSES, MOODS } from '../rules/marks'
import { isFoodKey } from '../rules/meals'
import { instantOf } from '../rules/records'
import { SPIT_AMOUNTS, SPIT_TEXTURES, SYMPTOM_REFS } from '../rules/symptoms'
import { headTurns, MOST_TARE, tareItem } from '../schemas/entries'
import { list, storedId, text } from '../schemas/fields'
import {
  IMPORT_KINDS,
  lenientDay,
  lenientInt,
  lenientNote,
  lenientPhotoId,
  lenientRowBase,
  lenientSixHoursMs,
  lenientTime,
} from '../schemas/imports'
import { babiesOf, localSpace, localUser } from './baby'
import { newestFirst } from './lists'
import { jsonResponse, Refusal, registerHandler } from './router'
import { rowsOfBaby, signed } from './rows'

/** How far a clock may be ahead of this phone's. */
const CLOCKS_DIFFER_MS = 120_000
const TWO_HOURS_MS = 7_200_000
/**
 * An open sleep that began longer ago is not believed to be still going on.
 */
const LONGEST_SLEEP_MS = 14 * HOUR_MS

/**
 * A value outside the list becomes null instead of failing the whole import.
 */
const lenientEnum = <const Values extends readonly [string, ...string[]]>(...values: Values) =>
  z.catch(z.nullish(z.enum(values)), null)
/**
 * The same leniency for any schema: what doesn't fit becomes null.
 */
const lenient = <Schema extends z.core.$ZodType>(schema: Schema) => z.catch(z.nullish(schema), null)
/**
 * Missing means false, but a value that is no boolean fails the import.
 */
const flag = z._default(z.boolean(), false)

/** A key of one of our tables; what nobody here knows is left out. */
const reference = (isKnown: (key: string) => boolean) =>
  z.nullish(
    z.pipe(
      z.string().check(z.maxLength(40)),
      z.transform((key) => (isKnown(key) ? key : null)),
    ),
  )

/** A medicine that our catalogue lacks is still that medicine. */
const isMedicineKey = (key: string) => /^[a-z\d]+(?:-[a-z\d]+)*$/.test(key)
const isSymptomRef = (ref: string) => SYMPTOM_REFS.some((known) => known === ref)
const time = z.nullish(lenientTime)

/**
 * A shape's own fields come after the common ones and replace those of the same name. Keys that no
 * schema names are dropped.
 */
const row = <Shape extends z.core.$ZodShape>(shape: Shape) => z.object({ ...lenientRowBase, ...shape })

/** Each of them goes on while nobody has told how long it was. */
const TIMED_MARKS = ['tummy', 'activity', 'walk', 'wear']

/**
 * One schema for each kind, which `satisfies` enforces. Lenient fields lose a wrong value and keep
 * the row: 5,000 ml becomes null. The strict ones, such as a diaper's `kind` or a feeding's
 * `side`, fail the parse, and with it the whole import. The two pipes then settle what was left
 * open: a breast feeding without an end ends at its `at`, and a timed mark without a duration gets
 * 0, so that it doesn't count as running.
 */
const ROWS = {
  feedings: z.pipe(
    row({
      kind: z._default(z.enum(['bottle', 'breast']), 'bottle'),
      amountMl: lenientInt(1, 1_000),
      formulaWasteMl: lenientInt(0, 1_000),
      formulaStockId: lenient(storedId),
      milk: lenientEnum(...MILK_KINDS),
      via: lenientEnum('tube'),
      waterMl: lenientInt(1, 200),
      side: z.nullish(z.enum(['l', 'r', 'both'])),
      startedAt: time,
      endedAt: time,
      resumedAt: time,
      durationMs: lenientSixHoursMs,
      leftMs: lenientSixHoursMs,
      rightMs: lenientSixHoursMs,
      at: lenientTime,
      auto: lenient(z.literal(true)),
    }),
    // Nobody here can stop a timer that ran elsewhere.
    z.transform((feeding) =>
      feeding.kind === 'breast' && !feeding.endedAt
        ? { ...feeding, endedAt: feeding.at, resumedAt: null }
        : feeding,
    ),
  ),
  sleeps: row({
    startedAt: lenientTime,
    endedAt: time,
    kind: lenientEnum('night', 'day'),
    headSide: lenientEnum('left', 'right'),
    wokeBy: lenientEnum('cry'),
    headTurns: lenient(headTurns),
    nightWakes: lenientInt(0, 20),
  }),
  diapers: row({
    kind: z.enum(['wet', 'dirty', 'both']),
    potty: flag,
    bare: flag,
    at: lenientTime,
    color: lenientEnum(...STOOL_COLORS),
    texture: lenientEnum(...STOOL_TEXTURES),
  }),
  weights: row({
    grams: lenientInt(500, 30_000),
    heightMm: lenientInt(300, 1_500),
    headMm: lenientInt(250, 700),
    at: lenientTime,
    afterGrams: lenientInt(500, 30_000),
    tare: lenient(list(tareItem, MOST_TARE)),
  }),
  pumpings: row({
    leftMl: lenientInt(0, 500),
    rightMl: lenientInt(0, 500),
    totalMl: lenientInt(0, 1_000),
    durationMs: lenientInt(0, TWO_HOURS_MS),
    at: lenientTime,
  }),
  marks: z.pipe(
    row({
      kind: z.enum(['bath', 'tummy', 'mood', 'walk', 'exercise', 'wear', 'activity', 'meal']),
      durationMs: lenientInt(0, WEEK_MS),
      name: lenient(text(1, 44)),
      mood: lenientEnum(...MOODS),
      cause: lenientEnum(...MOOD_CAUSES),
      at: lenientTime,
    }),
    z.transform((mark) =>
      TIMED_MARKS.includes(mark.kind) ? { ...mark, durationMs: mark.durationMs ?? 0 } : mark,
    ),
  ),
  health: row({
    kind: z.enum(['temp', 'med', 'symptom']),
    tempTenths: lenientInt(340, 420),
    place: lenientEnum(...TEMPERATURE_PLACES),
    medName: lenientNote,
    doseText: lenientNote,
    symptom: lenientNote,
    everyHours: lenientInt(1, 48),
    untilAt: time,
    at: lenientTime,
    medRef: reference(isMedicineKey),
    illRef: reference(isIllnessRef),
    symptomRef: reference(isSymptomRef),
    spitAmount: lenientEnum(...SPIT_AMOUNTS),
    spitTexture: lenientEnum(...SPIT_TEXTURES),
    slot: lenient(z.string().check(z.refine(isTimeOfDay))),
  }),
  solids: row({
    food: z.string().check(z.maxLength(200)),
    at: lenientTime,
    reactionAt: time,
    reactionText: lenientNote,
    foodPhotoId: lenientPhotoId,
    okAt: time,
    taste: lenientEnum('like', 'dislike'),
    earlier: flag,
    foodKey: reference(isFoodKey),
  }),
  vaccinations: row({
    name: z.string().check(z.maxLength(200)),
    planKey: z.nullish(z.string().check(z.maxLength(100))),
    at: lenientDay,
    planned: flag,
    series: lenientNote,
    reaction: lenientNote,
  }),
  visits: row({
    at: lenientTime,
    whom: lenientNote,
    planned: flag,
    timed: z.nullish(z.literal(true)),
  }),
} as const satisfies Record<(typeof IMPORT_KINDS)[number], z.core.$ZodType>

type Imported = { id: string; [field: string]: unknown }

/** The rows of one kind, as they are stored; what lies ahead is left out, unless it is planned. */
function rowsIn(kind: (typeof IMPORT_KINDS)[number], sent: unknown, now: number): Imported[] {
  // A kind that wasn't sent is an empty list. One row that doesn't parse throws, and nothing of
  // the import is stored.
  const rows: Imported[] = z.parse(z.array(ROWS[kind]), sent ?? [])
  // At 10:00 the limit is 10:02: a feeding at 10:03 is left out. Days are plain text and are
  // compared with the day of that limit, so a vaccination of today stays and one of tomorrow goes.
  // This has to happen before times are turned into text below, as `isAhead` knows them by their
  // being a `Date`.
  const latest = new Date(now + CLOCKS_DIFFER_MS)
  // A vaccination has a day, and no time.
  const isAhead = (value: unknown) =>
    value instanceof Date ? value > latest : typeof value === 'string' && value > diaryDayKey(latest)
  return rows
    .filter(({ at, startedAt, endedAt, planned }) => planned || ![at, startedAt, endedAt].some(isAhead))
    .map(({ id, ...fields }) => ({
      id,
      ...Object.fromEntries(
        Object.entries(fields).map(([key, value]) => [
          key,
          value instanceof Date ? value.toISOString() : value,
        ]),
      ),
    }))
}

/** Without the sleeps that nobody has ended, but for the child's last one: it may still be asleep. */
function sleepsWithEnd(imported: readonly Imported[], known: readonly DiaryRow[], now: number): Imported[] {
  // Stored and imported sleeps are ranked together. If the newest is a stored one, no imported
  // sleep can be `last`, and all the open ones are left out.
  const [last] = newestFirst([...known, ...imported], 'startedAt')
  const isAsleep =
    instantOf(last?.startedAt) > now - LONGEST_SLEEP_MS && known.every(({ endedAt }) => endedAt)
  // An open sleep stays if it is the newest, began within 14 hours and no stored sleep is open, so
  // an import adds one open sleep at most. Compared by identity: `last` has to be the very object
  // from `imported`.
  return imported.filter((sleep) => sleep.endedAt || (isAsleep && sleep === last))
}

type Rows = ReadonlyMap<string, readonly Imported[]>

/** What the family evidently writes down, and needs to see. */
export function importFeatureFlags(rows: Rows): Partial<Record<Feature, true>> {
  // Without a condition, one row of the kind is enough; a kind that is missing counts as unused.
  const has = (kind: string, isOne: (row: Imported) => boolean = () => true) => !!rows.get(kind)?.some(isOne)
  const isMark = (kind: string) => has('marks', (mark) => mark.kind === kind)
  const used: Partial<Record<Feature, boolean>> = {
    breastfeeding: has('feedings', ({ kind }) => kind === 'breast'),
    tubeFeed: has('feedings', ({ via }) => via === 'tube'),
    diaper: has('diapers'),
    weight: has('weights'),
    pumping: has('pumpings'),
    health: has('health'),
    solids: has('solids'),
    bath: isMark('bath'),
    tummy: isMark('tummy'),
    walk: isMark('walk'),
    mood: isMark('mood'),
    vaccines: has('vaccinations') || has('visits'),
  }
  // Only what is true is kept. Spread over the stored features, the result can switch some on but
  // none off.
  return Object.fromEntries(Object.entries(used).filter(([, isUsed]) => isUsed))
}

// Parses and checks everything before the first `put`, so a bad row in the last list or an unknown
// child leaves the diary as it was. After that it stores the rows that are new, and then the
// features they show.
registerHandler('POST', 'import/rows', async ({ body, diary, now }) => {
  const { babyId, rows: sent } = isRecord(body) ? body : {}
  const lists = recordOf(sent)
  const rows = new Map(IMPORT_KINDS.map((kind) => [kind, rowsIn(kind, lists[kind], now)]))
  const baby = (await babiesOf(diary)).find(({ id }) => id === babyId)
  if (!baby) throw new Refusal(400, 'err.invalid')
  const user = await localUser(diary)
  const space = await localSpace(diary)
  if (!user || !space) throw new Refusal(500, 'err.server')

  // Needs the child's stored sleeps, so it waits until the child is known, and it must come before
  // the loop that stores what is in the map.
  rows.set('sleeps', sleepsWithEnd(rows.get('sleeps') ?? [], await rowsOfBaby(diary, 'sleeps', baby), now))

  let count = 0
  for (const [kind, imported] of rows) {
    // Ids are looked up among the rows of all children, as `put` would otherwise replace a
    // sibling's row with the same id.
    const known = new Set((await diary.all(kind)).map(({ id }) => id))
    for (const one of imported) {
      if (known.has(one.id)) continue
      // Makes a second row with this id in the same import count as known, too.
      known.add(one.id)
      // The child and the signature come last and override what the row brought along.
      diary.put(kind, { ...one, babyId: baby.id, ...signed(user, now) })
      count += 1
    }
  }
  // The flags come from the whole import, including rows that were skipped as known, so bringing
  // the same rows again can switch a feature back on.
  diary.setMeta('space', { ...space, features: { ...recordOf(space.features), ...importFeatureFlags(rows) } })
  // Counts the rows that were new: the same import sent twice answers 0 the second time.
  return jsonResponse({ rows: count }, 201)
})
