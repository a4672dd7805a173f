/** What a request may write down about a day: feedings, sleeps, diapers and the like. */

import * as z from 'zod/mini'
import { DAY_MS, HOUR_MS } from '../../core/platform/spans'
import { STOOL_COLORS, STOOL_TEXTURES } from '../rules/diapers'
import { MILK_KINDS } from '../rules/feedings'
import { isFoodKey, SPOONS } from '../rules/meals'
import { CLOCKS_DIFFER_MS } from '../rules/records'
import { isTareKey, TARE_GRAMS_MAX } from '../rules/sizes'
import { INVALID, list, storedId, text, time, whole } from './fields'

const EARLIEST = Date.parse('2000-01-01T00:00:00Z')
const ENTERED_AHEAD_MS = 6 * HOUR_MS

const FUTURE = 'err.future'
const NOTHING_TO_EDIT = 'err.nothingToEdit'
const NOTHING_TO_SAVE = 'err.nothingToSave'

// ---- Times ----

const isAhead = (moment: string, byMs: number) => Date.parse(moment) > Date.now() + byMs

/**
 * The first check aborts, so a moment before 2000 answers INVALID alone. The limit ahead is
 * inclusive: a moment exactly aheadMs from now still passes.
 */
const timeUpTo = (aheadMs: number) =>
  time.check(
    z.refine((moment) => Date.parse(moment) >= EARLIEST, { error: INVALID, abort: true }),
    z.refine((moment) => !isAhead(moment, aheadMs), FUTURE),
  )

/** Nothing is written down before it has happened: a time ahead becomes now. */
const notAhead = z.transform((moment: string) => (isAhead(moment, 0) ? new Date().toISOString() : moment))

/**
 * For edits and for starts that are already known: only a small difference between two clocks is
 * forgiven, and what is ahead within it becomes now.
 */
export const recentTime = z.pipe(timeUpTo(CLOCKS_DIFFER_MS), notAhead)
/**
 * For new entries, with a wider window. At 12:00 a time of 17:00 is accepted and becomes 12:00,
 * while 19:00 answers FUTURE.
 */
export const createTime = z.pipe(timeUpTo(ENTERED_AHEAD_MS), notAhead)
/**
 * Leaves a time ahead as it is. Were start and end each turned into now, the sleep would lose its
 * length; notAheadAsWhole moves the two together instead.
 */
const sleepTime = timeUpTo(ENTERED_AHEAD_MS)

// ---- Fields ----

const note = z.nullish(text(0, 500))
const photoId = z.nullish(storedId)
const remarks = { note, photoId }

/**
 * Zero counts as given; only null and undefined don't.
 */
const isGiven = (value: unknown) => value !== undefined && value !== null

/** An edit has to say something. */
const edits = <Shape extends z.core.$ZodShape>(shape: Shape) =>
  z.object(shape).check(
    z.refine((fields) => Object.values(fields).some((value) => value !== undefined), {
      error: NOTHING_TO_EDIT,
      abort: true,
    }),
  )

const milk = z.enum(MILK_KINDS)
const side = z.enum(['l', 'r', 'both'])
const breastMs = whole(1_000, 6 * HOUR_MS)
/**
 * One side alone may be 0, unlike breastMs, because areSidesSound puts the least length on the
 * sum.
 */
const sideMs = whole(0, 6 * HOUR_MS)

type Sides = { leftMs?: number | null; rightMs?: number | null; durationMs?: number }

/** Both sides are told, or none; together they last a second at least. */
function areSidesSound({ leftMs, rightMs }: Sides): boolean {
  // 400 and 600 pass, 0 and 0 don't.
  if (typeof leftMs === 'number' && typeof rightMs === 'number') return leftMs + rightMs >= 1_000
  // At most one side is a number here, so equality means that both are undefined or both are null.
  // A number beside a missing side fails, and so does null beside undefined.
  return leftMs === rightMs
}

/**
 * The sum wins over a durationMs that was sent: 300 000 left and 240 000 right give 540 000.
 * Without both sides the fields go through untouched. It has to run after areSidesSound, which
 * vouches for the sum.
 */
const withSides = <Fields extends Sides>(fields: Fields): Fields => {
  const { leftMs, rightMs } = fields
  const isTold = typeof leftMs === 'number' && typeof rightMs === 'number'
  return isTold ? { ...fields, durationMs: leftMs + rightMs } : fields
}

// ---- Feedings ----

export const newBottle = z
  .object({
    id: storedId,
    amountMl: z.optional(whole(1, 1_000)),
    milk: z.optional(milk),
    formulaWasteMl: z.optional(whole(0, 1_000)),
    formulaStockId: z.optional(storedId),
    via: z.optional(z.literal('tube')),
    waterMl: z.optional(whole(1, 200)),
    startedAt: z.optional(recentTime),
    at: createTime,
    ...remarks,
  })
  .check(
    z.refine(({ startedAt, at }) => {
      // Both times have been through notAhead by now: at noon, a bottle from 11:00 to 14:00 counts
      // as one hour. Without a start the length is 1, which always passes the next line.
      const length = startedAt ? Date.parse(at) - Date.parse(startedAt) : 1
      return length > 0 && length <= DAY_MS
    }, INVALID),
  )

