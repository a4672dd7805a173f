/** Fields that many records of the diary have. */

import * as z from 'zod/mini'

/** What a broken rule between fields answers. */
export const INVALID = 'err.invalid'

/** Older records have ids that only look like a UUID. */
export const storedId = z.guid()

/** A time with its offset; phones write it with or without seconds. */
export const time = z.union([
  z.iso.datetime({ offset: true }),
  z.iso.datetime({ offset: true, precision: -1 }),
])

/** Spaces around a text don't count for its length. */
export const text = (min: number, max: number) =>
  z.string().check(z.trim(), z.minLength(min), z.maxLength(max))

export const whole = (min: number, max: number) => z.int().check(z.minimum(min), z.maximum(max))

export const amount = (min: number, max: number) => z.number().check(z.minimum(min), z.maximum(max))

/** More than nothing. */
export const positive = (max: number) => z.number().check(z.positive(), z.maximum(max))

export const list = <Item extends z.core.$ZodType>(item: Item, max: number) =>
  z.array(item).check(z.maxLength(max))
