/** What a family plans for a child: its bottles, medicines, meals and formulas. */

import * as z from 'zod/mini'
import { MILK_KINDS } from '../rules/feedings'
import { FORMULA_REASONS, FORMULA_VERDICTS, SWITCH_DAYS } from '../rules/formulaSwitch'
import { DOSE_INTERVALS, DOSE_ROUTES, DOSE_UNITS, DOSE_WITH_FOOD } from '../rules/medicinePlans'
import { byText } from '../rules/records'
import { isZone } from '../rules/zoneTime'
import { dailyTimes, timeOfDay } from './dailyTimes'
import { INVALID, list, storedId, text, whole } from './fields'

const MOST_ITEMS = 30
const MOST_GOOD_DAYS = 400

const day = z.iso.date()
/**
 * A list that can't be empty; list alone would accept [].
 */
const someOf = <Item extends z.core.$ZodType>(item: Item, max: number) =>
  list(item, max).check(z.minLength(1))

// ---- Bottles ----

type Slot = { t: string; ml: number }

/** In the order of the day. Of two at one time, the first stays. */
const slots = z.pipe(
  someOf(z.object({ t: timeOfDay, ml: whole(10, 500) }), 12),
  z.transform((sent: Slot[]) =>
    sent
      .filter(({ t }, index) => sent.findIndex((other) => other.t === t) === index)
      .sort((a, b) => byText(a.t, b.t)),
  ),
)

/**
 * The milk has to be sent, if only as null, while via may be left out. The slots come out sorted
 * and without repeated times, whatever order they were sent in.
 */
export const feedPlan = z.object({
  slots,
  milk: z.nullable(z.enum(MILK_KINDS)),
  via: z.optional(z.nullable(z.literal('tube'))),
  tz: z.string().check(z.minLength(1), z.maxLength(64), z.refine(isZone, { error: INVALID })),
})

// ---- Medicines ----

const dose = text(0, 80)

/**
 * The kind decides which other fields are needed. An interval in days starts at 2, as every day is
 * 'daily', and a week needs one day at least.
 */
const schedule = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('daily') }),
  z.object({ kind: z.literal('hours'), every: z.literal(DOSE_INTERVALS), first: timeOfDay }),
  z.object({ kind: z.literal('days'), every: whole(2, 14) }),
  z.object({ kind: z.literal('week'), days: someOf(whole(1, 7), 7) }),
  z.object({ kind: z.literal('prn'), max: z.nullable(whole(1, 12)) }),
])

/**
 * A medicine that is 'daily', 'days' or 'week', or has no schedule, needs at least one time; an
 * empty list counts as none. The keys of doses must be times of day too.
 */
const medicine = z
  .object({
    name: text(1, 80),
    dose: z.nullish(dose),
    times: z.optional(list(timeOfDay, 12)),
    spec: z.nullish(
      z.object({
        n: z.nullable(z.number().check(z.positive(), z.maximum(999))),
        unit: z.nullable(z.enum(DOSE_UNITS)),
        route: z.nullable(z.enum(DOSE_ROUTES)),
        food: z.nullable(z.enum(DOSE_WITH_FOOD)),
      }),
    ),
    doses: z.optional(z.record(timeOfDay, dose)),
    sched: z.optional(schedule),
    from: z.optional(day),
    until: z.nullish(day),
    ended: z.nullish(day),
  })
  .check(
    // When it is needed, or counted in hours, nobody has to name times.
    z.refine(({ times, sched }) => times?.length || sched?.kind === 'prn' || sched?.kind === 'hours', {
      error: INVALID,
    }),
  )

export const medicinePlan = z.object({ items: someOf(medicine, MOST_ITEMS) })

/**
 * The rules of dailyTimes apply: one to eight meals, sorted by time, one for each name.
 */
export const mealPlan = z.object({ items: dailyTimes })

// ---- Formulas ----

const unique = <Value>(values: Value[]) => [...new Set(values)]

type Switch = { from: string; to: string | null; sw: keyof typeof SWITCH_DAYS | null; days: number }

/**
 * Days written as YYYY-MM-DD sort as text in the order of the calendar, so they are compared
 * without parsing.
 */
function isSwitchSound({ from, to, sw, days }: Switch): boolean {
  // Where no way of switching is chosen, the limits of 'now' hold.
  const { min, max } = sw ? SWITCH_DAYS[sw] : SWITCH_DAYS.now
  // An open end passes, and so does an end on the first day. Both limits of days are inclusive.
  return (!to || to >= from) && days >= min && days <= max
}

/**
 * The range of 0 to 28 days is the outer one; isSwitchSound then narrows it by sw. Reasons and
 * good days lose their repeats, and the days are sorted: the 3rd, the 1st and the 3rd become the
 * 1st and the 3rd. The longest length is checked before that, with repeats counted.
 */
export const plannedFormula = z
  .object({
    id: storedId,
    stockId: z.optional(storedId),
    name: text(1, 60),
    from: day,
    to: z.nullable(day),
    sw: z.nullable(z.enum(['now', 'half', 'gradual', 'doctor'])),
    days: whole(0, 28),
    verdict: z.nullable(z.enum(FORMULA_VERDICTS)),
    reasons: z.pipe(list(z.enum(FORMULA_REASONS), FORMULA_REASONS.length), z.transform(unique)),
    ok: z.pipe(
      list(day, MOST_GOOD_DAYS),
      z.transform((days: string[]) => unique(days).sort()),
    ),
  })
  .check(z.refine(isSwitchSound, { error: INVALID }))

/**
 * Two items with one id refuse the whole plan; neither is dropped quietly.
 */
export const formulaPlan = z.object({
  items: someOf(plannedFormula, MOST_ITEMS).check(
    z.refine((items) => unique(items.map(({ id }) => id)).length === items.length, { error: INVALID }),
  ),
})