/**
 * An edit without a single field stops at NOTHING_TO_EDIT, before the sides are looked at. Null
 * counts as something said, so a note of null is an edit. The amount, the side and the time can be
 * replaced but not set to null.
 */
export const feedingEdit = z.pipe(
  edits({
    amountMl: z.optional(whole(1, 1_000)),
    durationMs: z.optional(breastMs),
    side: z.optional(side),
    milk: z.nullish(milk),
    formulaWasteMl: z.nullish(whole(0, 1_000)),
    formulaStockId: z.nullish(storedId),
    via: z.nullish(z.literal('tube')),
    waterMl: z.nullish(whole(1, 200)),
    startedAt: z.nullish(recentTime),
    leftMs: z.nullish(sideMs),
    rightMs: z.nullish(sideMs),
    at: z.optional(recentTime),
    ...remarks,
  }).check(z.refine(areSidesSound, NOTHING_TO_SAVE)),
  z.transform(withSides),
)

export const breastStart = z.object({ id: storedId, side, startedAt: createTime })

/** A breast feeding that is entered when it is over. */
export const breastLog = z.pipe(
  z
    .object({
      id: storedId,
      side: z.optional(side),
      at: createTime,
      durationMs: z.optional(breastMs),
      leftMs: z.optional(sideMs),
      rightMs: z.optional(sideMs),
    })
    .check(z.refine(areSidesSound, NOTHING_TO_SAVE)),
  z.transform(withSides),
)

/**
 * A switch names one breast, so 'both', which a start may have, is refused here.
 */
export const breastAction = z.object({
  action: z.enum(['pause', 'resume', 'finish', 'reopen', 'switch']),
  at: z.optional(createTime),
  side: z.optional(z.enum(['l', 'r'])),
})

// ---- Weights ----

const measure = (min: number, tooSmall: string, max: number, tooLarge: string) =>
  z.nullish(z.int().check(z.minimum(min, tooSmall), z.maximum(max, tooLarge)))

/**
 * A plain number is read first so that a fraction gets its own message. That check aborts: 499.5
 * answers err.weightInt and not err.weightMin as well. Both limits are inclusive.
 */
const grams = z.nullish(
  z
    .number()
    .check(
      z.refine(Number.isInteger, { error: 'err.weightInt', abort: true }),
      z.minimum(500, 'err.weightMin'),
      z.maximum(30_000, 'err.weightMax'),
    ),
)

/** Held by a grown-up who stands on the scale, and weighs nothing here. */
const ADULT = 'adult'

/**
 * Zero grams and the key of a grown-up imply each other. A grown-up with 70 grams is refused, and
 * so is any other item with 0.
 */
export const tareItem = z
  .object({
    key: z.string().check(
      z.maxLength(60),
      z.refine((key) => key === ADULT || isTareKey(key)),
    ),
    grams: whole(0, TARE_GRAMS_MAX),
    name: z.nullish(text(1, 30)),
  })
  .check(z.refine(({ key, grams }) => (key === ADULT) === (grams === 0), INVALID))

/** Everything we know of, the family's own things, and a grown-up. */
export const MOST_TARE = 44

const weight = {
  grams,
  heightMm: measure(300, 'err.heightMin', 1_500, 'err.heightMax'),
  headMm: measure(250, 'err.headMin', 700, 'err.headMax'),
  afterGrams: grams,
  tare: z.nullish(list(tareItem, MOST_TARE)),
}

/**
 * One of the three measures must be a number. Null and absent are alike here, and afterGrams or
 * tare alone doesn't make a weight.
 */
export const newWeight = z
  .object({ id: storedId, ...weight, at: createTime })
  .check(z.refine(({ grams, heightMm, headMm }) => [grams, heightMm, headMm].some(isGiven), NOTHING_TO_SAVE))

/**
 * Looser than newWeight, since an absent measure just isn't part of the edit. Only when all three
 * are sent as null is it refused; a heightMm of null by itself passes.
 */
export const weightEdit = edits({ ...weight, at: z.optional(recentTime), ...remarks }).check(
  z.refine(
    ({ grams, heightMm, headMm }) => [grams, heightMm, headMm].some((value) => value !== null),
    NOTHING_TO_SAVE,
  ),
)

// ---- Diapers, pumped milk, solid food ----

const diaperKind = z.enum(['wet', 'dirty', 'both'])
const diaper = {
  potty: z.optional(z.boolean()),
  bare: z.optional(z.boolean()),
  color: z.nullish(z.enum(STOOL_COLORS)),
  texture: z.nullish(z.enum(STOOL_TEXTURES)),
  ...remarks,
}

/**
 * A wet diaper has no stool to describe, so its color and texture are dropped even when they were
 * sent.
 */
export const newDiaper = z.pipe(
  z.object({ id: storedId, kind: diaperKind, at: createTime, ...diaper }),
  z.transform((entry) => {
    // The two keys are taken out altogether, not set to null.
    const { color: _, texture: __, ...wet } = entry
    return entry.kind === 'wet' ? wet : entry
  }),
)

