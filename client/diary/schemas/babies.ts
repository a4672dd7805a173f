/** What a request may say about a child. */

import * as z from 'zod/mini'
import { DAY_MS } from '../../core/platform/spans'
import { PRETERM_WEEKS_RANGE } from '../rules/ages'
import { FEED_OWN_MINUTES } from '../rules/feedings'
import { CLOTHES_SIZE_MM, SIZE_OFFSET_RANGE } from '../rules/sizes'
import { OWN_WAKE_RANGE } from '../rules/sleepModels'
import { WEAR_FORMS } from '../rules/wear'
import { FOOD_REGIONS } from '../tables/foods'
import { OUTFIT_ALT_GROUPS, OUTFIT_ALTERNATIVES, OUTFIT_HIDEABLE } from '../tables/garments'
import { VACCINE_SCHEDULES } from '../tables/vaccinations'
import { timesADay } from './dailyTimes'
import { INVALID, list, storedId, text, time, whole } from './fields'
import { FORMULA_MARKETS } from './formulas'
import { photoBooks } from './photoBook'

/** It may be tomorrow already where the child is born. */
const birthDate = z.iso
  .date()
  .check(z.refine((day) => Date.parse(day) <= Date.now() + DAY_MS, 'err.birthFuture'))

/**
 * Names that differ only in case count as the same: 'Hat' and 'hat' make a set of one against a
 * length of two, and fail. An empty list passes.
 */
const areUnique = (names: string[]) => new Set(names.map((name) => name.toLowerCase())).size === names.length

const { min, max } = CLOTHES_SIZE_MM
/**
 * In alt each choice is an index into the first option list of its group. A group left out counts
 * as 0, and a list of three options takes 0 to 2. The least size and the time it was set go
 * together: one without the other is refused.
 */
const outfit = z
  .object({
    alt: z.optional(
      z
        .partialRecord(z.enum(OUTFIT_ALT_GROUPS), z.int().check(z.minimum(0)))
        .check(
          z.refine(
            (choices) =>
              OUTFIT_ALT_GROUPS.every(
                (group) => (choices[group] ?? 0) < (OUTFIT_ALTERNATIVES[group].options[0]?.length ?? 0),
              ),
            INVALID,
          ),
        ),
    ),
    hide: z.optional(z.array(z.enum(OUTFIT_HIDEABLE)).check(z.refine(areUnique, INVALID))),
    sizeOffset: z.optional(whole(SIZE_OFFSET_RANGE.min, SIZE_OFFSET_RANGE.max)),
    sizeMinMm: z.optional(whole(min, max)),
    sizeMinAt: z.optional(time),
  })
  .check(
    z.refine(({ sizeMinMm, sizeMinAt }) => (sizeMinMm === undefined) === (sizeMinAt === undefined), INVALID),
  )

/**
 * Names are trimmed before they are compared, so 'Roll' and ' roll' in one list are refused.
 */
const exercises = list(z.object({ name: text(1, 40), perDay: timesADay }), 5).check(
  z.refine((all) => areUnique(all.map(({ name }) => name)), INVALID),
)

const wear = list(
  z.object({
    item: text(1, 40),
    form: z.enum(WEAR_FORMS),
    goalH: z.nullable(whole(1, 24)),
    since: time,
    until: z.nullable(time),
  }),
  16,
).check(z.refine((all) => areUnique(all.map(({ item }) => item)), INVALID))

/**
 * Null and an absent value both pass; only a number is held to the range.
 */
const within = ({ min, max }: { min: number; max: number }) => z.nullish(whole(min, max))

/**
 * A name of spaces alone is trimmed to '' and becomes null. An absent name never reaches the
 * transform and stays absent, so an edit can tell the two apart.
 */
const name = z.nullish(
  z.pipe(
    text(0, 40),
    z.transform((written) => written || null),
  ),
)

/**
 * Shared by newBaby and babyEdit. Each field has to accept being absent, or an edit of one field
 * would be refused for lacking the others. bedGoalMin goes in steps of 15: 1 410 passes, 1 420
 * doesn't.
 */
const about = {
  name,
  vaccineCalendar: z.optional(z.enum(VACCINE_SCHEDULES.map(({ code }) => code))),
  foodRegion: z.nullish(z.enum(FOOD_REGIONS)),
  formulaMarket: z.nullish(z.enum(FORMULA_MARKETS)),
  pretermWeeks: z.optional(whole(PRETERM_WEEKS_RANGE.min, PRETERM_WEEKS_RANGE.max)),
  dueDate: z.nullish(z.iso.date()),
  outfit: z.optional(outfit),
  exercises: z.optional(exercises),
  dsGrowth: z.optional(z.boolean()),
  wear: z.optional(wear),
  wakeOwnMin: within(OWN_WAKE_RANGE),
  feedOwnMin: within(FEED_OWN_MINUTES),
  bedGoalMin: z.nullish(whole(0, 1_425).check(z.multipleOf(15))),
  book: z.nullish(photoBooks),
}

const sex = z.enum(['m', 'f'])

export const newBaby = z.object({ id: z.optional(storedId), sex, birthDate, ...about })

/**
 * An edit with pretermWeeks 34 and no dueDate leaves with dueDate null. A dueDate that was sent,
 * even as null, is kept as it came.
 */
export const babyEdit = z.pipe(
  z.object({
    sex: z.optional(sex),
    birthDate: z.optional(birthDate),
    ...about,
    photoId: z.nullish(storedId),
  }),
  // The weeks were told without a date: the one from before no longer fits.
  z.transform((edit) =>
    edit.pretermWeeks !== undefined && edit.dueDate === undefined ? { ...edit, dueDate: null } : edit,
  ),
)
