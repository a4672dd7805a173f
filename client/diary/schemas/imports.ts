/**
 * Rows that a family brings from elsewhere. A row without an identity or a time is refused; a number that
 * can't be right is left out, and the row stays.
 */

import * as z from 'zod/mini'
import { parseDiaryLocal } from '../../core/platform/clock'
import { storedId, whole } from './fields'

/** In the order in which they are stored. */
export const IMPORT_KINDS = [
  'feedings',
  'sleeps',
  'diapers',
  'weights',
  'pumpings',
  'marks',
  'health',
  'solids',
  'vaccinations',
  'visits',
] as const

const SIX_HOURS_MS = 21_600_000

/** A text, or milliseconds since 1970. Nothing else is a time: null would be the first moment of 1970. */
export const lenientTime = z.pipe(
  z.pipe(
    z.union([z.string(), z.number(), z.date()]),
    z.transform((value) => (typeof value === 'string' ? parseDiaryLocal(value) : new Date(value))),
  ),
  z.date(),
)
export const lenientDay = z.iso.date()
export const lenientNote = z.nullish(z.string().check(z.maxLength(2_000)))
export const lenientPhotoId = z.nullish(storedId)

export const lenientInt = (min: number, max: number) => z.catch(z.nullish(whole(min, max)), null)
export const lenientSixHoursMs = lenientInt(0, SIX_HOURS_MS)

export const lenientRowBase = { id: storedId, babyId: storedId, note: lenientNote, photoId: lenientPhotoId }
