/** A child's photo books: how each is laid out and which photos it shows. */

import * as z from 'zod/mini'
import { amount, list, storedId } from './fields'

const MOST_PHOTOS = 400
const LONGEST_NOTE = 240

/**
 * A value for each photo, by the photo's id. The limit holds for each such map by itself: 400
 * entries pass, 401 don't.
 */
const few = <Value extends z.core.$ZodType>(value: Value) =>
  z.optional(
    z.record(storedId, value).check(z.refine((entries) => Object.keys(entries).length <= MOST_PHOTOS)),
  )

/**
 * Either a named paper or a color of six hex digits in either case: '#FFeedd' passes, '#fed'
 * doesn't.
 */
const paper = z.union([
  z.literal(['white', 'cream', 'powder', 'sage', 'sky', 'sand', 'by-month']),
  z.string().check(z.regex(/^#[0-9a-f]{6}$/i)),
])

/** What a book decides for all its pages, and a month for its own. */
const look = {
  mode: z.optional(z.enum(['album', 'diary'])),
  tone: z.optional(z.enum(['cards', 'journal', 'poster', 'notebook'])),
  frame: z.optional(z.enum(['clean', 'polaroid', 'gallery', 'bleed', 'stamp', 'corners'])),
  paper: z.optional(paper),
  pattern: z.optional(
    z.enum(['none', 'watercolor', 'speckle', 'stars', 'dots', 'border', 'clouds', 'botanical']),
  ),
  sleepLine: z.optional(z.boolean()),
}

/**
 * Takes the same look as the book, each part optional, so a month can state just what differs from
 * it.
 */
const month = z.object({
  ...look,
  layout: z.optional(
    z.enum(['spread', 'photos', 'page', 'skip', 'mirror', 'panorama', 'grid', 'gallery', 'strip']),
  ),
  photos: z.optional(list(storedId, 15)),
  note: z.optional(z.string().check(z.maxLength(LONGEST_NOTE))),
})

/** Measures in millimeters. */
const printFormat = z.object({
  trim: z.optional(amount(150, 305)),
  bleed: z.optional(amount(0, 5)),
  marks: z.optional(z.boolean()),
  multiple: z.optional(z.literal([2, 4])),
  cover: z.optional(z.enum(['inside', 'separate'])),
  spine: z.optional(amount(0, 40)),
})

/**
 * Months are keyed '1' to '12', and any of them may be absent. A focus is a pair of numbers from 0
 * to 1, and a zoom goes from 1 to 2.5. The maps by photo are separate, so a photo can have a zoom
 * without a focus.
 */
const book = z.object({
  ...look,
  off: z.optional(list(z.enum(['birth', 'nights', 'numbers', 'growth', 'team', 'firsts', 'letter']), 7)),
  months: z.optional(z.partialRecord(z.enum(numbersTo(12)), month)),
  cover: z.optional(storedId),
  backPhoto: z.optional(storedId),
  birthPhoto: z.optional(storedId),
  backArt: z.optional(z.enum(['sticker', 'photo', 'none'])),
  focus: few(z.tuple([amount(0, 1), amount(0, 1)])),
  zoom: few(amount(1, 2.5)),
  fit: few(z.enum(['fill', 'contain'])),
  /** The photo that masks another. */
  cutout: few(storedId),
  style: z.optional(z.enum(['warm', 'powder', 'sea', 'meadow', 'classic'])),
  font: z.optional(z.enum(['soft', 'serif', 'clean'])),
  format: z.optional(printFormat),
})

/** Up to nine books, by their numbers. */
export const photoBooks = z.partialRecord(z.enum(numbersTo(9)), book)

/**
 * Has to stay a function declaration: the schemas above call it while the module loads, and a
 * const down here would not be ready yet.
 */
function numbersTo(last: number): string[] {
  // Texts and not numbers, because the keys of an object are texts: numbersTo(3) gives '1', '2',
  // '3'.
  return Array.from({ length: last }, (_, index) => String(index + 1))
}