export const diaperEdit = edits({ kind: z.optional(diaperKind), at: z.optional(recentTime), ...diaper })

const pumping = {
  leftMl: z.nullish(whole(0, 500)),
  rightMl: z.nullish(whole(0, 500)),
  totalMl: z.nullish(whole(0, 1_000)),
  durationMs: z.nullish(whole(1_000, 2 * HOUR_MS)),
}

/**
 * The amounts are added only to see whether there is any milk: 0 left and 60 right pass, three
 * zeros don't. The total isn't compared with the sides.
 */
export const newPumping = z
  .object({ id: storedId, ...pumping, at: createTime })
  .check(
    z.refine(
      ({ leftMl, rightMl, totalMl }) => (leftMl ?? 0) + (rightMl ?? 0) + (totalMl ?? 0) > 0,
      NOTHING_TO_SAVE,
    ),
  )

export const pumpingEdit = edits({ ...pumping, at: z.optional(recentTime), ...remarks })

/** A food that this app doesn't know keeps its name alone. */
const foodKey = z.nullish(
  z.pipe(
    z.string().check(z.maxLength(40)),
    z.transform((key) => (isFoodKey(key) ? key : null)),
  ),
)

const food = text(1, 200)
const halfSpoons = whole(1, 40)
const spoon = z.enum(SPOONS)
/**
 * Shared by a new portion and its edit. All three accept null, and an unknown foodKey becomes null
 * without refusing the portion.
 */
const portion = { foodKey, grams: z.nullish(whole(1, 500)), mealId: z.nullish(storedId) }

export const newPortion = z.object({ id: storedId, food, halfSpoons, spoon, ...portion, at: createTime })

export const portionEdit = edits({
  food: z.optional(food),
  halfSpoons: z.optional(halfSpoons),
  spoon: z.optional(spoon),
  ...portion,
  at: z.optional(recentTime),
  note,
})

// ---- Sleeps ----

type SleepTimes = { startedAt?: string; endedAt?: string | null }

/** A sleep entered ahead of time moves back as a whole: it can't end after now. */
function notAheadAsWhole<Fields extends SleepTimes>(fields: Fields): Fields {
  const { startedAt, endedAt } = fields
  // A missing or null moment is left out, so it can't pass for a time.
  const times = [startedAt, endedAt].flatMap((moment) => (moment ? [Date.parse(moment)] : []))
  // The later moment decides. With no moments Math.max gives -Infinity, and the lead is below
  // zero.
  const lead = Math.max(...times) - Date.now()
  // Written as a negation so that NaN also leaves the fields alone.
  if (!(lead > 0)) return fields
  // At 12:00 a sleep from 12:30 to 14:00 has a lead of two hours and becomes 10:30 to 12:00, as
  // long as before.
  const earlier = (moment: string) => new Date(Date.parse(moment) - lead).toISOString()
  // Only moments that were sent are rewritten; an endedAt of null stays null, and an absent one
  // stays absent.
  return {
    ...fields,
    ...(startedAt && { startedAt: earlier(startedAt) }),
    ...(endedAt && { endedAt: earlier(endedAt) }),
  }
}

const sleepKind = z.nullish(z.enum(['night', 'day']))
const headSide = z.nullish(z.enum(['left', 'right']))
const cry = z.optional(z.literal(true))

/**
 * The order is checked before the shift, which moves both ends equally and can't change it. An end
 * equal to its start is refused, and the error is put on endedAt.
 */
export const newSleep = z.pipe(
  z
    .object({
      id: storedId,
      startedAt: sleepTime,
      endedAt: z.optional(sleepTime),
      kind: sleepKind,
      headSide,
      cry,
    })
    .check(
      z.refine(({ startedAt, endedAt }) => !endedAt || Date.parse(endedAt) > Date.parse(startedAt), {
        error: 'err.sleepOrder',
        path: ['endedAt'],
      }),
    ),
  z.transform(notAheadAsWhole),
)

/** To which side the baby's head was turned in its sleep. */
export const headTurns = list(z.object({ at: time, side: z.enum(['left', 'right']) }), 48)

/**
 * Without wake, a moment may be ahead by no more than clocks differ. With wake that check is
 * passed over, and only the six hours of sleepTime hold. Either way the transform then moves what
 * is ahead back to now.
 */
export const sleepEdit = z.pipe(
  edits({
    startedAt: z.optional(sleepTime),
    /** Null lets the baby sleep on. */
    endedAt: z.nullish(sleepTime),
    /** A parent has just tapped that the baby woke up. */
    wake: z.optional(z.literal(true)),
    kind: sleepKind,
    headSide,
    headTurns: z.nullish(headTurns),
    nightWakes: z.nullish(whole(0, 20)),
    cry,
    ...remarks,
  }).check(
    z.refine(
      ({ wake, startedAt, endedAt }) =>
        wake || ![startedAt, endedAt].some((moment) => moment && isAhead(moment, CLOCKS_DIFFER_MS)),
      FUTURE,
    ),
  ),
  z.transform(notAheadAsWhole),
)
